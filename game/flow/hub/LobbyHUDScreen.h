// The panel over the village: the player's name, level, health and purse, and the buttons to everything else.
#pragma once
#include <map>

#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/ui/ActiveScreen.h"
#include "game/ui/PanelEntrances.h"

class LobbyHUDScreen_Base;
class PotionSlot;

class LobbyHUDScreen : public ActiveScreen {
public:
    static constexpr int minReinforceLevel = 10;  // the level from which the character can be reinforced

    Ref<Text> playerNameLabel, playerLevelLabel, playerCurrentHPLabel, playerMaxHPLabel, playerCurrentMPLabel,
        playerMaxMPLabel, goldValueLabel, gemValueLabel, staminaValueLabel, expPercentage, ChannelText;
    Ref<Image> hpSlider, mpSlider, EXPBar;
    Ref<Toggle> showHUDToggle;
    Ref<Toggle> chatToggleButton;                     // on: the chat is folded away
    Ref<Node> hudContainer, playerCurrencyContainer;  // the menu that folds away; the purse
    Ref<Node> settingsButton, mailImage, collectionImage, reinforceLockImage;
    Ref<Node> BasicButtons, CooperativeButtons;  // the main buttons, in the village and in the temple's hall
    Ref<Node> buttonOpenBtn, buttonCloseBtn;     // show and hide BasicButtons
    Ref<PotionSlot> potionSlotOne, potionSlotTwo;

    // What the buttons do, which differs while the guide leads a newcomer. Call ChooseHUDVariant again when the guide
    // has ended.
    Ref<LobbyHUDScreen_Base> variant;
    void ChooseHUDVariant();

    // Shows the game state as it is now. Panels call these after they have changed something.
    void InitializePlayerInfoHUD();
    void InitializeHUDLabels();
    void InitializeHPSlider();
    void InitializeMPSlider();
    void InitializeEXPSlider();
    void InitializePotionSlots();
    static Ref<LobbyHUDScreen> Shown();  // this panel if it is open, in the village or the mine; otherwise null
    static void Refresh(void (LobbyHUDScreen::*update)());  // calls `update` on the open panel, if there is one

    // Gold that is paid, but still shown until the player has seen the result.
    static inline std::int64_t undisplayedGoldCosts = 0;

    void PlayerCurrencyContainerMoveSet(float x, float y);  // moves the purse; 0, 0 puts it back
    void PutPurseBack();

    // --- Folding buttons away, and adding some
    void FoldMenuForPanels();  // hides the menu until all panels are closed
    void OnShowHUDToggleClick();
    void OnHUDCloseButtonClick();
    bool FoldMenus();                      // folds the open menus; false: none was open
    void OnMoveMnetHUDCloseButtonClick();  // folds the emotes
    void OnButtonsOpen();
    void OnChatButtonClick();
    void ForceChatButtonClick();
    void HidenChoiceAnimationPrefab();
    void changeMailAndCollection(bool bIsLoadingScreen);  // true: both buttons stand still; false: they sway
    Ref<Button> CreateHUDContainerButton(Placement button, Placement text, const std::string& spriteName,
                                         std::function<void()> onClickEvent, const std::string& buttonText);
    void InitializeNaverCafeButton();

    // --- What the buttons do. Other screens call these functions, too.
    void Press(std::string panel) { PanelEntrances::Press(panel); }  // opens this panel; new buttons can use it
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

    void OnChargingButtonClick();  // offers to fight one stage after the other automatically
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

    // Older buttons, which ask the server first: GuildCheck opens the guild's panel, BossData the one about boss raids.
    Task GuildCheck();
    Task BossData();

    void For_PVP_Companion();  // opens the panel with the arena's team
    void ForArenaScreen();

    static void OnBossRaidTime(const std::string& time);  // sets when the raid ends

    static inline std::vector<std::function<void(LobbyHUDScreen&)>> onShown;  // run each time the panel is shown
    // The panel was shown under the result of a stage. From then on it does not update the player's values by itself.
    bool isFromDropScreen = false;

    void Show() override;
    void BaseShow() { ActiveScreen::Show(); }  // shows the panel without updating it
    void Redraw() override;
    void CloseRun() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

protected:
    virtual std::string PlaceName() const;  // the channel's name, which the mine shows in short

private:
    void ShowPlaceName();
    void PutPurseOver(int panelBelow);
    bool CloseViewedPlayerPanels();
    void OpenMall(int shelf);  // opens the shop at stamina (0), gold (1) or gems (2)
    Vec2 originPos;
    bool isFoldedForPanels = false;
    double eventsLateUntil = 0;  // after a gap in the line; in real seconds since the start
    bool wasLeaderHere = false;  // whether the party's leader was in the player's room at the end of that gap
};
