// Claims the rewards of achievements.
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/social/achievements/older/Achievement.h"
#include "game/social/achievements/older/AchievementReward.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Type = AchievementReward::RewardType;

// Returns the bits of the bags that the rewards go into.
static int BagsOf(const AchievementReward& reward) {
    using Bags = renewInventory;
    constexpr int companions = 64;
    constexpr std::pair<Type, int> bags[] = {{Type::CONSUMABLES, Bags::Consumables},
                                             {Type::COMPANION, companions},
                                             {Type::MATERIAL, Bags::Materials},
                                             {Type::WEAPON, Bags::Weapons},
                                             {Type::ARMOR, Bags::Armor | Bags::Costumes}};
    int filled = 0;
    for (Type kind : {reward.rewardTypeEnum, reward.rewardTypeEnum2, reward.rewardTypeEnum3})
        for (auto& [type, bag] : bags)
            if (type == kind) filled |= bag;
    return filled;
}

struct RenewAchievement : Achievement_Instance {
    Task GetAchievements(bool) override { co_return; }  // the screen reads its list by itself

    Task ClaimAchievement(int achievementID, int, AchievementReward reward) override {
        constexpr int notYet = -144;
        const List<int> full{-42, -41, -40, -39, -38};
        List<int> told = full;
        told.Add(notYet);
        int gems = playerGem;
        Answer claimed = co_await Ask({.script = "Achievement/Version3/renew_Character_ClaimAchievement",
                                       .root = "ClaimCharacterAchievement",
                                       .form = {{"achievementid", std::to_string(achievementID)}},
                                       .bags = BagsOf(reward),
                                       .failedAttemptCodes = told});
        if (claimed.code == notYet) co_return ServerFunction::Error::NotAchievedClear();
        if (full.Contains(claimed.code)) co_return ServerFunction::Error::InventoryFull(claimed.code);
        if (!claimed) co_return;
        SetPlayerGem(claimed.data["Gem"].AsInt());
        if (playerGem > gems) FirebaseAnalyticsManager::EarnDia(playerGem - gems);
        Expirience = claimed.data["Exp"].AsLong();
        PlayerStamina = claimed.data["Sta"].AsInt();
        FirebaseAnalyticsManager::Achievement(achievementID);
        if (auto hud = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel")) {
            hud->InitializeHUDLabels();
            hud->InitializeEXPSlider();
        }
        if (AchievementReward::onRewardClaimed) AchievementReward::onRewardClaimed(reward);
    }

    Task UpdateAchievementState(AchievementReward reward) override {
        co_await Ask({.script = "Achievement/Update_Character_Achievement/renew_Update_Character_Achievement",
                      .root = "UpdateCharacterAchievement",
                      .form = {{"achievementid", std::to_string(reward.achievementID)}}});
    }
};
static const bool here = ServerFunction::RegisterArea<Achievement_Instance, RenewAchievement>();
