// The character's companions: who is in the team, in which position, with which accessories, and with which raised
// stats.
#include <map>

#include "engine/data/Format.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int notPossible = -10;

struct TeamChoice {
    int companionId, place, position;  // place: in the team, from 1; position: in battle, from 1
};
// The field "data" is like "101,205+0,2+1,3": ids of companions, their places in the team, their positions in battle.
static std::vector<TeamChoice> ReadTeam(ScriptCall& call) {
    auto parts = engine::Split(call.Field("data"), '+');
    if (parts.Count() != 3) call.Refuse(notPossible);
    if (parts[0].empty()) return {};  // nobody is in the team
    auto ids = engine::Split(parts[0], ','), places = engine::Split(parts[1], ','),
         positions = engine::Split(parts[2], ',');
    if (ids.Count() != places.Count() || ids.Count() != positions.Count()) call.Refuse(notPossible);
    std::vector<TeamChoice> team;
    for (int i = 0; i < ids.Count(); i++)
        team.push_back({.companionId = engine::ToIntOr0(ids[i]),
                        .place = engine::ToIntOr0(places[i]) + 1,
                        .position = engine::ToIntOr0(positions[i])});
    return team;
}
static void JoinTeam(ScriptCall& call, Deal& deal, const TeamChoice& choice) {
    constexpr int teamSize = 4, maxInPosition = 2;
    auto& companions = deal.own.companions;
    OwnedCompanion& companion = deal.Find(companions, choice.companionId);
    bool arePossible =
        choice.place >= 1 && choice.place <= teamSize && choice.position >= 1 && choice.position <= teamSize;
    bool isNamedTwice = companion.place;
    bool isPlaceTaken = std::ranges::count(companions, choice.place, &OwnedCompanion::place);
    auto inPosition = std::ranges::count_if(
        companions, [&choice](auto& other) { return other.place && other.position == choice.position; });
    if (!arePossible || isNamedTwice || isPlaceTaken || inPosition >= maxInPosition) call.Refuse(notPossible);
    companion.place = choice.place;
    companion.position = choice.position;
}

SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Companion_Inventory_Status",
       "SavePlayerCompanionStatus") {
    Deal deal(call);
    std::vector<TeamChoice> team = ReadTeam(call);
    for (auto& companion : deal.own.companions) companion.place = 0;  // the request names the whole new team
    for (auto& choice : team) JoinTeam(call, deal, choice);
    deal.SaveAndAnswer();
}

// Reads texts by their names from a text like "Companion:12+Amulet:34".
static std::map<std::string, std::string> ReadNamedTexts(const std::string& data) {
    std::map<std::string, std::string> texts;
    for (auto& part : engine::Split(data, '+'))
        if (auto colon = part.find(':'); colon != part.npos) texts[part.substr(0, colon)] = part.substr(colon + 1);
    return texts;
}
static bool CanPutOn(const OwnedAccessory& accessory, int place) {
    constexpr int amuletPlace = 1, ring = 3, amulet = 4;
    int fittingType = place == amuletPlace ? amulet : ring;
    return !accessory.place && Catalogue::Find(Catalogue::Accessories(), accessory.kind)->type == fittingType;
}
static void EmptyPlace(Deal& deal, const OwnedCompanion& companion, int place) {
    for (auto& accessory : deal.own.accessories)
        if (accessory.holder == companion.id && accessory.place == place) accessory.holder = accessory.place = 0;
}

// The field "data" is like "Companion:12+Amulet:34+AmuletStatus:CEQUIPPED+Ring1:+Ring1Status:+...". Where no id stands,
// the accessory stays.
SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Companion_Equipment_Inventory_Status",
       "SaveCompanionAccessoryEquipment") {
    Deal deal(call);
    auto texts = ReadNamedTexts(call.Field("data"));
    OwnedCompanion& companion = deal.Find(deal.own.companions, engine::ToIntOr0(texts["Companion"]));
    int place = 0;
    for (const std::string name : {"Amulet", "Ring1", "Ring2"}) {
        place++;
        if (texts[name].empty()) continue;
        OwnedAccessory& accessory = deal.Find(deal.own.accessories, engine::ToIntOr0(texts[name]));
        bool takesOff = texts[name + "Status"] == "UNCEQUIPPED";
        bool isPossible = takesOff ? accessory.holder == companion.id : CanPutOn(accessory, place);
        if (!isPossible) call.Refuse(notPossible);
        EmptyPlace(deal, companion, place);
        if (takesOff) continue;
        accessory.holder = companion.id;
        accessory.place = place;
    }
    deal.SaveAndAnswer(AccessoryBag | CompanionBag);
}

// --- Four stats that snacks raise for ever

static double RaisedStatPercent(int level) { return 2. * level; }
static int RequiredSnacks(int level) { return 2 * (level + 1); }
constexpr int maxRaisedLevel = 20, snack = 641, stats = 4;
static int LevelToTell(int level) { return level < maxRaisedLevel ? level : -1; }  // the game reads -1 as "the highest"

SCRIPT("LoadPlayerData_SP/Player_Companion/Companion_getUpgradeStat", "companionStat") {
    Deal deal(call);
    OwnedCompanion& one = deal.Companion("companionID");
    Json& answer = call.answer;
    answer["retCode"] = 1;  // the game reads this answer by the order of its fields
    // Tells one value for each stat, which follows from the stat's level.
    auto tell = [&](const char* name, auto valueAt) {
        for (int i = 0; i < stats; i++) answer[name + std::to_string(i + 1)] = valueAt(one.raised.at(std::size_t(i)));
    };
    tell("level", LevelToTell);
    tell("need", [](int level) { return RequiredSnacks(level); });
    tell("material", [](int) { return "Companion Snack"; });
    tell("owned", [&](int) { return deal.OwnedCount(snack); });
    tell("now", [](int level) { return RaisedStatPercent(level); });
    tell("next", [](int level) { return RaisedStatPercent(level + 1); });
}

// Raises one of the four stats by a level, for snacks.
SCRIPT("LoadPlayerData_SP/Player_Companion/companionUpgrade", "companionUpgrade") {
    Deal deal(call);
    OwnedCompanion& one = deal.Companion("companionID");
    int stat = call.Number("statType");
    if (stat < 1 || stat > stats) call.Refuse(notPossible);
    int& level = one.raised.at(std::size_t(stat - 1));
    if (level >= maxRaisedLevel) call.Refuse(notPossible);
    deal.Use(snack, RequiredSnacks(level));
    level++;
    call.answer["level"] = LevelToTell(level);
    call.answer["now_value"] = RaisedStatPercent(level);
    call.answer["next_value"] = RaisedStatPercent(level + 1);
    call.answer["materialCount"] = deal.OwnedCount(snack);
    call.answer["nextMaterial"] = RequiredSnacks(level);
    call.answer["name"] = "Companion Snack";
    deal.SaveAndAnswer(MaterialBag);
}

}  // namespace sandbox
