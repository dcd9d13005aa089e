// What the hub's buttons open, and when they refuse.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/records/PartyState.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/events/benefits/Benefits.h"
#include "game/flow/Ways.h"
#include "game/flow/hub/Landmarks.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/Portal.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/social/channels/HubChannels.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static bool IsInParty() { return PartyLink::partyState != PartyState::NONE; }
static void Say(const char* message) { DynamicErrorScreen::Say(message); }

// --- Other players

void LobbyHUDScreen::OnGuildButtonClick() { PanelEntrances::Press(GuildID ? "GuildMainPanel" : "GuildListPanel"); }
void LobbyHUDScreen::OnRankingButtonClick() { PanelEntrances::Press("LeaderboardPanel"); }
void LobbyHUDScreen::OnCollectionButtonClick() { PanelEntrances::Press("CollectionPanel"); }
void LobbyHUDScreen::OnMailButtonClick() { variant->OnMailButtonClick(); }
void LobbyHUDScreen::OnTradingButtonClick() {
    if (TutorialDone()) PanelEntrances::Press("OtherPlayerTradePanel");
}
void LobbyHUDScreen::OnTradeScreenButtonClick() { PanelEntrances::Press("TradePanel"); }
void LobbyHUDScreen::OnFriendButtonClick() {
    if (TutorialDone()) PanelEntrances::Press("FriendListPanel");
}
void LobbyHUDScreen::OnPartyButtonClick() { PanelEntrances::Press(IsInParty() ? "PartyInfoPanel" : "PartyListPanel"); }

void LobbyHUDScreen::OnChannelSelectClick() {
    if (FullChattingView == 1) return;  // the chat covers the button
    if (PartyLink::memberCount() < 2) return void(PanelEntrances::Press("ChannelSelectPanel"));
    SoundManager::PlaySFX("ButtonTap");
    if (!DynamicErrorScreen::RequirePanel("ChannelSelectPanel")) return;
    PartyOrders::ConfirmSoloPanel([] { PanelEntrances::Press("ChannelSelectPanel"); });
}

// --- Shops

void LobbyHUDScreen::OnItemMallButtonClick() { PanelEntrances::Press("ShopWelcomePanel"); }
void LobbyHUDScreen::OnComingSoonButtonClick() { Say("Coming Soon!"); }
void LobbyHUDScreen::OnMerchantButtonClick() { PanelEntrances::Press("MerchantPanel"); }
void LobbyHUDScreen::OnCostumeCapsuleButtonClick() {
    HidenChoiceAnimationPrefab();
    PanelEntrances::Press("ItemMallPanel", [this] {
        UIScreenManager::Instance()->CallScreen("ItemMallPanel", "SetConsumablesData");
        PutPurseBack();
    });
}
Task LobbyHUDScreen::ShowChargeCheck(std::function<void(int, int, int, int)> action) {
    if (!co_await Benefits::ReloadProgress()) co_return;
    auto& told = rewardData;
    action(told.firstRewardCheck, told.point, told.usedGem, told.level);
}
void LobbyHUDScreen::OpenMall(int shelf) {
    HidenChoiceAnimationPrefab();
    PanelEntrances::Press("ItemMallPanel", [this, shelf] {
        constexpr const char* shelves[] = {"OnStaminaButtonClick", "OnGoldButtonClick", "OnDiamondButtonClick"};
        UIScreenManager::Instance()->CallScreen("ItemMallPanel", shelves[std::clamp(shelf, 0, 2)]);
        PutPurseBack();
    });
}

// --- The character's own things

void LobbyHUDScreen::OnInventoryClick() { variant->OnInventoryClick(); }
void LobbyHUDScreen::OnSkillsButtonClick() { variant->OnSkillsButtonClick(); }
void LobbyHUDScreen::OnCompanionOrganizeButtonClick() { variant->OnCompanionOrganizeButtonClick(); }
void LobbyHUDScreen::OnSettingsButtonClick() { variant->OnSettingsButtonClick(); }
void LobbyHUDScreen::OnCompanionButtonClick() { PanelEntrances::Press("CompanionInventoryPanel"); }
void LobbyHUDScreen::OnReinforceButtonClick() { PanelEntrances::Press("BlacksmithPanel"); }
void LobbyHUDScreen::OnCharacterReinforceClick() {
    if (TutorialDone()) PanelEntrances::Press("CharacterReinforceScreen");
}
void LobbyHUDScreen::OnCompanionReinforceClick() { PanelEntrances::Press("SelectCompanionGrowthPanel"); }

// --- Leaving the village

void LobbyHUDScreen::OnArenaButtonClick() {
    // Checked first, because the player must leave his party to enter the arena.
    if (!DynamicErrorScreen::RequirePanel("ArenaLobbyPanel")) return;
    if (!Portal::HasWeapon()) return Say("You can't go to the arena with no weapon equipped!");
    if (IsInParty() && PartyLink::ShowCheckPartyLeave)
        return PartyLink::ShowCheckPartyLeave([] { Refresh(&LobbyHUDScreen::OnArenaButtonClick); });
    if (!PartyOrders::MayEnterSoloMode()) return;
    Ways::To("ArenaLobby");
}
static Task ToBattleTower() {
    constexpr int itsBoss = 60;
    // A player in a party is asked, too, because the other members do not come along.
    if (!co_await Ways::ConfirmMonsterLevel(itsBoss)) co_return;
    joinBossRoom = "bbTest";  // all players fight in this one room
    Ways::To("BattleTower", ForestType::BATTLETOWER, joinBossRoom);
}
void LobbyHUDScreen::OnBattleTowerButtonClick() { StartTask(ToBattleTower()); }
void LobbyHUDScreen::TestBossRaid() {
    Character_Location = "BossRaid";
    Ways::To("BossRaid", ForestType::BOSSRAID, joinBossRoom);
}
void LobbyHUDScreen::OnBossRaidTime(const std::string& time) { bossRaidEndTime = DateTime::Parse(time); }
void LobbyHUDScreen::OnChargingButtonClick() { WorldMapStage::OfferAutoAdvance(); }
void LobbyHUDScreen::OnBossRaidButtonClick() { PanelEntrances::Press("BossRaidRoomListPanel"); }
void LobbyHUDScreen::OnChaosGateButtonClick() {
    if (TutorialDone()) PanelEntrances::Press("ChaosGateStartPanel");
}
void LobbyHUDScreen::OnDungeonSelectButtonClick() {
    // Members of a party for the temple may open the panel, as it also leads to the temple's hall.
    bool isForTemple = PartyLink::partyDungeonType == PartyLink::cooperative;
    if (PartyLink::partyState == PartyState::MEMBER && !isForTemple)
        return Say("You can't proceed with the party status.");
    PanelEntrances::Press("DungeonSelectPanel");
}
void LobbyHUDScreen::OnWorldMapButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    GoTo(Landmark::WorldMap);
}
void LobbyHUDScreen::OnOccupationButtonClick() {
    if (PartyOrders::MayOpenSoloPanel()) PanelEntrances::Press("OccupationPanel");
}
void LobbyHUDScreen::OnDespairTowerButtonClick() {
    if (PartyOrders::MayOpenSoloPanel()) PanelEntrances::Press("DespairTowerPanel");
}
void LobbyHUDScreen::OnCooperativeDungeon() {
    const bool isPartyForOtherFights =
        PartyLink::partyState == PartyState::MASTER && PartyLink::partyDungeonType != PartyLink::cooperative;
    if (isPartyForOtherFights) {
        const bool hasLeftParty = PartyLink::LeavePartyIfAlone();
        if (!hasLeftParty) return Say("Invalid party type.");
    }
    PanelEntrances::Press("CooperativeDungeonStartPanel", [] {
        constexpr int choice = 0, panelIsOpen = 1;  // the panel then opens for the other members, too
        if (IsInParty() && PartyLink::EmitCooperativeSelect) PartyLink::EmitCooperativeSelect(choice, panelIsOpen);
    });
}
void LobbyHUDScreen::OnProductionButtonClick() { PanelEntrances::Press("PortalPanel"); }

void LobbyHUDScreen::OnBackToLobby() {
    SoundManager::PlaySFX("ButtonTap");
    auto go = [] { HubChannels::Move(ChannelNumber); };
    if (PartyLink::memberCount() > 1) return PartyOrders::ConfirmReturnToVillage(go);
    UIScreenManager::Instance()->AllBack();
    DynamicYesNoConfirmationScreen::Ask("Do you wish to move to lobby?", go);
}
