#include "game/flow/reinforce/CharacterReinforceScreen.h"

#include "engine/data/Format.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/items/buying/Need.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(CharacterReinforceScreen, ActiveScreen, unlockUpgradeButton, unlockInfoPanel, successPanel, successAnim,
       beforeValueText, afterValueText, SlotObjs, slots_Image, slots, slots_2, slots_3, blockImage, upgradeBtnText1,
       upgradeBtnText2, upgradeBtnText3, upgrade2BuyBtnText, limitedProductGauge, remainLimitedProductText,
       fullGaugeEffect)
CALLS(CharacterReinforceScreen, OnSlotButtonClick, OnUnlockUpgradeSlotButtonClick, OnUnlockInfoPanel,
      OnCloseSuccessPanel, OnBackButtonClick, UpdateLimitedProductGauge)

static const bool entranceRegistered =
    PanelEntrances::Add({.panels = {"CharacterReinforceScreen"},
                         .mayEnter =
                             [] {
                                 return PanelEntrances::RequireLevel(LobbyHUDScreen::minReinforceLevel,
                                                                     "Available from level 10 or higher.");
                             },
                         .badge = &CharacterReinforceAlarmCheck});

constexpr int secondGrade = 2, attemptFailedCode = -670, tooEarlyCode = -671;
constexpr const char *slotClip = "CharacterReinforce", *successClip = "ReinforceSuccess", *gaugeFullClip = "GaugeFull";

static CharacterReinforceData* Find(int statId, int gradeType) {
    for (auto& stat : ReinforceDataList)
        if (stat.id == statId && stat.grade == gradeType) return &stat;
    return nullptr;
}

// --- Showing the stats

void CharacterReinforceScreen::Show() {
    ActiveScreen::Show();
    seletButton = Sprites::Find("renewuiresource", "window_WhiteEdgeWithDark");
    defaultButton = Sprites::Find("renewuiresource", "window_GrayEdgeHeader2");
    std::string name = Localization::Localize("Strengthen stats");
    upgradeBtnText1->text = name + " 1";
    upgradeBtnText2->text = name + " 2";
    upgradeBtnText3->text = name + " 3";
    upgrade2BuyBtnText->text = Format(Localization::Localize("{0} Diamond"), "20,000");
    auto manager = UIScreenManager::Instance();
    if (manager->IsVisible("AdPopUpPanel")) manager->Hide("AdPopUpPanel");  // its button has led here
    for (int grade : {1, 2, 3}) FirstInit(grade);
    UnlockUpgrade();  // shows the second grade, or the button that unlocks it
}

List<Ref<CharacterReinforceSlot>>& CharacterReinforceScreen::SlotsOfGrade(int gradeType) {
    if (gradeType == 1) return slots;
    return gradeType == secondGrade ? slots_2 : slots_3;
}

void CharacterReinforceScreen::FirstInit(int gradeType) {
    auto& all = SlotsOfGrade(gradeType);
    for (auto& slot : all) slot->Reset();
    std::size_t next = 0;
    for (auto& stat : ReinforceDataList) {
        if (stat.grade != gradeType || next == all.size()) continue;
        auto slot = all[next];
        next++;
        slot->Bind(stat);
        using Screen = CharacterReinforceScreen;
        auto setTap = [self = Ref<Screen>(this), slot](Button& button, void (Screen::*pay)(int statNum, int grade)) {
            button.onClick.Clear();
            button.onClick.Add([self, slot, pay] { ((*self).*pay)(slot->id, slot->grade); });
        };
        setTap(*slot->upButton,
               stat.needItemId ? &Screen::OnStatUpWithMaterialButtonClick : &Screen::OnStatUpButtonClick);
        setTap(*slot->upButtonDia, &Screen::OnStatUpDiaButtonClick);
    }
    lobbyHUDScreen = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel");
}

void CharacterReinforceScreen::UnlockUpgrade() {
    unlockUpgradeButton->SetActive(!UnlockReinforce2);
    for (auto& slot : slots_2)
        if (UnlockReinforce2)
            slot->Show();
        else
            slot->Hide();
}

void CharacterReinforceScreen::OnSlotButtonClick(int index) {
    if (index == buttonIndex) return;
    buttonIndex = index;
    SoundManager::PlaySFX("ButtonTap");
    for (int i = 0; i < int(SlotObjs.size()); i++) {
        slots_Image[i]->sprite = i == index ? seletButton : defaultButton;
        SlotObjs[i]->SetActive(i == index);
    }
    unlockInfoPanel->SetActive(false);  // its question belongs to the second grade's tab
    const bool canFail = index + 1 == secondGrade;
    if (canFail) UpdateLimitedProductGauge();
}

void CharacterReinforceScreen::UpdateLimitedProductGauge() {
    if (!limitedProductGauge || !remainLimitedProductText || !fullGaugeEffect) return;
    int failed = reinforceFailedCnt;
    bool isFull = failed && failed >= reinforceMaxCnt;
    limitedProductGauge->SetFillAmount(reinforceMaxCnt ? float(failed) / float(reinforceMaxCnt) : 0);
    remainLimitedProductText->text =
        isFull ? Localization::Localize("Next Reinforce 100%")
               : Format("{0} : <color=yellow>{1}</color>", Localization::Localize("Failed count"), failed);
    fullGaugeEffect->node->SetActive(isFull);
    if (isFull) fullGaugeEffect->Play(gaugeFullClip);
}

Ref<CharacterReinforceSlot> CharacterReinforceScreen::FindSlot(int slotId, int gradeType) {
    for (auto& slot : SlotsOfGrade(gradeType))
        if (slot->id == slotId) return slot;
    return {};
}

Ref<CharacterReinforceSlot> CharacterReinforceScreen::GetSlot(int index) const {
    return index >= 0 && index < int(slots.size()) ? slots[index] : Ref<CharacterReinforceSlot>();
}

void CharacterReinforceScreen::ButtonInteractable(int statNumber, int gradeType, bool interactable) {
    if (auto slot = FindSlot(statNumber, gradeType)) slot->SetInteractable(interactable);
}

// --- Buying a level

static bool IsOtherLessonRunning() { return Tutorialing && !IsCompleteChReinforceTutorialAll; }

void CharacterReinforceScreen::OnStatUpButtonClick(int statNum, int gradeType) {
    if (IsOtherLessonRunning()) return;
    auto* stat = Find(statNum, gradeType);
    if (stat && PlayerGold() < stat->statUpPrice)
        return DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Gold, "Insufficient Gold.");
    Buy(statNum, gradeType, Gold);
}

void CharacterReinforceScreen::OnStatUpDiaButtonClick(int statNum, int gradeType) {
    auto* stat = Find(statNum, gradeType);
    if (stat && PlayerGem() < stat->statUpDia)
        return DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Diamond, "Insufficient Diamond.");
    const bool canFail = gradeType == secondGrade;
    if (canFail) return AskToRiskDiamonds(statNum, gradeType);
    auto slot = FindSlot(statNum, gradeType);
    std::string what = slot ? slot->statLabel->text : Localization::Localize("Strengthen stats");
    AskToPay(what, stat ? stat->statUpDia : 0, "Diamond",
             [self = Ref<CharacterReinforceScreen>(this), statNum, gradeType] {
                 if (self) self->Buy(statNum, gradeType, Diamonds);
             });
}

void CharacterReinforceScreen::AskToRiskDiamonds(int statNum, int gradeType) {
    SoundManager::PlaySFX("ButtonTap");
    auto question = DynamicYesNoConfirmationScreen::Ask(
        "Would you like to strengthen?\\n(There is a chance of failure with a certain probability.)",
        [self = Ref<CharacterReinforceScreen>(this), statNum, gradeType] {
            if (!self) return;
            constexpr bool isBlocked = true;
            self->BlcokImageOnOff(isBlocked);
            CoroutineHandler::Instance()->RunCoroutine(
                Connecting::CoverIfSlow(UpgradeStat(self, statNum, gradeType, Diamonds)));
        });
    question->InitializeTitle("Strengthen stats");
}

void CharacterReinforceScreen::OnStatUpWithMaterialButtonClick(int statNum, int gradeType) {
    if (IsOtherLessonRunning()) return;
    auto* stat = Find(statNum, gradeType);
    if (!stat) return;
    int count = 0;
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->material_EquipmentID == stat->needItemId) count += material->materialCount;
    if (count < stat->needItemCount) return void(DynamicErrorScreen::Say("Insufficient material."));
    Buy(statNum, gradeType, Material);
}

void CharacterReinforceScreen::Buy(int statNum, int gradeType, Currency currency) {
    ButtonInteractable(statNum, gradeType, false);
    CoroutineHandler::Instance()->RunCoroutine(
        Connecting::CoverIfSlow(UpgradeStat(Ref<CharacterReinforceScreen>(this), statNum, gradeType, currency)));
}

// The screen may close before the answer comes: the new values count all the same.
Task CharacterReinforceScreen::UpgradeStat(Ref<CharacterReinforceScreen> screen, int statId, int gradeType,
                                           Currency currency) {
    Answer answer = co_await Ask(
        {.script = "LoadPlayerData_SP/Player_Basic/Character_UpgradeStat",
         .root = "characterUpgrade",
         .form = {{"grade", ToText(gradeType)}, {"id", ToText(statId)}, {"currencyType", ToText(int(currency))}},
         .bags = currency == Material ? renewInventory::Materials : 0,
         .quiet = true,
         .words = {{tooEarlyCode, "Level up first. You can raise each stat once every three levels."}},
         .failedAttemptCodes = {attemptFailedCode},
         .take = [=](const JSONNode& data) { ApplyUpgradeAnswer(data, screen, statId, gradeType); }});
    const bool wasAttempted = answer || answer.code == attemptFailedCode;
    if (wasAttempted || !screen) co_return;  // the buttons work again after the attempt's effects
    screen->BlcokImageOnOff(false);
    screen->ButtonInteractable(statId, gradeType, true);
}

static void ReadCurrencies(const JSONNode& data) {
    if (data.HasKey("gold")) SetPlayerGold(data["gold"].AsLong());
    if (data.HasKey("dia")) SetPlayerGem(data["dia"].AsInt());
}

void CharacterReinforceScreen::ApplyUpgradeAnswer(const JSONNode& data, Ref<CharacterReinforceScreen> screen,
                                                  int statId, int gradeType) {
    if (data.HasKey("curCount")) reinforceFailedCnt = data["curCount"].AsInt();
    ReadCurrencies(data);
    auto slot = screen ? screen->FindSlot(statId, gradeType) : Ref<CharacterReinforceSlot>();
    constexpr float afterEffects = 1;
    if (slot) screen->CallLater("UpdateLimitedProductGauge", afterEffects);
    if (data["retCode"].AsInt() == attemptFailedCode) {
        if (slot) screen->StartTask(screen->UpgradeFailSlot(slot));
        return;
    }
    auto* stat = Find(statId, gradeType);
    if (!stat) return;
    CharacterReinforceData before = *stat;
    stat->statLevel = data["level"].AsInt();
    stat->currentValue = data["value"].AsDouble();
    stat->nextValue = data["next_value"].AsDouble();
    stat->statUpPrice = data["need_gold"].AsLong();
    stat->statUpDia = data["need_dia"].AsInt();
    LobbyBadges::InitAlarm();  // diamonds that are spent can bring a gift
    UIScreenManager::Instance()->CallScreen("DiaChargeBenefitPanel", "InitGiftDiaEachAlarm");
    if (slot) screen->StartTask(screen->UpgradeCharacterStat(slot, before, *stat));
}

Task CharacterReinforceScreen::UpgradeCharacterStat(Ref<CharacterReinforceSlot> slot, CharacterReinforceData before,
                                                    CharacterReinforceData now) {
    if (now.grade == secondGrade) {
        SoundManager::PlaySFX("Card animation_Sound");
        slot->upgradeAnim->Play(slotClip);
        co_await Seconds(slot->upgradeAnim->Length(slotClip));
        successPanel->SetActive(true);
        successAnim->Play(successClip);
        beforeValueText->text = GameFormulas::DetailWindowDamageViewType(before.currentValue);
        afterValueText->text = GameFormulas::DetailWindowDamageViewType(now.currentValue);
    }
    slot->ShowStat(now);
    constexpr bool isSmall = false;
    slot->StatUpAnimaion(isSmall);
    constexpr float doubleTap = .3f;  // seconds; a second tap would pay the next level's price, which is higher
    co_await Seconds(doubleTap);
    slot->SetInteractable(true);
}

Task CharacterReinforceScreen::UpgradeFailSlot(Ref<CharacterReinforceSlot> slot) {
    SoundManager::PlaySFX("Card animation_Sound");
    slot->upgradeAnim->Play(slotClip);
    co_await Seconds(slot->upgradeAnim->Length(slotClip));
    SoundManager::PlaySFX("GuildBuffLevelUpFailed");
    DynamicErrorScreen::Say("Reinforcement failed.");
    BlcokImageOnOff(false);  // the buttons work again
}

// --- Opening the second grade

void CharacterReinforceScreen::OnUnlockInfoPanel(bool isActive) {
    SoundManager::PlaySFX("ButtonTap");
    unlockInfoPanel->SetActive(isActive);
}

void CharacterReinforceScreen::OnUnlockUpgradeSlotButtonClick(int gradeType) {
    SoundManager::PlaySFX("ButtonTap");
    StartTask(UnlockSlotByGrade(gradeType));
}

Task CharacterReinforceScreen::UnlockSlotByGrade(int grade) {
    Answer answer = co_await Ask({.script = "LoadPlayerData_SP/Player_Basic/Character_Upgrade_gradeUnlock",
                                  .root = "Upgrade_gradeUnlock",
                                  .form = {{"grade", ToText(grade)}},
                                  .take = [](const JSONNode& data) {
                                      ReadCurrencies(data);
                                      UnlockReinforce2 = true;
                                      BuffManager::CallPower();  // the combat power changes with the stats
                                  }});
    if (!answer) co_return;
    unlockInfoPanel->SetActive(false);
    UnlockUpgrade();  // shows the second grade, or the button that unlocks it
}

void CharacterReinforceScreen::OnCloseSuccessPanel() {
    SoundManager::PlaySFX("ButtonTap");
    successPanel->SetActive(false);
    BlcokImageOnOff(false);  // the buttons work again
}

void CharacterReinforceScreen::OnBackButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (lobbyHUDScreen) lobbyHUDScreen->hudContainer->SetActive(lobbyHUDScreen->showHUDToggle->isOn);
    OnBack();
}
