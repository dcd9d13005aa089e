#include "game/items/areas/OptionSystem.h"

#include "game/items/areas/Numbers.h"
#include "game/items/inventory/renewInventory.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

static const bool here = ServerFunction::RegisterArea<OptionSystem_Instance, OptionSystem_Instance>();

struct Work {
    const char *script, *root;
    int missingStoneErrorCode;              // the server's error code if the player has no stone for this work
    const char* missingStoneText;           // the message in that case
    bool DynamicErrorScreen::*offersStone;  // the flag that makes the message offer the stone
    std::map<int, std::string> words{};
};

static TaskOf<Answer> AskForWork(Work work, int kind, int id, int slot) {
    std::map<int, std::string> words{{-166, "Not upper Lv.75 equipment"},
                                     {-13, "Login Fail"},
                                     {-2, "erro db"},
                                     {work.missingStoneErrorCode, work.missingStoneText}};
    words.merge(work.words);
    Answer answer =
        co_await Ask({.script = work.script,
                      .root = work.root,
                      .form = Numbers({{"invenType", kind}, {"main_inventoryID", id}, {"optionslot", slot}}),
                      .bags = renewInventory::Materials,
                      .words = words});
    if (answer.code == work.missingStoneErrorCode)
        if (auto message = UIScreenManager::Instance()->Open<DynamicErrorScreen>("DynamicErrorPanel"))
            (*message).*work.offersStone = true;
    co_return answer;
}

constexpr const char *opened = "Already Open Slot", *closed = "Not open option slot",
                     *wrongBagMessage = "Not correct inventoryType";

TaskOf<Answer> OptionSystem_Instance::UnlockOption(int _invenType, int _inventoryID, int _slotIndex) {
    return AskForWork({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_AddOptionEquipment",
                       .root = "addOptionEquipment",
                       .missingStoneErrorCode = -177,
                       .missingStoneText = "Not enough material item.",
                       .offersStone = &DynamicErrorScreen::IsLackAdditionalStone,
                       .words = {{-176, opened}}},
                      _invenType, _inventoryID, _slotIndex);
}
TaskOf<Answer> OptionSystem_Instance::OptionTypeChange(int _invenType, int _inventoryID, int _slotIndex) {
    return AskForWork({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_GetGivingOptionsEquipment",
                       .root = "getGivingOptionsEquipment",
                       .missingStoneErrorCode = -175,
                       .missingStoneText = "Insufficient material.",
                       .offersStone = &DynamicErrorScreen::IsLackRestructureStone,
                       .words = {{-180, closed}, {-174, "Not open any slot"}, {-104, wrongBagMessage}}},
                      _invenType, _inventoryID, _slotIndex);
}
TaskOf<Answer> OptionSystem_Instance::RerollOptionValue(int _invenType, int _inventoryID, int _slotIndex) {
    return AskForWork({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_GetChangeOptionsValueEquipment",
                       .root = "getChangeOptionsValueEquipment",
                       .missingStoneErrorCode = -177,
                       .missingStoneText = "Insufficient material.",
                       .offersStone = &DynamicErrorScreen::IsLackAlterationStone,
                       .words = {{-180, closed}, {-176, opened}, {-104, wrongBagMessage}}},
                      _invenType, _inventoryID, _slotIndex);
}
TaskOf<Answer> OptionSystem_Instance::OptionLevelUP(int _invenType, int _inventoryID, int _slotIndex) {
    return AskForWork({.script = "Generate_Items/Blacksmith/StarGradeUpgrading/renew_GetLevelupOptionsEquipment",
                       .root = "getLevelUpOptionsEquipment",
                       .missingStoneErrorCode = -179,
                       .missingStoneText = "Insufficient material.",
                       .offersStone = &DynamicErrorScreen::IsLackGrowingStone,
                       .words = {{-411, "Maximum level."}, {-180, closed}, {-176, opened}, {-104, wrongBagMessage}}},
                      _invenType, _inventoryID, _slotIndex);
}
