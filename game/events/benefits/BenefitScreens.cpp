#include "game/events/benefits/BenefitScreens.h"

#include <algorithm>

#include "engine/data/Format.h"
#include "engine/draw/ArtRules.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Offers.h"
#include "game/core/text/Localization.h"
#include "game/economy/offers/DescriptionPopup.h"
#include "game/items/detail/Previews.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BenefitScreen, ListScreen, accPointText, FirstChargeUObject, firstClaim, firstCharge, GiftAlarms)
CALLS(BenefitScreen, OnChargeButtonActION, OnActionButton, OnInfoButtonClick)
FIELDS(DiaChargeBenefitScreen, BenefitScreen, Description, PointCharge)
CALLS(DiaChargeBenefitScreen, InitialzedUI, InitGiftDiaEachAlarm)
FIELDS(LevelUpRewardPopUpScreen, ObtainScreen)
CALLS(LevelUpRewardPopUpScreen, OnLevelButtonActionConfirm)

// --- The list of gifts, each claimed once

TaskOf<bool> BenefitScreen::Load(int) {
    if (mustAskServer) co_await Benefits::ReloadProgress();
    co_return true;  // also if that was refused
}

static void ShowGifts(ListRow& row, const Benefits::Step& step) {
    const bool isAlone = step.rewards.Count() == 1;
    row.Show("Only", isAlone);
    if (isAlone) {  // a single gift has its name beside it
        ItemSlot& slot = *row.Widget("Only")->Get<ItemSlot>();
        ShowRewardWithDetails(step.rewards[0], slot, step.words[0]);
        row.Say("What", ShowRewardInRow(step.rewards[0], slot));
    }
    constexpr int cells = 4;
    for (int i = 0; i < cells; i++) {
        const std::string cell = "Item" + std::to_string(i);
        const bool isUsed = !isAlone && i < step.rewards.Count();
        row.Show(cell, isUsed);
        if (isUsed) ShowRewardWithDetails(step.rewards[i], *row.Widget(cell)->Get<ItemSlot>(), step.words[i]);
    }
}
static std::string ClaimLabel(const Benefits::Step& step, Benefits::RewardType type) {
    if (step.isReached) return step.isClaimed ? Localization::Localize("Complete") : Localization::Localize("Claim");
    if (type == Benefits::LEVEL) return Localization::Localize("Not enough level");
    return Localization::Localize("Not enough points.");
}

void BenefitScreen::ShowRewardSteps(Benefits::RewardType type) {
    const bool isForFirstPurchase = type == Benefits::FIRST;
    FirstChargeUObject->SetActive(isForFirstPurchase);
    rows->node->SetActive(!isForFirstPurchase);
    firstClaim->SetActive(Benefits::CanClaimFirstChargeReward());
    firstCharge->SetActive(GameInformation::rewardData.firstRewardCheck == 0);
    // Gifts that can be claimed come first. The first purchase has none: its hidden list only keeps the window large.
    auto steps = Benefits::Of(type);
    std::stable_partition(steps.begin(), steps.end(), [](auto& step) { return step.isReached && !step.isClaimed; });
    rows->Show(steps, [this, type](ListRow& row, const Benefits::Step& step) {
        const bool needsLevel = type == Benefits::LEVEL;
        row.Say("Need", needsLevel ? Localization::Level(step.need) : std::to_string(step.need));
        row.Show("Gem", type == Benefits::CONSUME);
        ShowGifts(row, step);
        row.Say("Label", ClaimLabel(step, type));
        std::function<void()> claim = [this, type, place = step.place] { StartTask(Work(Claim(type, place))); };
        row.OnTap("Claim", step.isReached && !step.isClaimed ? claim : nullptr);
    });
}

Task BenefitScreen::Claim(Benefits::RewardType type, int stepNumber) {
    SoundManager::PlaySFXEvent(AudioNames::WHEEL_STOPS);
    if (co_await Benefits::Claim(type, stepNumber) && type == Benefits::FIRST) OnFirstChargeRewardClaimed();
}

void BenefitScreen::OnActionButton() {
    if (!busy && Benefits::CanClaimFirstChargeReward()) StartTask(Work(Claim(Benefits::FIRST, 0)));
}
void BenefitScreen::OnChargeButtonActION() {
    if (busy) return;
    UIScreenManager::Instance()->AllBack();
    PanelEntrances::Press("ShopWelcomePanel");
}

// --- All kinds of gifts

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

constexpr int firstPurchaseTab = 1, alreadyClaimed = 2;

void DiaChargeBenefitScreen::Show() {
    bool isTabGone = lastShownTab == firstPurchaseTab && GameInformation::rewardData.firstRewardCheck == alreadyClaimed;
    tab = isTabGone ? 0 : lastShownTab;  // so that the first frame already draws it
    BenefitScreen::Show();
    Choose(tab);
}

void DiaChargeBenefitScreen::Redraw() {
    using namespace GameInformation;
    lastShownTab = tab;
    const bool waits[] = {ExistGiftForLevel, ExistGiftForFirstCharged, ExistGiftForCharged, ExistGiftForUsedDia};
    for (int i = 0; i < GiftAlarms.Count(); i++) GiftAlarms[i]->SetActive(waits[i]);
    tabs[firstPurchaseTab]->node->SetActive(rewardData.firstRewardCheck != alreadyClaimed || tab == firstPurchaseTab);
    auto& kind = kinds[tab];
    PointCharge->SetActive(kind.type == Benefits::CHARGE || kind.type == Benefits::CONSUME);
    Description->text = Localization::Localize(kind.about);
    accPointText->text = kind.type == Benefits::FIRST ? ""
                                                      : Localization::Localize(kind.value) + ": " +
                                                            std::to_string(Benefits::CurrentProgress(kind.type));
    ShowRewardSteps(kind.type);
}

static EquipmentDataPreviewScreen::Offer OfferOf(const std::shared_ptr<EquipmentItem>& item) {
    constexpr const char* armorPlaces[] = {"", "shirt", "pants", "gauntlet", "shoes"};
    if (item->equipType == EquipmentItem::EquipmentType::Weapon) {
        auto weapon = std::static_pointer_cast<WeaponItem>(item);
        return {"weapon", weapon->attackMinValue, weapon->attackMaxValue};
    }
    auto armor = std::static_pointer_cast<ArmorItem>(item);
    return {armorPlaces[int(armor->itemType)], armor->defValue};
}

void BenefitScreen::OnInfoButtonClick() {
    SoundManager::PlayButtonTapSFX();
    auto screen = UIScreenManager::Instance()->Show("EquipmentDataPreviewPanel").As<EquipmentDataPreviewScreen>();
    if (!screen) return;
    constexpr bool isCenter = true, isDim = true;
    screen->SetPositionWindow(isCenter);
    screen->ActiveDim(isDim);
    List<EquipmentDataPreviewScreen::Offer> pieces;
    for (auto& item : GameInformation::rewardData.firstItem) pieces.Add(OfferOf(item));
    screen->SetDataForShopItem(pieces);
}

// --- The gift for a new level

void LevelUpRewardPopUpScreen::Show() {
    ObtainScreen::Show();
    using enum BuildData::LocateType;
    constexpr const char *bundle = "vtsourcebundle", *picture = "LevelUpReward";
    auto locate = BuildData::Instance().locate;
    if ((locate == Vietnam || locate == Vietnam2) && ArtRules::HasBundledSprite(bundle, picture))
        window->Get<Image>()->sprite = Sprites::Find(bundle, picture);

    auto steps = Benefits::Of(Benefits::LEVEL);
    int which = GameInformation::lvEventIndex;
    if (which < 0 || which >= steps.Count()) return;
    auto& step = steps[which];
    Fill(step.rewards, Format(Localization::Localize("Gift for level {0}"), step.need));
    for (int i = 0; i < step.rewards.Count(); i++)
        ShowRewardWithDetails(step.rewards[i], *list->Child(i)->GetInChildren<ItemSlot>(true), step.words[i]);
}
// The pop-up stays open until the gift is shown, so that no other greeting opens in between.
void LevelUpRewardPopUpScreen::OnLevelButtonActionConfirm() {
    if (isClaiming) return;
    isClaiming = true;
    SoundManager::PlaySFXEvent(AudioNames::WHEEL_STOPS);
    auto claim = [](Ref<LevelUpRewardPopUpScreen> popup, int step) -> Task {
        co_await Benefits::Claim(Benefits::LEVEL, step);
        if (popup) popup->OnBack();
    };
    CoroutineHandler::Instance()->RunCoroutine(claim(this, GameInformation::lvEventIndex));
}
