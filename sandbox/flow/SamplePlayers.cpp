#include "sandbox/flow/SamplePlayers.h"

#include "engine/data/Digest.h"
#include "sandbox/battle/Buffs.h"
#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/flow/Progress.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/social/Guilds.h"

namespace sandbox {

static void SetUpRichPlayer(Store& store, Character& character) {  // has played for a year
    character.level = 112;
    character.hair = 1;
    character.face = 2;
    character.playTime = 400 * 3600;
    character.gold = 3'000'000'000;
    character.gems = 250'000;
    character.skillPoints = 60;
    character.days = 365;
    character.stage = Progress::stages - 1;
    for (int stage = 0; stage < character.stage; stage++) character.stars.push_back(stage % 7 ? 3 : 2);
    Belongings own = Belongings::Much(store);
    own.Dress(character);
    own.Save(store, character);
    constexpr int blessedGoldPotion = 350;
    Buffs::Give(store, character, blessedGoldPotion, 3600);
    Counters counters = Counters::Of(store, character);
    counters["tower"] = 14;
    counters["charged"] = 120;
    counters["gems used"] = 900;
    counters.Save(store, character);
}

struct SamplePiece {
    int place, madeForLevel, upgrades = 0;
    bool isWorn = false;
};
// Makes the piece that was the best for this place at that level.
static OwnedPiece MakePiece(Store& store, SamplePiece wanted) {
    auto& kind = Catalogue::BestPieceFor(wanted.place, wanted.madeForLevel);
    auto piece = Belongings::New<OwnedPiece>(store, kind.id, wanted.isWorn ? wanted.place : 0);
    piece.strength = Catalogue::StrengthAt(kind, wanted.madeForLevel);
    for (; piece.upgrade < wanted.upgrades; piece.upgrade++) piece.strength *= Belongings::UpgradeMultiplier(piece);
    return piece;
}

// Two pieces of the newest set and three of the one before are worn. The others were found on the last maps.
static std::vector<OwnedPiece> MidGamePieces(Store& store, int level) {
    std::vector<OwnedPiece> pieces;
    auto add = [&store, &pieces](SamplePiece piece) { pieces.push_back(MakePiece(store, piece)); };
    for (int place : {1, 2}) add({.place = place, .madeForLevel = level, .upgrades = 4, .isWorn = true});
    for (int place : {3, 4, 5}) add({.place = place, .madeForLevel = level - 3, .upgrades = 5, .isWorn = true});
    for (int place : {1, 2, 3, 3, 4, 5}) add({.place = place, .madeForLevel = level - 4});
    add({.place = 1, .madeForLevel = level - 8, .upgrades = 4});  // the sword before this one
    return pieces;
}

static std::vector<Owned> MidGameMaterials(Store& store) {
    constexpr std::pair<int, int> countsByKind[] = {{601, 14}, {602, 3},  {603, 8},  {610, 85}, {621, 60}, {357, 45},
                                                    {624, 30}, {625, 12}, {631, 25}, {272, 7},  {278, 4},  {641, 12},
                                                    {731, 3},  {732, 2},  {733, 4},  {734, 3}};
    std::vector<Owned> materials;
    for (auto [kind, count] : countsByKind) Belongings::Add(store, materials, kind, count);
    return materials;
}

// Four companions are in the team. The others joined on earlier maps.
static std::vector<OwnedCompanion> MidGameCompanions(Store& store, int level) {
    constexpr int fighter = 414, tanker = 417, archer = 419, healer = 409;
    std::vector<OwnedCompanion> companions;
    for (int kind : {fighter, tanker, archer, healer}) {
        const int place = int(companions.size()) + 1;
        auto& companion = companions.emplace_back(Belongings::New<OwnedCompanion>(store, kind, place));
        companion.level = level - place;
        companion.upgrade = 4 - place;
        companion.position = place;
    }
    for (int kind = 401; kind <= 412; kind++)
        if (kind != healer)
            companions.emplace_back(Belongings::New<OwnedCompanion>(store, kind)).level = 1 + kind % 100 * 3;
    return companions;
}

static Belongings MidGameBelongings(Store& store, int level) {
    constexpr int rubyRing = 203, shellNecklace = 214;
    Belongings own;
    own.pieces = MidGamePieces(store, level);
    own.accessories = {Belongings::New<OwnedAccessory>(store, rubyRing, 1),
                       Belongings::New<OwnedAccessory>(store, shellNecklace, 2)};
    own.potions = {Belongings::New<Owned>(store, 254, 1, 14), Belongings::New<Owned>(store, 258, 2, 9),
                   Belongings::New<Owned>(store, 253, 0, 23)};
    own.materials = MidGameMaterials(store);
    own.companions = MidGameCompanions(store, level);
    own.skills = {{1, 10, 1}, {2, 5, 2}, {6, 5, 3}, {7, 3}, {9, 5, 4}, {8, 4}, {14, 8}, {11, 2}};
    return own;
}

static void SetUpTravellersCounters(Store& store, const Character& character, int map) {
    Counters counters = Counters::Of(store, character);
    counters["clears"] = character.stage + 30;
    counters["perfect"] = character.stage * 3 / 4;
    counters["maps"] = map - 1;
    counters["temples"] = 12;
    counters["tower"] = 9;
    counters["gems used"] = 1900;
    for (const char* taken : {"achievement/1", "achievement/2", "achievement/4", "achievement/5", "achievement/6",
                              "achievement/7", "achievement/8", "gift/gemList/1", "gift/gemList/2", "gift/levelList/1",
                              "gift/levelList/2", "gift/levelList/3", "gift/levelList/4"})
        counters[taken] = 1;  // so the gift for level 45 is the next to claim
    counters.Save(store, character);
}
static void JoinVillagersGuild(Store& store, const Character& character) {
    auto guilds = store.All<Guild>();
    auto ofVillagers = std::ranges::find(guilds, true, &Guild::ofVillagers);
    if (ofVillagers != guilds.end()) Guilds::Join(store, *ofVillagers, character);
}
static void SetUpTraveller(Store& store, Character& character) {  // has played for seven weeks, twenty minutes a day
    constexpr int map = 55, stage = 7, days = 49;
    character.level = 45;
    character.hair = 2;
    character.playTime = 17 * 3600;
    character.days = days;
    character.experience = Progress::ExperienceForNextLevel(character.level) / 3;
    character.gold = 38'000;
    character.gems = 280;
    character.skillPoints = 3;
    character.stage = (map - 1) * Progress::stagesPerMap + stage - 1;
    for (int won = 0; won < character.stage; won++) character.stars.push_back(won % 4 ? 3 : 2);
    character.reinforced = {8, 6, 6, 0, 0, 0};
    Belongings own = MidGameBelongings(store, character.level);
    own.Dress(character);
    own.Save(store, character);

    SetUpTravellersCounters(store, character, map);
    JoinVillagersGuild(store, character);
    Guilds::Strengthen(store, character);
}

static void SetUpRecruit(Store& store, Character& character) {  // at the beginning of the newcomers' guide
    Belongings own = Belongings::Of(store, character);
    StartNewcomerGuide(store, character, own);
    own.Save(store, character);
}
static void SetUpStudent(Store& store, Character& character) {  // is offered the lesson about reinforcement
    character.level = 10;
    Counters counters = Counters::Of(store, character);
    counters["guide/14"] = 0;
    counters["guide/offered"] = 1;
    counters.Save(store, character);
}

const std::vector<SamplePlayer>& SamplePlayers::All() {
    static const std::vector<SamplePlayer> all = {{"newcomer", "Fledgling", [](Store&, Character&) {}},
                                                  {"rich", "Goldfinch", SetUpRichPlayer},
                                                  {"second", "Nuthatch", SetUpRichPlayer},
                                                  {"traveller", "Redstart", SetUpTraveller},
                                                  {"recruit", "Sparrow", SetUpRecruit},
                                                  {"student", "Robin", SetUpStudent}};
    return all;
}

static auto& CharacterSetups() {
    static std::vector<std::pair<std::string, void (*)(Store&, Character&)>> all;
    return all;
}
bool SamplePlayers::AddCharacterSetup(std::string_view resident, void (*furnish)(Store&, Character&)) {
    CharacterSetups().push_back({std::string(resident), furnish});
    return true;
}

std::string SamplePlayers::DeviceIdOf(std::string name) {
    constexpr std::size_t length = 32;
    name.resize(length, '0');
    return name;
}

// A new character that has had the lessons about later features.
static Character CreateCharacter(Store& store, const SamplePlayer& player) {
    Character character{.name = player.character, .number = int(store.NextNumber("character")), .intro = 1};
    Begin(store, character);
    Counters counters = Counters::Of(store, character);
    for (const char* lesson : {"guide/13", "guide/14", "guide/17"}) counters[lesson] = 1;
    counters.Save(store, character);
    player.setUpCharacter(store, character);
    return character;
}

// Lets the features add what they have for this player. They look the character up by its name, so it must be stored.
static void AddFeaturesThings(Store& store, const SamplePlayer& player, Character& character) {
    const bool isRich = player.setUpCharacter == SetUpRichPlayer;
    for (auto& [name, furnish] : CharacterSetups())
        if (name == player.name || (name == "rich" && isRich)) furnish(store, character);
}

std::optional<Account> SamplePlayers::CreateAccount(Store& store, const std::string& deviceId) {
    auto player =
        std::ranges::find_if(All(), [&deviceId](const SamplePlayer& one) { return DeviceIdOf(one.name) == deviceId; });
    if (player == All().end()) return {};
    Account account{.id = deviceId, .number = int(store.NextNumber("account")), .key = engine::RandomHex(16)};
    Character character = CreateCharacter(store, *player);
    store.Put(character.name, NameOwner{Players::Key(account, character.place)});
    Players::Save(store, account);
    Players::Save(store, account, character);
    AddFeaturesThings(store, *player, character);
    Players::Save(store, account, character);
    return account;
}

}  // namespace sandbox
