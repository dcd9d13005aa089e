#include "game/items/areas/BlackSmith.h"

#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Tutorial.h"
#include "game/items/Thing.h"
#include "game/items/areas/Numbers.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/ErrorCodes.h"
#include "game/net/WWWUtility.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

static const bool here = ServerFunction::RegisterArea<BlackSmith_Instance, BlackSmith_Instance>();

constexpr int weapon = 1, companion = 3;

static int BagBitOf(int inventoryType) {
    return inventoryType == weapon      ? renewInventory::Weapons
           : inventoryType == companion ? InventoryDataHandler::companions
                                        : renewInventory::Armor;
}

// During the tutorial some requests are not sent: the player sees these fixed values instead.
static Answer FixedTutorialAnswer(const char* values) { return {1, JSONNode::Parse(values)}; }
// Gives these values to the sword, too.
static Answer ImproveSwordForTutorial(int inventoryType, int inventoryId, const char* values) {
    Answer answer = FixedTutorialAnswer(values);
    if (auto sword = Thing::Find(inventoryType, inventoryId).weaponItemData) {
        sword->attackMinValue = answer.data["Attack_Min"].AsDouble();
        sword->attackMaxValue = answer.data["Attack_Max"].AsDouble();
        sword->currentExp = answer.data["Current_Exp"].AsInt();
        sword->itemUpgradeLevel = std::max(sword->itemUpgradeLevel, answer.data["Upgrade_Level"].AsInt());
    }
    return answer;
}

TaskOf<Answer> BlackSmith_Instance::ProcessStrengthen(int inventoryType, int main_upgrade_id, List<int> Material_IDs) {
    FormFields form = Numbers({{"inventoryType", inventoryType}, {"main", main_upgrade_id}});
    constexpr int materialFields = 5;  // 0 in those that are not used
    for (int i = 0; i < materialFields; i++) {
        bool isUsed = i < Material_IDs.Count() && Material_IDs[i] != main_upgrade_id;  // never the piece itself
        int id = isUsed ? Material_IDs[i] : 0;
        form.emplace_back("mat" + std::to_string(i + 1), std::to_string(id));
    }
    int gains = inventoryType == companion ? renewInventory::Accessories | renewInventory::Materials
                                           : 0;  // used-up companions give back accessories and life fragments
    return Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/"
                          "new_Process_UpgradingEquipment",
                .root = "upgradEquipment",
                .form = std::move(form),
                .bags = BagBitOf(inventoryType) | gains,
                .take = [](const JSONNode& data) {
                    JSONNode left = data["disp_curGold"];
                    if (int tries = left.Count()) GameInformation::SetPlayerGold(left[tries - 1].AsLong());
                }});
}

TaskOf<Answer> BlackSmith_Instance::AdvanceEquipemnt(int inventoryType, int mainID, int recipeID) {
    return Ask({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_Advancing_Equipment",
                .root = "advancingEquipment",
                .form = Numbers(
                    {{"inventType", inventoryType}, {"main_inventoryID", mainID}, {"recipe_inventoryID", recipeID}}),
                .bags = BagBitOf(inventoryType) | renewInventory::Materials,
                .words = {{Request::anyOtherErrorCode, "insufficient requirements"}}});
}

TaskOf<Answer> BlackSmith_Instance::LimitBreakEquipmeint(int mainID, int recipeID, bool isShield, int inventoryType,
                                                         int materialType) {
    return Ask({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_LimitBreaking_Equipment",
                .root = "limitBreakingEquipment",
                .form = Numbers({{"main_inventoryID", mainID},
                                 {"recipe_inventoryID", recipeID},
                                 {"isShield", isShield},
                                 {"inventType", inventoryType},
                                 {"item_position", materialType}}),
                .bags = BagBitOf(inventoryType) | renewInventory::Materials,
                .words = {{-102, "insufficient requirements"},
                          {-105, "insufficient requirements"},
                          {-106, "insufficient requirements"}},
                .failedAttemptCodes = {limitBreakFailedCode}});
}

TaskOf<Answer> BlackSmith_Instance::StartFusionAction(int inventoryType, int mainID, int stoneKind, bool isShield,
                                                      std::string stats) {
    std::string ids = std::to_string(mainID) + "," + std::to_string(stoneKind) + (isShield ? ",1" : ",0");
    Answer answer =
        co_await Ask({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/Fusion/renew_Fuse_Equipment",
                      .root = "fuseEquipment",
                      .form = {{"inventType", std::to_string(inventoryType)}, {"inventoryIDs", ids}, {"stats", stats}},
                      .bags = BagBitOf(inventoryType) | renewInventory::Materials,
                      .failedAttemptCodes = {fusionFailedCode, Request::anyOtherErrorCode}});
    // Every other code that has no text of its own also means that the try has failed.
    if (answer.code < 1 && ErrorCodes::ToString(answer.code).empty()) answer.code = fusionFailedCode;
    co_return answer;
}
TaskOf<Answer> BlackSmith_Instance::Ascension(int inventoryType, int mainID, int stoneKind, bool isShield,
                                              std::string stats) {
    return StartFusionAction(inventoryType, mainID, stoneKind, isShield, std::move(stats));
}

TaskOf<Answer> BlackSmith_Instance::Reforge(int inventoryType, int inventoryId, std::string materialInfo) {
    if (GameInformation::Tutorialing)
        co_return ImproveSwordForTutorial(
            inventoryType, inventoryId,
            R"({"retCode":1,"Current_Exp":6000,"Attack_Min":70836318943,"Attack_Max":88545398679,
                             "PVP_Attack_Min":70836318943,"PVP_Attack_Max":88545398679,"Defence":1})");
    FormFields form = Numbers({{"invenType", inventoryType}, {"main_inventoryID", inventoryId}});
    form.emplace_back("matUpgradeInfo", std::move(materialInfo));
    co_return co_await Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/"
                                      "new_Process_7Star_UpgradingEquipment",
                            .root = "star7upgradEquipment",
                            .form = std::move(form),
                            .bags = BagBitOf(inventoryType) | renewInventory::Materials});
}

static Answer TranscendSwordForTutorial(int inventoryType, int inventoryId) {
    return ImproveSwordForTutorial(inventoryType, inventoryId,
                                   R"({"retCode":1,"Attack_Min":72961406485,"Attack_Max":91201758106,
                             "PVP_Attack_Min":72961406485,"PVP_Attack_Max":91201758106,"Defense":1,
                             "Upgrade_Level":1,"Required_Exp":0})");
}

// When the player closes the open error message, the panel for transcendence offers to buy stones.
static void OfferStonesAfterErrorMessage() {
    auto message = UIScreenManager::Instance()->Open<DynamicErrorScreen>("DynamicErrorPanel");
    if (!message) return;
    message->onOkayButtonClick.push_back(
        [] { UIScreenManager::Instance()->CallScreen("BlacksmithTranscendencePanel", "OpenBuyPopUp"); });
}

TaskOf<Answer> BlackSmith_Instance::Transcendence(int inventoryType, int inventoryId, int materialType) {
    if (GameInformation::Tutorialing) co_return TranscendSwordForTutorial(inventoryType, inventoryId);

    constexpr int noStoneCode = -165;
    Request request{
        .script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_GradeAdvancing_Equipment",
        .root = "gradeAdvancingEquipment",
        .form =
            Numbers({{"invenType", inventoryType}, {"main_inventoryID", inventoryId}, {"item_position", materialType}}),
        .bags = BagBitOf(inventoryType) | renewInventory::Materials,
        .words = {{noStoneCode, "Breakthrough Stone is not enough."}},
        .failedAttemptCodes = {transcendenceFailedCode}};
    Answer answer = co_await Ask(std::move(request));
    if (answer.code == noStoneCode) OfferStonesAfterErrorMessage();
    co_return answer;
}

enum DuplicationStep { MakeCopy, AskPrice };
static Request ItemDuplicationRequest(int inventoryType, int inventoryId, DuplicationStep step) {
    return {.script = "Generate_Items/Blacksmith/Generate_Equipment/EquipmentReplication",
            .root = "EquipmentReplication",
            .form = Numbers({{"inventoryId", inventoryId}, {"inventoryType", inventoryType}, {"need", step}})};
}
TaskOf<Answer> BlackSmith_Instance::LoadDuplicationPrice(int inventoryType, int inventoryId) {
    Request price = ItemDuplicationRequest(inventoryType, inventoryId, AskPrice);
    price.isQuestion = true;
    return Ask(std::move(price));
}
TaskOf<Answer> BlackSmith_Instance::Duplicate(int inventoryType, int inventoryId) {
    Request copy = ItemDuplicationRequest(inventoryType, inventoryId, MakeCopy);
    copy.bags = BagBitOf(inventoryType);
    copy.take = [](const JSONNode& data) {
        if (data.HasKey("dia")) GameInformation::SetPlayerGem(data["dia"].AsInt());
    };
    return Ask(std::move(copy));
}

static Request OneTouchRequest(int inventoryType, int inventoryId) {
    return {.script = "Generate_Items/Blacksmith/Generate_Equipment/OneTouchUpgrade",
            .root = "OneTouchUpgrade",
            .form = Numbers({{"inventoryId", inventoryId}, {"inventoryType", inventoryType}})};
}
TaskOf<Answer> BlackSmith_Instance::OneTouchMaxPrice(int inventoryType, int inventoryId) {
    Request price = OneTouchRequest(inventoryType, inventoryId);
    price.form.emplace_back("need", "1");
    price.isQuestion = true;
    return Ask(std::move(price));
}
TaskOf<Answer> BlackSmith_Instance::OneTouchMaxUpgrade(int inventoryType, int inventoryId) {
    Request upgrade = OneTouchRequest(inventoryType, inventoryId);
    upgrade.bags = BagBitOf(inventoryType);
    upgrade.take = [](const JSONNode& data) {
        if (JSONNode left = data["result"]["playerDia"]; !left.IsMissing()) GameInformation::SetPlayerGem(left.AsInt());
    };
    return Ask(std::move(upgrade));
}

TaskOf<Answer> BlackSmith_Instance::ManuFacturingPotion() {
    return Ask({.script = "PotionManufacturing/renew_PotionManufacture_Manufacturing",
                .root = "MakePotion",
                .bags = renewInventory::Consumables | renewInventory::Materials,
                .failedAttemptCodes = {potionFailedCode}});
}
TaskOf<Answer> BlackSmith_Instance::GetMaterialCount() {
    return Ask({.script = "PotionManufacturing/renew_PotionManufacture_GetMatCount", .root = "PotionGetMatCount"});
}

// --- Previews

TaskOf<Answer> BlackSmith_Instance::PreviewAdvanceEquipmentId(int equipmentType, int equipmentId, ItemGrade itemGrade) {
    return Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/renew_Select_Advance_Equipment_Grade",
                .root = "selectAdvencing",
                .form = Numbers({{"inventoryType", equipmentType},
                                 {"inventoryID", equipmentId},
                                 // the server expects the grade under this name
                                 {"main_inventoryID", int(itemGrade)}}),
                .quiet = true});
}
TaskOf<Answer> BlackSmith_Instance::GenerateEndProductV2(int Item_ID, int intRankToken, int intLevelToken,
                                                         int Inventory_Type) {
    return Ask(
        {.script = "Generate_Items/Blacksmith/StarGradeUpgrading/Fusion/renew_Stat_Preivew",
         .root = "stat_preview",
         .form = Numbers(
             {{"invenID", Item_ID}, {"star", intRankToken}, {"level", intLevelToken}, {"invenType", Inventory_Type}})});
}
TaskOf<Answer> BlackSmith_Instance::PreviewRoforge(int inventoryType, int inventoryId) {
    if (GameInformation::Tutorialing)
        co_return FixedTutorialAnswer(
            R"({"retCode":1,"Attack_Min":68953877989,"Attack_Max":86192347486,"Defence":68953877989})");
    co_return co_await Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/Upgrade_Equipment_V2/"
                                      "new_Process_7Star_UpgradingEquipment_Preview",
                            .root = "star7upgradEquipmentPreview",
                            .form = Numbers({{"invenType", inventoryType}, {"main_inventoryID", inventoryId}}),
                            .quiet = true});
}
TaskOf<Answer> BlackSmith_Instance::PreviewTranscendence(int inventoryType, int inventoryId) {
    return Ask({.script = "Generate_Items/Blacksmith/Generate_Equipment/renew_Select_Advance_Equipment_UpgradeLevel",
                .root = "selectUpgradeAdvencing",
                .form = Numbers({{"invenType", inventoryType}, {"main_inventoryID", inventoryId}}),
                .quiet = true});
}

Task BlackSmith_Instance::BlackSmithTutorialCheck(int tutorialId) {
    return WWWUtility::Post("Tutorial/TutorialGuide",
                            {{"uuid", GameInformation::userUniqueID}, {"tutorialGuideId", std::to_string(tutorialId)}},
                            [tutorialId](const std::string& text) { Log(std::to_string(tutorialId) + "\r\n" + text); });
}

std::string BlackSmith_Instance::GetCategory(int starvalue) {
    constexpr const char* grades[] = {"NORMAL", "ENHANCED", "MAGICAL", "RARE", "EPIC", "LEGENDARY", "MYTH"};
    return starvalue >= 1 && starvalue <= 7 ? grades[starvalue - 1] : "";
}
