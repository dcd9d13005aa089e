// The character's companions: who is in the team, in which position, with which accessories, and with which raised
// stats.
#include <map>

#include "engine/data/Format.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int notPossible = -10;

// The field "data" is like "101,205+0,2+1,3": ids of companions, their places in the team, their positions in battle.
SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Companion_Inventory_Status",
       "SavePlayerCompanionStatus") {
    Deal deal(call);
    auto parts = engine::Split(call.Field("data"), '+');
    if (parts.Count() != 3) call.Refuse(notPossible);
    engine::List<std::string> who, places, positions;
    if (!parts[0].empty()) {
        who = engine::Split(parts[0], ',');
        places = engine::Split(parts[1], ',');
        positions = engine::Split(parts[2], ',');
    }
    if (who.Count() != places.Count() || who.Count() != positions.Count()) call.Refuse(notPossible);
    constexpr int teamSize = 4;
    for (auto& one : deal.own.companions) one.place = 0;
    for (int i = 0; i < who.Count(); i++) {
        OwnedCompanion& one = deal.Find(deal.own.companions, engine::ToIntOr0(who[i]));
        int place = engine::ToIntOr0(places[i]) + 1, position = engine::ToIntOr0(positions[i]);
        if (place < 1 || place > teamSize || position < 1 || position > teamSize) call.Refuse(notPossible);
        bool isNamedTwice = one.place, isPlaceTaken = false;
        int othersInPosition = 0;  // two can share a position
        for (auto& other : deal.own.companions) {
            if (other.place == place) isPlaceTaken = true;
            if (other.place && other.position == position) othersInPosition++;
        }
        if (isNamedTwice || isPlaceTaken || othersInPosition > 1) call.Refuse(notPossible);
        one.place = place;
        one.position = position;
    }
    deal.SaveAndAnswer();
}

// The field "data" is like "Companion:12+Amulet:34+AmuletStatus:CEQUIPPED+Ring1:+Ring1Status:+...". Where no id stands,
// the accessory stays.
SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Companion_Equipment_Inventory_Status",
       "SaveCompanionAccessoryEquipment") {
    constexpr int ring = 3, amulet = 4;
    Deal deal(call);
    std::map<std::string, std::string> told;
    for (auto& part : engine::Split(call.Field("data"), '+'))
        if (auto sign = part.find(':'); sign != part.npos) told[part.substr(0, sign)] = part.substr(sign + 1);
    OwnedCompanion& one = deal.Find(deal.own.companions, engine::ToIntOr0(told["Companion"]));
    const char* places[] = {"Amulet", "Ring1", "Ring2"};
    for (int place = 1; place <= 3; place++) {
        std::string name = places[place - 1];
        if (told[name].empty()) continue;
        OwnedAccessory& accessory = deal.Find(deal.own.accessories, engine::ToIntOr0(told[name]));
        int type = Catalogue::Find(Catalogue::Accessories(), accessory.kind)->type;
        bool takesOff = told[name + "Status"] == "UNCEQUIPPED";
        int fittingType = place == 1 ? amulet : ring;
        bool isPossible = takesOff ? accessory.holder == one.id : !accessory.place && type == fittingType;
        if (!isPossible) call.Refuse(notPossible);
        for (auto& worn : deal.own.accessories)  // takes off what is there
            if (worn.holder == one.id && worn.place == place) worn.holder = worn.place = 0;
        if (!takesOff) {
            accessory.holder = one.id;
            accessory.place = place;
        }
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
