#include "game/events/benefits/Benefits.h"

#include "game/core/records/PlayerRewardData.h"
#include "game/core/state/Stats.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/DynamicErrorScreen.h"

using GameInformation::rewardData;

static List<RewardListCheck>& Steps(Benefits::RewardType type) {
    return type == Benefits::CHARGE    ? rewardData.rewardListCheck
           : type == Benefits::CONSUME ? rewardData.gemrewardListCheck
                                       : rewardData.levelListCheck;
}

int Benefits::CurrentProgress(RewardType type) {
    if (type == CHARGE) return rewardData.point;
    if (type == CONSUME) return rewardData.usedGem;
    return GameInformation::PlayerLevel;
}
bool Benefits::CanClaimFirstChargeReward() { return rewardData.firstRewardCheck == 1; }

List<Benefits::Step> Benefits::Of(RewardType type) {
    auto& gifts = type == CHARGE    ? rewardData.itemData
                  : type == CONSUME ? rewardData.gemItemData
                                    : rewardData.levelItemData;
    auto& steps = Steps(type);
    List<Step> all;
    for (int i = 0; i < std::min(steps.Count(), gifts.Count()); i++) {
        Step step{.place = i,
                  .need = steps[i].need_Point,
                  .isReached = CurrentProgress(type) >= steps[i].need_Point,
                  .isClaimed = steps[i].RewardCheck != 0};
        for (int k = 0; k < gifts[i].itemID.Count(); k++)
            step.rewards.Add(Reward::Of(Reward::InventoryNumbers, gifts[i].itemType[k], gifts[i].itemName[k],
                                        gifts[i].itemAmount[k], gifts[i].starGrade[k]));
        step.words = gifts[i].itemDescription;
        all.Add(std::move(step));
    }
    return all;
}

static void ReadProgress(const JSONNode& told) {
    rewardData.firstRewardCheck = rewardData.firstChargeFlag = told["first_rewardCheck"].AsInt();
    rewardData.point = told["point"].AsInt();
    rewardData.usedGem = told["used_Gem"].AsInt();
    rewardData.level = told["level"].AsInt();
}
TaskOf<bool> Benefits::ReloadProgress() {
    co_return bool(co_await Ask(
        {.script = "ItemMall_SP/Point/getPoint", .root = "getPoint", .mayBeMissing = true, .take = ReadProgress}));
}

constexpr int everything = InventoryDataHandler::everything | InventoryDataHandler::companions;

static void ReadPointsLeft(const JSONNode& answer) {  // some gifts cost points
    if (answer.HasKey("point")) rewardData.point = answer["point"].AsInt();
}

static TaskOf<Answer> ClaimGiftForFirstPurchase() {
    auto take = [](const JSONNode& answer) {
        ReadPointsLeft(answer);
        rewardData.firstRewardCheck = rewardData.firstChargeFlag = answer["first_rewardCheck"].AsInt();
        DynamicErrorScreen::Say("You have earned your first charging reward.");
    };
    return Ask({.script = "ItemMall_SP/Point/first_Reward", .root = "first_Reward", .bags = everything, .take = take});
}

TaskOf<Answer> Benefits::Claim(RewardType type, int stepNumber) {
    constexpr int alreadyClaimed = -201;
    if (type == FIRST) return ClaimGiftForFirstPurchase();
    auto take = [type, stepNumber](const JSONNode& answer) {
        ReadPointsLeft(answer);
        auto& steps = Steps(type);
        if (stepNumber >= steps.Count()) return;
        steps[stepNumber].RewardCheck = 1;  // also if it was claimed before
        if (answer["retCode"].AsInt() == alreadyClaimed)
            DynamicErrorScreen::Say("This is a reward that has already been obtained.");
        else
            ShowRewards(Of(type)[stepNumber].rewards);
    };
    return Ask({.script = "ItemMall_SP/Point/accumulation_Reward",
                .root = "accumulation_Reward",
                .form = {{"rewardIdx", std::to_string(stepNumber + 1)}, {"rewardType", std::to_string(int(type))}},
                .bags = everything,
                .words = {{-202, "You can no longer have the key.(Maximum 30,000)"}, {-200, "Not enough points."}},
                .failedAttemptCodes = {alreadyClaimed},
                .take = take});
}
