#include "game/flow/hub/LobbyHUDScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/flow/guide/Guide.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyGrowthHints.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/items/areas/Save.h"
#include "game/items/slots/PotionSlot.h"
#include "game/net/ServerFunction.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/Hud.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using GameFormulas::DamageViewTypeNotColor;

FIELDS(LobbyHUDScreen, ActiveScreen, playerNameLabel, playerLevelLabel, playerCurrentHPLabel, playerMaxHPLabel,
       playerCurrentMPLabel, playerMaxMPLabel, goldValueLabel, gemValueLabel, staminaValueLabel, expPercentage,
       ChannelText, hpSlider, mpSlider, EXPBar, showHUDToggle, hudContainer, playerCurrencyContainer, settingsButton,
       mailImage, collectionImage, reinforceLockImage, BasicButtons, CooperativeButtons, buttonOpenBtn, buttonCloseBtn,
       chatToggleButton, potionSlotOne, potionSlotTwo)
CALLS(LobbyHUDScreen, OnShowHUDToggleClick, OnHUDCloseButtonClick, OnMoveMnetHUDCloseButtonClick, OnButtonsOpen,
      ForceChatButtonClick, OnGuildButtonClick, OnRankingButtonClick, OnCollectionButtonClick, OnMailButtonClick,
      OnTradingButtonClick, OnTradeScreenButtonClick, OnFriendButtonClick, OnChannelSelectClick, OnPartyButtonClick,
      OnItemMallButtonClick, OnComingSoonButtonClick, OnMerchantButtonClick, OnGoldPlusButtonClick,
      OnGemPlusButtonClick, OnStaminaPlusButtonClick, OnInventoryClick, OnSkillsButtonClick,
      OnCompanionOrganizeButtonClick, OnCompanionButtonClick, OnSettingsButtonClick, OnReinforceButtonClick,
      OnCharacterReinforceClick, OnCompanionReinforceClick, OnChatButtonClick, OnChargingButtonClick,
      OnArenaButtonClick, OnBattleTowerButtonClick, TestBossRaid, OnBossRaidButtonClick, OnChaosGateButtonClick,
      OnDungeonSelectButtonClick, OnWorldMapButtonClick, OnOccupationButtonClick, OnDespairTowerButtonClick,
      OnCooperativeDungeon, OnProductionButtonClick, OnBackToLobby, Press)

Ref<LobbyHUDScreen> LobbyHUDScreen::Shown() {
    if (!UIScreenManager::isInstance()) return {};
    auto village = UIScreenManager::Instance()->Open<LobbyHUDScreen>("LobbyHUDPanel");
    return village ? village : UIScreenManager::Instance()->Open<LobbyHUDScreen>("MinePanel");
}
static void RefreshHUDLabels() { LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHUDLabels); }
static const bool viewingResetRegistered = ResetOnCharacterChange([] { ViewedPlayer::End(); });
static const bool hudCallbacksRegistered = [] {
    GoldRenewal = RefreshHUDLabels;
    ServerFunction::onStaminaChanged.push_back(RefreshHUDLabels);
    GameStatsInfo::onStatsChanged.push_back([] {
        LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeHPSlider);
        LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializeMPSlider);
    });
    PanelEntrances::onPanelEntered = [] { LobbyHUDScreen::Refresh(&LobbyHUDScreen::FoldMenuForPanels); };
    Hud::showButtons = [](bool anyway) {
        if (auto hud = LobbyHUDScreen::Shown()) hud->hudContainer->SetActive(anyway || hud->showHUDToggle->isOn);
    };
    Hud::setUndisplayedGoldCosts = [](std::int64_t unseen) {
        LobbyHUDScreen::undisplayedGoldCosts = unseen;
        RefreshHUDLabels();
    };
    PotionSlot::onTapped = [] { LobbyHUDScreen::Refresh(&LobbyHUDScreen::InitializePlayerInfoHUD); };
    PotionSlot::onPotionUsed = [] {  // saved at once; otherwise the server's next answer would bring the potion back
        CoroutineHandler::Instance()->RunCoroutine(ServerFunction::Save().SavePotion());
    };
    return true;
}();

void LobbyHUDScreen::Refresh(void (LobbyHUDScreen::*update)()) {
    if (auto hud = Shown()) ((*hud).*update)();
}

void LobbyHUDScreen::Show() {
    ActiveScreen::Show();
    CurHp = MaxHp;
    if (UIScreenManager::Instance()->IsVisible("StageClearPanel")) isFromDropScreen = true;
    if (!isFromDropScreen) InitializePlayerInfoHUD();
    ShowPlaceName();
    ChannelText->node->SetActive(TutorialDone());
    playerCurrencyContainer->SetParent(UIScreenManager::Instance()->node);  // so that it can lie over other panels
    originPos = playerCurrencyContainer->AnchoredPosition();
    hudContainer->SetActive(false);
    showHUDToggle->isOn = false;
    if (SceneName != "Mine")
        for (auto& shown : onShown) shown(*this);
}

void LobbyHUDScreen::OnFirstFrame() {
    ChooseHUDVariant();
    reinforceLockImage->SetActive(PlayerLevel < minReinforceLevel);
    BasicButtons->SetActive(!toCooperativeLobby);
    CooperativeButtons->SetActive(toCooperativeLobby);
    if (!toCooperativeLobby) return;
    for (auto& hidden : List<Ref<Node>>{settingsButton, mailImage, showHUDToggle->node, buttonCloseBtn})
        hidden->SetActive(false);
}
void LobbyHUDScreen::Redraw() {  // called when the bags have changed
    InitializePotionSlots();
    node->Get<LobbyGrowthHints>()->Update();
}

std::string LobbyHUDScreen::PlaceName() const {
    if (toCooperativeLobby) return {};  // the temple's hall has its name at the top
    constexpr bool isShort = false;
    return ChannelStaticFunction::TranslationChannelName(HubChannels::RoomNameOf(ChannelNumber), isShort);
}
// While the line is interrupted, and the others stand still, "Connecting..." replaces the place's name. The event
// server's messages come some seconds later than the room's. So it stays if the party's leader has set off in the
// meantime, until his order to follow arrives, or if a friend's answer to a trade is still expected.
void LobbyHUDScreen::ShowPlaceName() {
    constexpr double longestDelay = 7;
    const double now = Time::RealSecondsSinceStart();
    const bool isLeaderHere = IsPartyLeaderHere(), isSilent = RoomClient::Game().IsSilent();
    if (isSilent) {
        eventsLateUntil = now + longestDelay;
        wasLeaderHere = isLeaderHere;
    }
    const bool isExpectingEvent = (wasLeaderHere && !isLeaderHere) || OnClickTrade;
    const bool isConnecting = isSilent || (isExpectingEvent && now < eventsLateUntil);
    ChannelText->text = isConnecting ? Localization::Localize("Connecting...") : PlaceName();
}

void LobbyHUDScreen::OnFrame() {
    variant->Run();
    ShowPlaceName();
    chatToggleButton->node->SetActive(TutorialDone());  // until then there is no chat
    if (UIScreenManager::Instance()->HasPanelInFront()) return;
    // The panels that have folded the menus are closed.
    const bool mustUnfold = isFoldedForPanels || ViewedPlayer::otherPlayerInfoClicked;
    isFoldedForPanels = false;
    if (mustUnfold) CloseRun();  // shows them again
}
void LobbyHUDScreen::FoldMenuForPanels() {
    hudContainer->SetActive(false);
    isFoldedForPanels = true;
}
void LobbyHUDScreen::OnDestroyed() {
    if (playerCurrencyContainer) playerCurrencyContainer->Destroy();
    ActiveScreen::OnDestroyed();
}

void LobbyHUDScreen::ChooseHUDVariant() {
    if (variant) variant->Destroy();
    if (TutorialDone())
        variant = node->Add<LobbyHUDScreen_Normal>();
    else
        variant = node->Add<LobbyHUDScreen_Tutorial>();
    variant->m_pLobbyHUDScreen = this;
    variant->Init();
}

void LobbyHUDScreen::CloseRun() {
    if (ViewedPlayer::who && !CloseViewedPlayerPanels()) return;
    InitializeHUDLabels();
    hudContainer->SetActive(showHUDToggle->isOn);
}

// The purse lies right over the highest panel with `showsPurse`, which leaves a strip free for it. The rest of the hub
// is hidden meanwhile; otherwise it would be seen in that strip.
void LobbyHUDScreen::OnLateFrame() {
    int panelBelow = node->SiblingIndex();
    for (auto& screen : UIScreenManager::Instance()->GetActiveScreenList())
        if (screen && screen->showsPurse) panelBelow = std::max(panelBelow, screen->node->SiblingIndex());
    const bool isCovered = panelBelow > node->SiblingIndex();
    const bool isHidden = Guide::WantsFreeView();
    if (auto group = node->Get<CanvasGroup>()) {
        group->alpha = isCovered || isHidden ? 0 : 1;
        group->blocksRaycasts = !isCovered;
    }
    playerCurrencyContainer->GetOrAdd<CanvasGroup>()->alpha = isHidden ? 0 : 1;
    PutPurseOver(panelBelow);
}

// `panelBelow`: the panel's place among its siblings, of which the later ones lie over the earlier ones.
void LobbyHUDScreen::PutPurseOver(int panelBelow) {
    const int purse = playerCurrencyContainer->SiblingIndex();
    if (purse == panelBelow + 1) return;
    const bool comesFromBelow = purse < panelBelow;  // then all that lies above it moves down by one
    playerCurrencyContainer->SetSiblingIndex(comesFromBelow ? panelBelow : panelBelow + 1);
}

// --- Updating what the panel shows

void LobbyHUDScreen::InitializePlayerInfoHUD() {
    InitializeHUDLabels();
    InitializeHPSlider();
    InitializeMPSlider();
    InitializeEXPSlider();
    InitializePotionSlots();
}

void LobbyHUDScreen::InitializePotionSlots() {
    potionSlotOne->SetPotion(EquipmentDataHandlerVer2::Instance().potionSlotOne);
    potionSlotTwo->SetPotion(EquipmentDataHandlerVer2::Instance().potionSlotTwo);
}

void LobbyHUDScreen::InitializeHUDLabels() {
    playerLevelLabel->text = std::to_string(PlayerLevel);
    playerNameLabel->text = FinalUsername;
    if (Hud::keepsPurse) return;
    goldValueLabel->text = Format("{0:n0}", PlayerGold() + undisplayedGoldCosts);
    gemValueLabel->text = Format("{0:n0}", PlayerGem());
    staminaValueLabel->text = Format("{0}/{1}", PlayerStamina, PlayerMaxStamina);
}

void LobbyHUDScreen::InitializeHPSlider() {
    CurHp = Round(CurHp >= 1 ? MaxHp : MaxHp * double(.2f));  // the village heals; a fallen character gets a fifth
    playerCurrentHPLabel->text = DamageViewTypeNotColor(CurHp);
    playerMaxHPLabel->text = DamageViewTypeNotColor(MaxHp);
    hpSlider->SetFillAmount(MaxHp > 0 ? float(CurHp / MaxHp) : 0);
}

void LobbyHUDScreen::InitializeMPSlider() {
    playerCurrentMPLabel->text = DamageViewTypeNotColor(double(CurMp));
    playerMaxMPLabel->text = DamageViewTypeNotColor(double(MaxMp));
    mpSlider->SetFillAmount(MaxMp > 0 ? CurMp / MaxMp : 0);
}

void LobbyHUDScreen::InitializeEXPSlider() {
    constexpr int lastLevel = 499;
    int level = std::min(PlayerLevel, lastLevel);
    double needed = level < RequiredExp.Count() ? RequiredExp[level] : 0;
    EXPBar->SetFillAmount(needed > 0 ? float(double(Expirience) / needed) : 0);
    float percent = float(Round(double(EXPBar->FillAmount()) * 1e6)) / 1e4f;  // with four decimals
    expPercentage->text = "EXP : " + ToText(percent) + " %";
}

void LobbyHUDScreen::PlayerCurrencyContainerMoveSet(float x, float y) {
    if (x == 0 && y == 0) return PutPurseBack();
    playerCurrencyContainer->SetAnchoredPosition({x, y});
}
void LobbyHUDScreen::PutPurseBack() { playerCurrencyContainer->SetAnchoredPosition(originPos); }
