// What lies over the village: who plays, with health, purse and level, and the buttons to everything else.
#pragma once
#include <map>

#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/PanelEntrances.h"

class LobbyHUDScreen_Base;
class PotionSlot;

class LobbyHUDScreen : public ActiveScreen {
public:
    static constexpr int minReinforceLevel = 10;  // from which the character can be reinforced

    Ref<Text> playerNameLabel, playerLevelLabel, playerCurrentHPLabel, playerMaxHPLabel, playerCurrentMPLabel,
        playerMaxMPLabel, goldValueLabel, gemValueLabel, staminaValueLabel, expPercentage, ChannelText;
    Ref<Image> hpSlider, mpSlider, EXPBar;
    Ref<Toggle> showHUDToggle;
    Ref<Toggle> chatToggleButton;                     // there once there is a chat
    Ref<Node> hudContainer, playerCurrencyContainer;  // the folded feature buttons; the purse
    Ref<Node> settingsButton, mailImage, collectionImage, reinforceLockImage;
    Ref<Node> BasicButtons, CooperativeButtons;  // the main ones, by kind of hub
    Ref<Node> buttonOpenBtn, buttonCloseBtn;     // fold the first of them away
    Ref<PotionSlot> potionSlotOne, potionSlotTwo;

    // How it behaves: led by the guide while there is one to follow. Call it again when the guide has ended.
    Ref<LobbyHUDScreen_Base> variant;
    void ChooseVariant();

    // Shows the game state as it is now. Panels call these after they have changed something.
    void InitializePlayerInfoHUD();
    void InitializeHUDLabels();
    void InitializeHPSlider();
    void InitializeMPSlider();
    void InitializeEXPSlider();
    void InitializePotionSlots();
    static Ref<LobbyHUDScreen> Shown();                     // the village's, or the mine's
    static void Refresh(void (LobbyHUDScreen::*update)());  // of the open one, if any

    static inline std::int64_t undisplayedGoldCosts = 0;  // paid, but still shown, until the player has seen what for

    void PlayerCurrencyContainerMoveSet(float x, float y);  // the purse; 0, 0 puts it back

    // --- Folding buttons away, and adding some
    void FoldMenuForPanels();  // until the last one is closed
    void OnShowHUDToggleClick();
    void OnHUDCloseButtonClick();
    bool FoldMenus();                      // false: none was open
    void OnMoveMnetHUDCloseButtonClick();  // the emotes
    void OnButtonsOpen();
    void OnChatButtonClick();
    void ForceChatButtonClick();
    void HidenChoiceAnimationPrefab();
    void changeMailAndCollection(bool bIsLoadingScreen);  // still, or moving
    Ref<Button> CreateHUDContainerButton(Placement button, Placement text, const std::string& spriteName,
                                         std::function<void()> onClickEvent, const std::string& buttonText);
    void InitializeNaverCafeButton();

    // --- Buttons, also pressed for the player by other screens
    void Press(std::string panel) { PanelEntrances::Press(panel); }  // all that a new panel needs
    void OnGuildButtonClick();
    void OnRankingButtonClick();
    void OnCollectionButtonClick();
    void OnMailButtonClick();
    void OnTradingButtonClick();
    void OnTradeScreenButtonClick();
    void OnFriendButtonClick();
    void OnChannelSelectClick();
    void OnPartyButtonClick();

    void OnItemMallButtonClick();
    void OnComingSoonButtonClick();
    void OnParty() { OnComingSoonButtonClick(); }
    void OnCostumeCapsuleButtonClick();
    Task ShowChargeCheck(std::function<void(int first, int point, int usedGems, int level)> action);
    void OnMerchantButtonClick();
    void OnGoldPlusButtonClick() { OpenMall(1); }
    void OnGemPlusButtonClick() { OpenMall(2); }
    void OnStaminaPlusButtonClick() { OpenMall(0); }

    void OnInventoryClick();
    void OnSkillsButtonClick();
    void OnCompanionOrganizeButtonClick();
    void OnCompanionButtonClick();
    void OnSettingsButtonClick();
    void OnReinforceButtonClick();
    void OnCharacterReinforceClick();
    void OnCompanionReinforceClick();

    void OnChargingButtonClick();  // stage after stage from the last one cleared
    void OnArenaButtonClick();
    void OnBattleTowerButtonClick();
    void TestBossRaid();
    void OnBossRaidButtonClick();
    void OnChaosGateButtonClick();
    void OnDungeonSelectButtonClick();
    void OnWorldMapButtonClick();
    void OnOccupationButtonClick();
    void OnDespairTowerButtonClick();
    void OnCooperativeDungeon();
    void OnProductionButtonClick();
    void OnBackToLobby();

    Task GuildCheck();  // older: the guild's entry, or its best raid, once the server has said that there is one
    Task BossData();

    void For_PVP_Companion();  // the arena's team
    void ForArenaScreen();

    static void OnBossRaidTime(const std::string& time);  // when the raid ends

    static inline std::vector<std::function<void(LobbyHUDScreen&)>> onShown;  // badges, hints, potions, timers
    bool isFromDropScreen = false;  // a stage's result lay over it when it was shown: its numbers stay

    void Show() override;
    void BaseShow() { ActiveScreen::Show(); }  // as in the mine
    void Redraw() override;
    void CloseRun() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    bool CloseViewedPlayer();
    void OpenMall(int shelf);  // the shop's shelf of stamina, gold or gems
    Vec2 originPos;
    bool isFoldedForPanels = false;
};
