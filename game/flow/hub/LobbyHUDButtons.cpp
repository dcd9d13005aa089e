// Where the hub's buttons lead, and when they do not.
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
#include "game/ui/Doors.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static bool InParty() { return PartyLink::partyState != PartyState::NONE; }
static void Say(const char* message) { DynamicErrorScreen::Say(message); }

// --- Others

void LobbyHUDScreen::OnGuildButtonClick() { Doors::Press(GuildID ? "GuildMainPanel" : "GuildListPanel"); }
void LobbyHUDScreen::OnRankingButtonClick() { Doors::Press("LeaderboardPanel"); }
void LobbyHUDScreen::OnCollectionButtonClick() { Doors::Press("CollectionPanel"); }
void LobbyHUDScreen::OnMailButtonClick() { variant->OnMailButtonClick(); }
void LobbyHUDScreen::OnTradingButtonClick() {
    if (TutorialDone()) Doors::Press("OtherPlayerTradePanel");
}
void LobbyHUDScreen::OnTradeScreenButtonClick() { Doors::Press("TradePanel"); }
void LobbyHUDScreen::OnFriendButtonClick() {
    if (TutorialDone()) Doors::Press("FriendListPanel");
}
void LobbyHUDScreen::OnPartyButtonClick() { Doors::Press(InParty() ? "PartyInfoPanel" : "PartyListPanel"); }

void LobbyHUDScreen::OnChannelSelectClick() {
    if (FullChattingView == 1) return;
    if (PartyLink::memberCount() < 2) return void(Doors::Press("ChannelSelectPanel"));
    SoundManager::PlaySFX("ButtonTap");
    if (!DynamicErrorScreen::IsBuilt("ChannelSelectPanel")) return;
    PartyOrders::OfferDoor([] { Doors::Press("ChannelSelectPanel"); });
}

// --- Shops

void LobbyHUDScreen::OnItemMallButtonClick() { Doors::Press("ShopWelcomePanel"); }
void LobbyHUDScreen::OnComingSoonButtonClick() { Say("Coming Soon!"); }
void LobbyHUDScreen::OnMerchantButtonClick() { Doors::Press("MerchantPanel"); }
void LobbyHUDScreen::OnCostumeCapsuleButtonClick() {
    HidenChoiceAnimationPrefab();
    Doors::Press("ItemMallPanel", [this] {
        UIScreenManager::Instance()->Tell("ItemMallPanel", "SetConsumablesData");
        PlayerCurrencyContainerMoveSet(0, 0);
    });
}
Task LobbyHUDScreen::ShowChargeCheck(std::function<void(int, int, int, int)> action) {
    if (!co_await Benefits::Renew()) co_return;
    auto& told = rewardData;
    action(told.firstRewardCheck, told.point, told.usedGem, told.level);
}
void LobbyHUDScreen::OpenMall(int shelf) {
    HidenChoiceAnimationPrefab();
    Doors::Press("ItemMallPanel", [this, shelf] {
        constexpr const char* shelves[] = {"OnStaminaButtonClick", "OnGoldButtonClick", "OnDiamondButtonClick"};
        UIScreenManager::Instance()->Tell("ItemMallPanel", shelves[std::clamp(shelf, 0, 2)]);
        PlayerCurrencyContainerMoveSet(0, 0);
    });
}

// --- The character's own things

void LobbyHUDScreen::OnInventoryClick() { variant->OnInventoryClick(); }
void LobbyHUDScreen::OnSkillsButtonClick() { variant->OnSkillsButtonClick(); }
void LobbyHUDScreen::OnCompanionOrganizeButtonClick() { variant->OnCompanionOrganizeButtonClick(); }
void LobbyHUDScreen::OnSettingsButtonClick() { variant->OnSettingsButtonClick(); }
void LobbyHUDScreen::OnCompanionButtonClick() { Doors::Press("CompanionInventoryPanel"); }
void LobbyHUDScreen::OnReinforceButtonClick() { Doors::Press("BlacksmithPanel"); }
void LobbyHUDScreen::OnCharacterReinforceClick() {
    if (TutorialDone()) Doors::Press("CharacterReinforceScreen");
}
void LobbyHUDScreen::OnCompanionReinforceClick() { Doors::Press("SelectCompanionGrowthPanel"); }

// --- Out of the village

void LobbyHUDScreen::OnArenaButtonClick() {
    if (!DynamicErrorScreen::IsBuilt("ArenaLobbyPanel")) return;  // before a party is given up for it
    if (!Portal::HasWeapon()) return Say("You can't go to the arena with no weapon equipped!");
    if (InParty() && PartyLink::ShowCheckPartyLeave)
        return PartyLink::ShowCheckPartyLeave([] { Refresh(&LobbyHUDScreen::OnArenaButtonClick); });
    if (!PartyOrders::MayGoAlone()) return;
    Ways::To("ArenaLobby");
}
static Task ToBattleTower() {
    constexpr int itsBoss = 60;
    if (!co_await Ways::Dares(itsBoss)) co_return;  // in a party, too: it does not come along
    joinBossRoom = "bbTest";
    Ways::To("BattleTower", ForestType::BATTLETOWER, joinBossRoom);
}
void LobbyHUDScreen::OnBattleTowerButtonClick() { StartTask(ToBattleTower()); }
void LobbyHUDScreen::TestBossRaid() {
    Character_Location = "BossRaid";
    Ways::To("BossRaid", ForestType::BOSSRAID, joinBossRoom);
}
void LobbyHUDScreen::OnBossRaidTime(const std::string& time) { bossRaidEndTime = DateTime::Parse(time); }
void LobbyHUDScreen::OnChargingButtonClick() { WorldMapStage::AskForRun(); }
void LobbyHUDScreen::OnBossRaidButtonClick() { Doors::Press("BossRaidRoomListPanel"); }
void LobbyHUDScreen::OnChaosGateButtonClick() {
    if (TutorialDone()) Doors::Press("ChaosGateStartPanel");
}
void LobbyHUDScreen::OnDungeonSelectButtonClick() {
    bool isForTemple = PartyLink::partyDungeonType == PartyLink::cooperative;  // whose hall lies behind it
    if (PartyLink::partyState == PartyState::MEMBER && !isForTemple)
        return Say("You can't proceed with the party status.");
    Doors::Press("DungeonSelectPanel");
}
void LobbyHUDScreen::OnWorldMapButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    GoTo(Landmark::WorldMap);
}
void LobbyHUDScreen::OnOccupationButtonClick() {
    if (PartyOrders::MayLook()) Doors::Press("OccupationPanel");
}
void LobbyHUDScreen::OnDespairTowerButtonClick() {
    if (PartyOrders::MayLook()) Doors::Press("DespairTowerPanel");
}
void LobbyHUDScreen::OnCooperativeDungeon() {
    bool isForOthers = PartyLink::partyState == PartyState::MASTER &&  // fights
                       PartyLink::partyDungeonType != PartyLink::cooperative;
    if (isForOthers && !PartyLink::EndIfAlone()) return Say("Invalid party type.");
    Doors::Press("CooperativeDungeonStartPanel", [] {
        if (InParty() && PartyLink::EmitCooperativeSelect) PartyLink::EmitCooperativeSelect(0, 1);
    });
}
void LobbyHUDScreen::OnProductionButtonClick() { Doors::Press("PortalPanel"); }

void LobbyHUDScreen::OnBackToLobby() {
    SoundManager::PlaySFX("ButtonTap");
    auto go = [] { HubChannels::Move(ChannelNumber); };
    if (PartyLink::memberCount() > 1) return PartyOrders::OfferHome(go);
    UIScreenManager::Instance()->AllBack();
    DynamicYesNoConfirmationScreen::Ask("Do you wish to move to lobby?", go);
}
