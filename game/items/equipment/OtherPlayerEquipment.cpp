#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/state/Account.h"
#include "game/core/state/Look.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/equipment/EquipmentAnswers.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using Slots = EquipmentDataHandlerVer2;
using Other = OtherPlayerGameStatsInfo;

static void ReadOptions(const JSONNode& groups) {
    static const std::map<std::string, std::map<std::string, float>*> tables{{"WEAPON", &Other::WeaponOption},
                                                                             {"SHIRT", &Other::ShirtOption},
                                                                             {"PANTS", &Other::PantsOption},
                                                                             {"GAUNTLET", &Other::GauntletOption},
                                                                             {"SHOES", &Other::ShoesOption}};
    Other::DictionaryClear();
    for (int g = 0; g < groups.Count(); g++) {
        auto table = tables.find(groups[g]["Equipment_Type"].AsText());
        if (table == tables.end()) continue;
        JSONNode options = groups[g]["Options"];
        for (int i = 0; i < options.Count(); i++)
            (*table->second)[options[i]["Option_Name"].AsText()] = options[i]["Option_Amount"].AsFloat();
    }
}

static void ReadGems(Slots& worn, const JSONNode& gems) {
    for (int i = 0; i < gems.Count(); i++) {
        std::string type = gems[i]["EquipmentType"].AsText();
        auto place = std::find_if(equipmentPlaces.begin(), equipmentPlaces.end(),
                                  [&](auto& place) { return place.type == type; });
        SetWornGem(worn, int(place - equipmentPlaces.begin()), gems[i]["OnEquipment_Slot"].AsInt(),
                   {.gemstoneID = gems[i]["Gemstone_InventoryID"].AsInt(),
                    .gemstoneAttrbID = gems[i]["Bonus_Name"].AsInt(),
                    .gemstoneAttrbStat = gems[i]["Bonus_Stat_Value"].AsFloat()});
    }
}

static void SaveOtherPlayerLook(Slots& seen, const JSONNode& answer) {
    using namespace GameInformation;
    bool female = answer["chargen"].AsInt() != 0;
    // Not known before if the player was chosen in a ranking list, which has only names.
    ViewedPlayer::otherPlayerPetGender = std::to_string(int(female));
    std::string basic = female ? "femaleBasic" : "maleBasic";
    // What is seen in each of the first `equipmentPlaces`, and what is seen there if nothing is worn.
    std::pair<std::string*, std::string> looks[] = {{&OtherSwordAtlasName, "Training Sword"},
                                                    {&OtherShirtAtlasName, basic + "Shirt"},
                                                    {&OtherShortAtlasName, basic + "Short"},
                                                    {&OtherGlovestAtlasName, basic + "Gloves"},
                                                    {&OtherBootsAtlasName, basic + "Boots"}};
    for (std::size_t i = 0; i < std::size(looks); i++) {
        Thing worn = equipmentPlaces[i].SlotIn(seen).Worn();
        *looks[i].first = worn ? worn.Name() : looks[i].second;
    }
    ViewedPlayer::hair = answer["Character_Style"]["Hair_Style"].AsInt();
    ViewedPlayer::face = answer["Character_Style"]["Face_Style"].AsInt();
}

static void ReadOtherEquipment(const JSONNode& answer) {
    Slots seen;  // filled like the player's own slots, then copied to the "other..." ones
    ReadWornPieces(seen, answer["EquippedItems"]);
    ReadGems(seen, answer["Equipped_Gemstones"]);
    ReadOptions(answer["Equipment_Options"]);
    ReadWornAccessories(seen, answer["EquippedItems_Accessory"]);
    ReadWornCostumes(seen, answer["Equipped_Costume_Items"], answer, answer["chargen"].AsInt());
    for (auto& place : equipmentPlaces) Slots::Instance().*place.other = place.SlotIn(seen);
    SaveOtherPlayerLook(seen, answer);

    auto& team = PetPVEEquipmentDataHandler::Instance();
    team.InitializePetOtherEquipSlotList();
    JSONNode companions = answer["EquippedCompanions"];
    for (int i = 0; i < companions.Count(); i++)
        CompanionTeam::ReadTeamMember(team.petOtherEquipSlotArray, companions[i], i,
                                      answer["companionUpgradeStatData"]);
    CompanionTeam::Dress(team.petOtherEquipSlotArray, answer["EquippedCompanion_Accessory"]);
}

// The request ends with the panel that waits for it. Otherwise, over a slow line, the next player's things would come
// only after those of all players whose panels were closed at once. An answer is ignored if another player is shown by
// then.
static Task Fetch(const char* script, FormFields form, std::string name, EchoFunction read) {
    EchoFunction ifStillWanted = [=](const std::string& text) {
        if (name.empty() || !ViewedPlayer::who || name == ViewedPlayer::who->name) read(text);
    };
    constexpr bool waitsForTurn = true;
    co_await WWWUtility::Run(WWWUtility::Url(script), std::move(form), ifStillWanted, waitsForTurn);
}

TaskOf<bool> OtherPlayerEquipment::EquipmentItemRest(std::function<void(const std::string&)> action, int randID,
                                                     int gender, std::optional<std::string> targetName) {
    using namespace GameInformation;
    auto isRead = std::make_shared<bool>(false);
    FormFields form{{"uuid", userUniqueID},
                    {"idnum", std::to_string(randID == -1 ? UserIDRandNumber : randID)},
                    {"chargen", std::to_string(gender == -1 ? CharacterPlayer : gender)}};
    if (targetName) form.push_back({"name", *targetName});
    co_await Fetch("LoadPlayerData_SP/Player_Equipment/renew_Equipped_Items", form, targetName.value_or(""),
                   [=](const std::string& text) {
                       JSONNode answer;
                       if (int code = JSON::Parse(text, "Equipped_Items", answer); code < 1) {
                           DynamicErrorScreen::Say("Could not fetch information.", [] {
                               for (const char* panel : {"EquipmentPanel", "CompanionPVEEquipPanel"})
                                   UIScreenManager::Instance()->ForceHide(panel);
                               ViewedPlayer::End();
                           });
                           Fail("the equipment was refused: " + ErrorCodes::ToString(code));
                       }
                       if (action)
                           action(text);
                       else
                           ReadOtherEquipment(answer);
                       *isRead = true;
                   });
    co_return *isRead;
}

Task OtherPlayerEquipment::LoadStats(int id, int gender, std::string name) {
    using namespace GameInformation;
    if (id != UserIDRandNumber) id = -1;  // the server finds other players by name
    FormFields form{{"uuid", userUniqueID},
                    {"encodeClient", std::to_string(CEncryption::createEncode(gender + id))},
                    {"idnum", std::to_string(id)},
                    {"chargen", std::to_string(gender)}};
    if (id == -1) form.push_back({"name", name});
    co_await Fetch("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats", form, name,
                   [](const std::string& text) {
                       Other::Read(WWWUtility::Open(text, "Character_InfoAndStats")["CharacterStat"]);
                   });
}

static const bool otherEquipmentResetRegistered = [] {
    ViewedPlayer::forget.push_back([] {
        Slots::Instance().ResetOtherPlayerEquipmentHandlers();
        Other::Read(JSONNode::Parse("{}"));
    });
    return true;
}();
