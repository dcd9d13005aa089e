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

// Things that are usual at the character's level. Their ids are counted from 1,500,000,000 on, which saves a thousand
// database queries for the next id.
static Belongings TypicalBelongings(const Character& villager) {
    constexpr int firstId = 1'500'000'000, idsForEach = 100;
    constexpr int places = 5, maxCompanions = 3;
    int id = firstId + (villager.number - Villagers::first) * idsForEach;
    auto make = [&]<class T>(std::vector<T>& bag, int kind, int place) -> T& {
        T& thing = bag.emplace_back();
        thing.id = id;
        id++;
        thing.kind = kind;
        thing.place = place;
        Belongings::Fill(thing);
        return thing;
    };
    Belongings own;
    for (int place = 1; place <= places; place++) {
        auto& kind = Catalogue::BestPieceFor(place, villager.level);
        OwnedPiece& piece = make(own.pieces, kind.id, place);
        piece.strength = Catalogue::StrengthAt(kind, villager.level);
        int upgrades = std::min(int(LevelCurve::Upgrades(villager.level)), Belongings::MaxUpgrades(piece));
        for (; piece.upgrade < upgrades; piece.upgrade++) piece.strength *= Belongings::UpgradeMultiplier(piece);
    }
    for (int place = 1; place <= std::min(maxCompanions, 1 + villager.level / 10); place++) {
        auto& companions = Catalogue::Companions();
        std::size_t kindsForLevel = std::min(companions.size(), std::size_t(3 + villager.level / 4));
        std::size_t choice = std::size_t(villager.number + 7 * place);  // differs between villagers and places
        int kind = companions[choice % kindsForLevel].id;
        make(own.companions, kind, place).level = villager.level;
    }
    own.skills = {{1, 1, 1}, {2, 1, 2}};
    return own;
}

void Villagers::CreateAll(Store& store) {
    constexpr int maxLevel = 110;
    auto settled = All(store);
    for (auto& villager : settled) Players::RestoreNameOwner(store, villager, Key(villager.number));
    if (!settled.empty()) return;
    std::vector<Guild> founded;
    for (int i = count; i-- > 0;) {  // the strongest first: they found the guilds
        std::string name = names[i];
        while (store.Get<NameOwner>(name)) name.back()++;  // a player already has this name, so its last letter changes
        Character villager{.name = name,
                           .number = first + i,
                           .place = i % 2,
                           .hair = i % 5,
                           .face = i / 2 % 4,
                           .level = 1 + int(std::lround(i * (maxLevel - 1) / (count - 1.))),
                           .made = true};
        villager.stage = StageFor(villager.level);
        villager.stars.assign(std::size_t(villager.stage), 3);
        Belongings own = TypicalBelongings(villager);
        own.Dress(villager);
        own.Save(store, villager);
        store.Put(name, NameOwner{Key(villager.number)});
        store.Put(Key(villager.number), villager);
        if (std::size_t number = founded.size(); number < std::size(guilds)) {
            Guild& guild = founded.emplace_back(Guilds::Found(store, guilds[number], villager));
            guild.introduce = introductions[number];
            Guilds::Save(store, guild);
        } else
            Guilds::Join(store, founded[std::size_t(i) % std::size(guilds)], villager);
    }
}

}  // namespace sandbox
