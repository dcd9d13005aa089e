// What lies over the village: who plays, with health, purse and level, and the buttons to everything else.
#pragma once
#include <map>

#include "game/ui/ActiveScreen.h"

class LobbyHUDScreen : public ActiveScreen {
public:
    Ref<Text> playerNameLabel, playerLevelLabel, playerCurrentHPLabel, playerMaxHPLabel, playerCurrentMPLabel,
        playerMaxMPLabel, goldValueLabel, gemValueLabel, staminaValueLabel, expPercentage, ChannelText;
    Ref<Image> hpSlider, mpSlider, EXPBar;
    Ref<Toggle> showHUDToggle;
    Ref<Node> hudContainer, playerCurrencyContainer;  // the folded feature buttons; the purse

    // Shows the game state as it is now. Panels call these after they have changed something.
    void InitializePlayerInfoHUD();
    void InitializeHUDLabels();
    void InitializeHPSlider();
    void InitializeMPSlider();
    void InitializeEXPSlider();
    static void Refresh(void (LobbyHUDScreen::*what)());  // of the open one, if any

    // The purse can be drawn over other panels, and moved; 0, 0 puts it back.
    void PlayerCurrencyContainerMoveSet(float x, float y);
    void PlayerCurrenyContainerHierarchyUp() { playerCurrencyContainer->SetLastSibling(); }

    void OnShowHUDToggleClick();

    // --- Buttons, also pressed for the player by other screens
    void OnGuildButtonClick();
    void OnRankingButtonClick();
    void OnCollectionButtonClick();
    void OnMailButtonClick();
    void OnTradingButtonClick();
    void OnTradeScreenButtonClick();
    void OnFriendButtonClick();
    void OnDailyRewardsButtonClick();
    void OnAchievementsButtonCick();
    void OnChannelSelectClick();
    void OnPartyButtonClick();
    void OnQuestButtonClick();

    void OnItemMallButtonClick();
    void OnComingSoonButtonClick();
    void OnDailyMallButtonCilck();
    void OnDiaChargeBenefitButtonClick();
    void OnRouletteEventButtonClick();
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

    void OnArenaButtonClick();
    void OnBossRaidButtonClick();
    void OnChaosGateButtonClick();
    void OnDungeonSelectButtonClick();
    void OnWorldMapButtonClick();
    void OnOccupationButtonClick();
    void OnDespairTowerButtonClick();
    void OnCooperativeDungeon();
    void OnProductionButtonClick();
    void OnBackToLobby();

    // What a button's feature loads before or does after its panel opens, by the panel's name.
    static bool OnOpen(const char* panel, std::function<void(LobbyHUDScreen&)> more);

    static inline int mallOrder = 0;  // the shelf that the shop opens with: 0 stamina, 1 gold, 2 gems
    static inline std::vector<std::function<void(LobbyHUDScreen&)>> onShown;  // badges, hints, potions, timers

    void Show() override;
    void CloseRun() override;

private:
    // Opens it and folds the feature buttons, unless the chat fills the screen. False if it stays closed.
    bool Open(const char* panel, const char* sound = "ButtonTap");
    void OpenMall(int order);  // the shop's shelf of stamina, gold or gems
    Vec2 originPos;
};
