#include "game/events/benefits/BenefitScreens.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Offers.h"
#include "game/core/text/Localization.h"
#include "game/ui/Doors.h"
#include "game/ui/UIScreenManager.h"

FIELDS(DiaChargeBenefitScreen, ListScreen, accPointText, Description, FirstChargeUObject, PointCharge, firstClaim,
       firstCharge, GiftAlarms)
CALLS(DiaChargeBenefitScreen, InitialzedUI, InitGiftDiaEachAlarm, OnChargeButtonActION, OnActionButton)
FIELDS(EventMallScreen, DiaChargeBenefitScreen)
CALLS(EventMallScreen, UpdateUI, OnOthersButtonClick)
FIELDS(LevelUpRewardPopUpScreen, ObtainScreen)
CALLS(LevelUpRewardPopUpScreen, OnLevelButtonActionConfirm)

constexpr struct {
    Benefits::RewardType type;
    const char *value, *about;
} kinds[] = {
    {Benefits::LEVEL, "Current Lv", "When you reach a level, you can receive a gift."},
    {Benefits::FIRST, "", ""},
    {Benefits::CHARGE, "Cumulative Charge Points",
     "Each time you charge, points are accumulated and you can receive various rewards with the accumulated points."},
    {Benefits::CONSUME, "Gem consumption",
     "Each time you consume a certain amount of gems, you can get a specific reward."}};

TaskOf<bool> DiaChargeBenefitScreen::Load(int) {
    if (!anew) co_return true;
    co_return co_await Benefits::Renew();
}

void DiaChargeBenefitScreen::Redraw() {
    using namespace GameInformation;
    const bool waits[] = {ExistGiftForLevel, ExistGiftForFirstCharged, ExistGiftForCharged, ExistGiftForUsedDia};
    for (int i = 0; i < GiftAlarms.Count(); i++) GiftAlarms[i]->SetActive(waits[i]);
    auto& kind = kinds[tab];
    bool isFirst = kind.type == Benefits::FIRST;
    FirstChargeUObject->SetActive(isFirst), rows->node->SetActive(!isFirst);
    firstClaim->SetActive(Benefits::CanClaimFirst()), firstCharge->SetActive(rewardData.firstRewardCheck == 0);
    PointCharge->SetActive(kind.type == Benefits::CHARGE || kind.type == Benefits::CONSUME);
    Description->text = Localization::Localize(kind.about);
    accPointText->text =
        isFirst ? "" : Localization::Localize(kind.value) + ": " + std::to_string(Benefits::Reached(kind.type));
    if (isFirst) return;
    rows->Show(Benefits::Of(kind.type), [this, type = kind.type](ListRow& row, const Benefits::Step& step) {
        row.Say("Need", (type == Benefits::LEVEL ? "Lv. " : "") + std::to_string(step.need));
        for (int i = 0; i < 4; i++) {
            std::string cell = "Item" + std::to_string(i);
            row.Show(cell, i < step.rewards.Count());
            if (i < step.rewards.Count()) step.rewards[i].Show(*row.Widget(cell)->Get<ItemSlot>());
        }
        row.Say("Label", Localization::Localize(step.isClaimed ? "Complete" : "Rewards"));
        std::function<void()> claim = [this, type, place = step.place] { StartTask(Work(Claim(type, place))); };
        row.OnTap("Claim", step.isReached && !step.isClaimed ? claim : nullptr);
    });
}

Task DiaChargeBenefitScreen::Claim(Benefits::RewardType type, int place) {
    SoundManager::PlaySFX("WheelResult");
    co_await Benefits::Claim(type, place);
}

void DiaChargeBenefitScreen::OnActionButton() {
    if (!busy && Benefits::CanClaimFirst()) StartTask(Work(Claim(Benefits::FIRST, 0)));
}
void DiaChargeBenefitScreen::OnChargeButtonActION() {
    if (busy) return;
    UIScreenManager::Instance()->AllBack();
    Doors::Press("ShopWelcomePanel");
}

void EventMallScreen::OnOthersButtonClick() {
    if (!busy) Doors::Press("DiaChargeBenefitPanel");
}

// --- The gift for a new level

void LevelUpRewardPopUpScreen::Show() {
    ObtainScreen::Show();
    auto steps = Benefits::Of(Benefits::LEVEL);
    if (int which = GameInformation::lvEventIndex; which >= 0 && which < steps.Count())
        Fill(steps[which].rewards, Format(Localization::Localize("You have reached level {0}."), steps[which].need));
}
void LevelUpRewardPopUpScreen::OnLevelButtonActionConfirm() {
    int which = GameInformation::lvEventIndex;
    SoundManager::PlaySFX("WheelResult");
    OnBack();  // what it brings is shown even so
    auto claim = [](int step) -> Task { co_await Benefits::Claim(Benefits::LEVEL, step); };
    CoroutineHandler::Instance()->RunCoroutine(claim(which));
}
