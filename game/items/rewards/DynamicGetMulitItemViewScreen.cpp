#include "game/items/rewards/DynamicGetMulitItemViewScreen.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DynamicGetMulitItemViewScreen, ActiveScreen, slotObjArray, itemSlotArray, textArray, slotPanel, closeBtn,
       gaugePanel, animation, gaugeAnimation, gaugeText, chanceText, gaugeBar, gaugeIcon)

void DynamicGetMulitItemViewScreen::SetAnimation(std::string_view dataAssetName, const std::string& animName) {
    auto data = Skeletons::Find(dataAssetName);
    if (!data) return;
    animation->SetData(data);
    animation->Initialize();
    setAnimName = animName;
}

void DynamicGetMulitItemViewScreen::SetGauge(int curr, int max, std::string_view iconName) {
    currGauge = curr;
    maxGauge = max;
    useGauge = true;
    gaugeIcon->sprite = Sprites::Find("renewuiresource", iconName);
}

void DynamicGetMulitItemViewScreen::SetItemList(int index, const Reward& reward) {
    if (slotObjArray[index]->IsActiveIgnoringParents()) return;
    reward.Show(*itemSlotArray[index]);
    textArray[index]->text = reward.Words();
    slotObjArray[index]->SetActive(true);
    slotObjArray[index]->SetLocalScale({});  // `StartSlotAnim` lets it grow
}

Task DynamicGetMulitItemViewScreen::PlayOpening() {
    constexpr int track = 0;
    constexpr bool loops = false;
    constexpr float shownEarlier = .3f;  // the rewards come before the animation has quite ended
    animation->node->SetActive(true);
    animation->State()->Set(track, setAnimName, loops);
    co_await Seconds(std::max(0.f, animation->Duration(setAnimName) - shownEarlier));
}

void DynamicGetMulitItemViewScreen::ShowPanels() {
    if (useGauge) {
        gaugePanel->SetActive(true);
        StartTask(StartGaugeAnim());
    }
    slotPanel->SetActive(true);
    closeBtn->SetActive(true);
}

Task DynamicGetMulitItemViewScreen::StartOpenItemCoroutine() {
    Ref<Component> self = this;  // the task may outlive the panel, because another object runs it
    co_await NextFrame();
    if (!self) co_return;
    if (!setSound.empty()) SoundManager::PlaySFX(setSound);
    bool hasOpening = !setAnimName.empty() && animation->State();
    if (hasOpening) {
        co_await PlayOpening();
        if (!self) co_return;
        animation->node->SetActive(false);
    }
    ShowPanels();
    constexpr double untilNextReward = .1;
    for (int i = 0; i < slotObjArray.Count(); i++) {
        if (!slotObjArray[i]->IsActiveIgnoringParents()) continue;
        StartTask(StartSlotAnim(i));
        co_await Seconds(untilNextReward);
        if (!self) co_return;
    }
}

Task DynamicGetMulitItemViewScreen::StartSlotAnim(int index) {
    Ref<Node> slot = slotObjArray[index];
    for (int tenths = 1; tenths < 10; tenths++) {
        float scale = float(tenths) / 10;
        slot->SetLocalScale({scale, scale, scale});
        co_await NextFrame();
    }
    slot->SetLocalScale({1, 1, 1});
}

Task DynamicGetMulitItemViewScreen::StartGaugeAnim() {
    gaugeBar->SetFillAmount(0);
    for (int value = 1; value <= currGauge; value++) {
        gaugeText->text = std::to_string(value) + " / " + std::to_string(maxGauge);
        gaugeBar->SetFillAmount(float(value) / float(maxGauge));
        co_await NextFrame();
    }
    gaugeBar->SetFillAmount(float(currGauge) / float(maxGauge));
    if (currGauge < maxGauge) co_return;
    chanceText->text = Localization::Localize("Next Gacha Chance 200%");
    gaugeAnimation->node->SetActive(true);
    constexpr int track = 0;
    constexpr bool loops = true;
    if (gaugeAnimation->State()) gaugeAnimation->State()->Set(track, "Gauge_Full", loops);
}

void DynamicGetMulitItemViewScreen::OnBack() {
    PlayButtonSFX();
    ActiveScreen::OnBack();
    InventoryDataHandler::Instance().firstLoadArmorCostume = false;  // the costumes are loaded again when needed
}
