// Saves what the character takes along: potions, companions and what those wear.
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/state/Account.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/net/ServerFunction.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

using GameInformation::userUniqueID;

struct renewSave : Save_Instance {
    Task SavePotion() override {
        auto& worn = EquipmentDataHandlerVer2::Instance();
        const Item &one = *worn.potionSlotOne.itemData, &two = *worn.potionSlotTwo.itemData;
        return WWWUtility::Post("LoadPlayerData_SP/Player_Potion/renew_GetUsePotion",
                                {{"uuid", userUniqueID},
                                 {"pot1ID", std::to_string(one.itemID)},
                                 {"pot2ID", std::to_string(two.itemID)},
                                 {"pot1count", std::to_string(one.itemCount)},
                                 {"pot2count", std::to_string(two.itemCount)}});
    }
    Task SaveCompanionAccessory(std::string CompanionData) override {
        return WWWUtility::Post(
            "UpdatePlayerData_SP/Player_Equipment/renew_Saving_Companion_Equipment_Inventory_Status",
            {{"uuid", userUniqueID}, {"data", std::move(CompanionData)}}, [](const std::string& text) {
                WWWUtility::Open(text, "SaveCompanionAccessoryEquipment");
                BuffManager::CallPower();
            });
    }
    Task SavingCompanionStatus(std::function<void()> SucessAction, std::string CompanionData, bool) override {
        return WWWUtility::Post(
            "UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Companion_Inventory_Status",
            {{"uuid", userUniqueID}, {"data", std::move(CompanionData)}}, [SucessAction](const std::string& text) {
                JSONNode answer = WWWUtility::Open(text, "SavePlayerCompanionStatus");
                BuffManager::CallPower();
                if (auto screens = UIScreenManager::Instance(); screens->IsVisible("WorldMapInventoryPanel"))
                    screens->ForceHide("WorldMapInventoryPanel");
                if (SucessAction) SucessAction();
                if (answer.HasKey("CharacterStat")) GameStatsInfo::UpdateStatsInfo(answer["CharacterStat"]);
            });
    }
};

static const bool here = ServerFunction::Provide<Save_Instance, renewSave>();
