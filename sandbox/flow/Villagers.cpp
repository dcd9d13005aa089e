#include "sandbox/flow/Villagers.h"

#include <cmath>

#include "sandbox/flow/Progress.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

constexpr const char* names[Villagers::count] = {
    "Thimble", "Oatcake", "Pipkin",  "Hedgerow", "Sorrel",  "Juniper", "Cobbler",  "Mugwort",  "Tansyle",  "Yarrow",
    "Brindle", "Nettles", "Quincey", "Dormouse", "Gosling", "Kettles", "Peppin",   "Inkwell",  "Larkspur", "Hollis",
    "Saffron", "Wickett", "Rowanne", "Tolliver", "Jessamy", "Mirabel", "Foxglove", "Lavender", "Osierly",  "Emberly"};
constexpr const char* guilds[] = {"Night Owls", "Mill Wheel", "First Light"};
constexpr const char* introductions[] = {"Up late? So are we.", "Slow and steady.", "Early birds welcome."};

static std::string Key(int number) { return "villager/" + std::to_string(number - Villagers::first); }

std::optional<Character> Villagers::Find(Store& store, int number) { return store.Get<Character>(Key(number)); }
std::vector<Character> Villagers::All(Store& store) {
    std::vector<Character> all;
    for (int i = 0; i < count; i++)
        if (auto villager = Find(store, first + i)) all.push_back(std::move(*villager));
    return all;
}

static int StageFor(int level) {  // the last stage whose monsters have at most this level
    int stage = 0;
    while (stage + 1 < Progress::stages && Progress::MonsterLevel(stage + 1) <= level) stage++;
    return stage;
}

template <class T>
static T MakeThing(int kind, int place) {
    T thing;
    thing.kind = kind;
    thing.place = place;
    Belongings::Fill(thing);
    return thing;
}
static OwnedPiece TypicalPiece(int level, int place) {
    auto& kind = Catalogue::BestPieceFor(place, level);
    auto piece = MakeThing<OwnedPiece>(kind.id, place);
    piece.strength = Catalogue::StrengthAt(kind, level);
    const int upgrades = std::min(int(LevelCurve::Upgrades(level)), Belongings::MaxUpgrades(piece));
    for (; piece.upgrade < upgrades; piece.upgrade++) piece.strength *= Belongings::UpgradeMultiplier(piece);
    return piece;
}
static OwnedCompanion TypicalCompanion(const Character& villager, int place) {
    auto& kinds = Catalogue::Companions();
    const std::size_t kindsForLevel = std::min(kinds.size(), std::size_t(3 + villager.level / 4));
    const std::size_t choice = std::size_t(villager.number + 7 * place);  // differs between villagers and places
    auto companion = MakeThing<OwnedCompanion>(kinds[choice % kindsForLevel].id, place);
    companion.level = villager.level;
    return companion;
}

// Ids are counted from 1,500,000,000 on, which saves a thousand database queries for the next id.
static void NumberThings(Belongings& own, const Character& villager) {
    constexpr int firstId = 1'500'000'000, idsForEach = 100;
    int nextId = firstId + (villager.number - Villagers::first) * idsForEach;
    for (auto& piece : own.pieces) {
        piece.id = nextId;
        nextId++;
    }
    for (auto& companion : own.companions) {
        companion.id = nextId;
        nextId++;
    }
}

// Returns things that are usual at the character's level.
static Belongings TypicalBelongings(const Character& villager) {
    constexpr int places = 5, maxCompanions = 3;
    const int companions = std::min(maxCompanions, 1 + villager.level / 10);
    Belongings own;
    for (int place = 1; place <= places; place++) own.pieces.push_back(TypicalPiece(villager.level, place));
    for (int place = 1; place <= companions; place++) own.companions.push_back(TypicalCompanion(villager, place));
    own.skills = {{1, 1, 1}, {2, 1, 2}};
    NumberThings(own, villager);
    return own;
}

// Returns the villager's name. If a player already has it, its last letter changes.
static std::string FindFreeName(Store& store, int index) {
    std::string name = names[index];
    while (store.Get<NameOwner>(name)) name.back()++;
    return name;
}

static Character CreateVillager(Store& store, int index) {
    constexpr int maxLevel = 110;
    Character villager{.name = FindFreeName(store, index),
                       .number = Villagers::first + index,
                       .place = index % 2,
                       .hair = index % 5,
                       .face = index / 2 % 4,
                       .level = 1 + int(std::lround(index * (maxLevel - 1) / (Villagers::count - 1.))),
                       .made = true};
    villager.stage = StageFor(villager.level);
    villager.stars.assign(std::size_t(villager.stage), 3);
    Belongings own = TypicalBelongings(villager);
    own.Dress(villager);
    own.Save(store, villager);
    store.Put(villager.name, NameOwner{Key(villager.number)});
    store.Put(Key(villager.number), villager);
    return villager;
}

static Guild FoundGuild(Store& store, std::size_t number, const Character& master) {
    Guild guild = Guilds::Found(store, guilds[number], master);
    guild.introduce = introductions[number];
    Guilds::Save(store, guild);
    return guild;
}

void Villagers::CreateAll(Store& store) {
    auto settled = All(store);
    for (auto& villager : settled) Players::RestoreNameOwner(store, villager, Key(villager.number));
    if (!settled.empty()) return;
    std::vector<Guild> founded;
    for (int i = count; i-- > 0;) {  // the strongest first: they found the guilds
        const Character villager = CreateVillager(store, i);
        if (founded.size() < std::size(guilds))
            founded.push_back(FoundGuild(store, founded.size(), villager));
        else
            Guilds::Join(store, founded[std::size_t(i) % std::size(guilds)], villager);
    }
}

}  // namespace sandbox
