#include "game/battle/skills/SkillsScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/battle/skills/Skill.h"
#include "game/battle/skills/SkillNames.h"
#include "game/battle/skills/SkillQuestions.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(SkillsScreen, ActiveScreen, allSkillsSlotList, productionSkillsSlotList, equippedSkillsSlot, TutorialSkillSlot,
       BattleSkillScrollView, ProductionSkillScrollView, BattleSkillTabImage, EtcSkillTabImage, SkillInfo,
       SkillEquipped, availableSPValueLabel, pageLabel, leftArrow, rightArrow, purse, goldValueLabel, gemValueLabel,
       staminaValueLabel)
CALLS(SkillsScreen, OnSkillChange, OnLeftArrowButtonClick, OnRightArrowButtonClick, OnInfo, OnBackButton,
      OnConfirmButtonClick, OnEquipButtonClick, OnUnequipButtonClick, OnResetButtonClick, OnSettingReset,
      OnPlusButtonClick, OnSettingsButtonClick, OnBackButtonClick, InitializePlayerCurrencies)

static const bool door = PanelEntrances::Add(
    {.panels = {"SkillsPanel"},
     .mayEnter = [] { return PanelEntrances::RequireLevel(2, "Only players level 2 and above can use this feature."); },
     .badge = &GameInformation::SkillAlarmCheck});

using SlotState = SkillsSlotData::SlotState;
using Status = SkillsItem::SkillStatus;

static SkillsDataHandler& Skills() { return SkillsDataHandler::Instance(); }
static UIScreenManager& Screens() { return *UIScreenManager::Instance(); }
static Ref<LobbyHUDScreen> Hub() { return Screens().Open<LobbyHUDScreen>("LobbyHUDPanel"); }

static void Refuse(const char* why) {
    SoundManager::PlaySFX("Restrict");
    DynamicErrorScreen::Say(why);
}

// --- Opening and drawing

void SkillsScreen::Show() {
    ActiveScreen::Show();
    for (auto* slots : {&allSkillsSlotList, &productionSkillsSlotList})
        for (auto& slot : *slots) slot->node->Get<Button>()->onClick.Add([this, slot] { OnSkillTap(slot); });
    for (int i = 0; i < equippedSkillsSlot.Count(); i++)
        equippedSkillsSlot[i]->node->Get<Button>()->onClick.Add([this, i] { OnEquippedSkillTap(i); });
    selected = Skills().AllSkillsSlotList[0].skillItemData;
    bool isInFight = !Hub();
    purse->SetActive(isInFight);
    if (isInFight) {
        controller = Node::FindActive("ControllerPanel");
        if (controller) controller->SetActive(false);
    }
    ShowPage(1);
    StartTask(Load());
}

Task SkillsScreen::Load() {
    auto& server = ServerFunction::Skill();
    if (!Skills().AreSkillsLoaded()) {
        Connecting covers;
        co_await server.Load_Init_Player_Skills_Info({});
        co_await server.Skill_Data(selected->skillType, selected->skillID, selected->skillLevel);
    }
    constexpr int ordinaryLoadingScreen = 1;
    Screens().BackLoadingScreen(ordinaryLoadingScreen);
}

void SkillsScreen::Redraw() {
    auto draw = [](auto& widgets, auto& slots) {
        for (int i = 0; i < std::min(widgets.Count(), slots.Count()); i++) widgets[i]->Draw(slots[i]);
    };
    draw(allSkillsSlotList, Skills().AllSkillsSlotList);
    draw(productionSkillsSlotList, Skills().ProductionSkillsSlotList);
    draw(equippedSkillsSlot, Skills().EquippedSkillsSlotList);
    for (int i = 0; i < equippedSkillsSlot.Count(); i++)
        equippedSkillsSlot[i]->target->SetActive(i == nSelectSlotIndex);
    availableSPValueLabel->text = ToText(Skills().playerAvailableSP);
    SkillInfo->Show(*selected);
    InitializePlayerCurrencies();
}

// Stamina can grow while the screen is open, so its number is written again.
static const bool hears = [] {
    ServerFunction::onStaminaChanged.push_back([] {
        auto screen = UIScreenManager::isInstance() ? Screens().Open<SkillsScreen>("SkillsPanel") : Ref<SkillsScreen>();
        if (screen) screen->InitializePlayerCurrencies();
    });
    return true;
}();

void SkillsScreen::InitializePlayerCurrencies() {
    using namespace GameInformation;
    goldValueLabel->text = ToText(PlayerGold(), "N0");
    gemValueLabel->text = ToText(PlayerGem(), "N0");
    staminaValueLabel->text = Format("{0}/{1}", PlayerStamina, PlayerMaxStamina);
}

void SkillsScreen::OnSkillChange(bool battle) {
    SoundManager::PlaySFX("ButtonTap");
    m_BattleSkill = battle;
    auto look = [](bool chosen) { return Sprites::Find("renewuiresource", chosen ? "button_Selected" : "tab"); };
    BattleSkillTabImage->sprite = look(battle);
    EtcSkillTabImage->sprite = look(!battle);
    BattleSkillScrollView->node->SetActive(battle);
    ProductionSkillScrollView->node->SetActive(!battle);
}

void SkillsScreen::ShowPage(int page) {
    int half = equippedSkillsSlot.Count() / 2;
    pageLabel->text = Format("{0} / 2", page);
    leftArrow->interactable = page > 1;
    rightArrow->interactable = page < 2;
    for (int i = 0; i < equippedSkillsSlot.Count(); i++) {
        int pageOfSlot = i < half ? 1 : 2;
        equippedSkillsSlot[i]->node->SetActive(pageOfSlot == page);
    }
}

void SkillsScreen::OnInfo() {
    SkillInfo->node->SetActive(true);
    SkillEquipped->SetActive(false);
}
void SkillsScreen::OnBackButton() {
    SoundManager::PlaySFX("ButtonTap");
    SkillInfo->node->SetActive(false);
    SkillEquipped->SetActive(true);
}

// --- Learning

void SkillsScreen::OnSkillTap(Ref<SkillsSlot> slot) {
    SoundManager::PlaySFX("SkillButtonTap");
    selected = slot->slotdata.skillItemData;
    if (!selected->isTouched)
        CoroutineHandler::Instance()->RunCoroutine(Connecting::CoverIfSlow(
            ServerFunction::Skill().Skill_Data(selected->skillType, selected->skillID, selected->skillLevel)));
    OnInfo();
    Screens().Redraw();
}

void SkillsScreen::OnConfirmButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    bool isAtHighestLevel = selected->skillLevel && selected->skillLevel >= selected->skillMaxLevel;
    if (isAtHighestLevel) return void(DynamicErrorScreen::Say("You have already reached the highest level."));
    auto condition = SkillNames::GetCondition(selected->skillID);  // some skills have none
    if (!condition.empty() && !SkillNames::IsConditionMet(selected->skillID))
        return void(DynamicErrorScreen::Say(condition));
    if (Skills().playerAvailableSP < selected->skillRequiredSP) return void(DynamicErrorScreen::Say("Not enough SP."));
    if (auto question = Screens().Show("SkillNoticePanel").As<SkillNoticeScreen>()) question->Ask(selected);
}

void SkillsScreen::OnResetButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    SkillsDiscardScreen::Ask("Forget every skill and get all your skill points back? This costs 10 diamonds.",
                             SkillsDiscardScreen::ResetAllSkills);
}

// --- Equipping skills

void SkillsScreen::OnEquipButtonClick() {
    auto& slots = Skills().EquippedSkillsSlotList;
    int target = nSelectSlotIndex;
    for (int i = 0; i < slots.Count(); i++) {
        if (slots[i].skillItemData == selected) return Refuse("The same skill can not equipped duplicated..");
        if (target < 0 && slots[i].skillSlotState == SlotState::EMPTY) target = i;
    }
    if (target < 0) return Refuse("Skill slots are full.");
    SoundManager::PlaySFX("SkillEquip");
    selected->skillStatus = Status::EQUIPPED;
    selected->skillEquipSlotIndex = target;
    slots[target] = {SlotState::FULL, target, selected};
    nSelectSlotIndex = -1;
    isStatusChanged = true;
    ShowPage(target < slots.Count() / 2 ? 1 : 2);
    OnBackButton();
    Screens().Redraw();
}

void SkillsScreen::EmptySlot(int index) {
    auto& slot = Skills().EquippedSkillsSlotList[index];
    if (slot.skillSlotState != SlotState::FULL) return;
    slot.skillItemData->skillStatus = Status::UNEQUIPPED;
    slot.skillItemData->skillEquipSlotIndex = -1;
    slot = SkillsSlotData::Empty(index);
    isStatusChanged = true;
}

void SkillsScreen::OnUnequipButtonClick() {
    SoundManager::PlaySFX("SkillEquip");
    if (selected->skillEquipSlotIndex >= 0) EmptySlot(selected->skillEquipSlotIndex);
    nSelectSlotIndex = -1;
    OnBackButton();
    Screens().Redraw();
}

// A tap on an equipped skill removes it; a tap on a free slot chooses it for the next skill.
void SkillsScreen::OnEquippedSkillTap(int index) {
    constexpr float sameTap = .5f;
    if (tapped == equippedSkillsSlot[index] && Time::RealSecondsSinceStart() - lastTapTime < sameTap) return;
    tapped = equippedSkillsSlot[index];
    lastTapTime = Time::RealSecondsSinceStart();
    SoundManager::PlaySFX("SkillEquip");
    bool full = Skills().EquippedSkillsSlotList[index].skillSlotState == SlotState::FULL;
    if (full) EmptySlot(index);
    nSelectSlotIndex = full ? -1 : index;
    Screens().Redraw();
}

void SkillsScreen::OnSettingReset() {
    SoundManager::PlaySFX("SkillEquip");
    SkillsDiscardScreen::Ask("tSkill_popupnotice", [screen = Ref<SkillsScreen>(this)] {
        if (!screen) return;
        for (int i = 0; i < Skills().EquippedSkillsSlotList.Count(); i++) screen->EmptySlot(i);
        screen->nSelectSlotIndex = -1;
        Screens().Redraw();
    });
}

// --- Leaving the screen

void SkillsScreen::OnPlusButtonClick(int shelf) {
    SoundManager::PlaySFX("ButtonTap");
    if (!DynamicErrorScreen::RequirePanel("ItemMallPanel")) return;
    constexpr const char* shelves[] = {"OnStaminaButtonClick", "OnGoldButtonClick", "OnDiamondButtonClick"};
    Screens().Show("ItemMallPanel");
    Screens().CallScreen("ItemMallPanel", shelves[std::clamp(shelf, 0, 2)]);
}
void SkillsScreen::OnSettingsButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    Screens().Show("SettingsPanel");
}

void SkillsScreen::OnBackButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    OnBack();
}

void SkillsScreen::OnBack() {
    if (auto hub = Hub()) hub->hudContainer->SetActive(hub->showHUDToggle->isOn);
    if (controller) controller->SetActive(true);
    ActiveScreen::OnBack();
    // if the results of a fight are open below, they go on sparkling
    for (const char* call : {"OnSparkle", "OpenNewAnimation"}) Screens().CallScreen("DropSystemPanel", call);
}

// Saves the equipped skills, however the screen is closed.
void SkillsScreen::OnDestroyed() {
    ActiveScreen::OnDestroyed();
    CoroutineHandler::Instance()->RunCoroutine(Keep());
}

Task SkillsScreen::Keep() {
    if (!isStatusChanged) co_return;
    isStatusChanged = false;
    if (Skills().AreSkillsLoaded()) co_await ServerFunction::Skill().UnEquip_Skill({});
}
