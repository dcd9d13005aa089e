// Where the hub's buttons lead, and when they do not.
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "game/core/records/PartyState.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/hub/LobbyGenerator.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/LobbyHUDVariants.h"
#include "game/flow/hub/Portal.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static bool InParty() { return PartyLink::partyState != PartyState::NONE; }
static void Say(const char* message) { DynamicErrorScreen::Say(message); }
static bool NotInParty() {
    if (InParty()) Say("You can't proceed with the party status.");
    return !InParty();
}

// Leads on to another scene: once the room has let go, at once without one.
static void LeaveFor(const char* scene, const std::function<void()>& chosen) {
    if (!Templates::Names("scene").Contains(scene)) return Say("Coming Soon!");
    chosen();
    if (!RoomClient::Game().Leave()) LobbyGenerator::GoOn();
}

static auto& Openers() {
    static auto& openers = *new std::map<std::string, std::function<void(LobbyHUDScreen&)>>;
    return openers;
}
bool LobbyHUDScreen::OnOpen(const char* panel, std::function<void(LobbyHUDScreen&)> more) {
    return Openers().emplace(panel, std::move(more)).second;
}

bool LobbyHUDScreen::MakeRoom(const char* panel, const char* sound) {
    if (FullChattingView == 1) return false;
    SoundManager::PlaySFX(sound);
    if (!Templates::Find(panel)) return Say("Coming Soon!"), false;
    showHUDToggle->isOn = false;
    hudContainer->SetActive(false);
    LobbyGenerator::hideChat(true);
    return true;
}
bool LobbyHUDScreen::Open(const char* panel, const char* sound) {
    if (!MakeRoom(panel, sound)) return false;
    UIScreenManager::Instance()->Show(panel);
    if (auto more = Openers().find(panel); more != Openers().end()) more->second(*this);
    return true;
}

// --- Others

void LobbyHUDScreen::OnGuildButtonClick() { Open(GuildID ? "GuildMainPanel" : "GuildListPanel"); }
void LobbyHUDScreen::OnRankingButtonClick() { Open("LeaderboardPanel"); }
void LobbyHUDScreen::OnCollectionButtonClick() {
    if (MakeRoom("CollectionPanel", "Collection")) StartTask(ShowCollection());
}
void LobbyHUDScreen::OnMailButtonClick() { variant->OnMailButtonClick(); }
void LobbyHUDScreen::OnTradingButtonClick() {
    if (IsUpgradeEquipmentTutorialDone) Open("OtherPlayerTradePanel");
}
void LobbyHUDScreen::OnTradeScreenButtonClick() { Open("TradePanel"); }
void LobbyHUDScreen::OnFriendButtonClick() {
    if (GuideAllows()) Open("FriendListPanel");
}
void LobbyHUDScreen::OnDailyRewardsButtonClick() {
    if (GuideAllows()) Open("DailyRewardsPanel");
}
void LobbyHUDScreen::OnAchievementsButtonCick() {
    if (TutorialDone() && Open("CaptainPanel")) UIScreenManager::Instance()->Show("InventorySystemPanel");
}
void LobbyHUDScreen::OnPartyButtonClick() { Open(InParty() ? "PartyInfoPanel" : "PartyListPanel"); }
void LobbyHUDScreen::OnQuestButtonClick() { Open("QuestScreenPanel"); }

void LobbyHUDScreen::OnChannelSelectClick() {
    if (FullChattingView == 1) return;
    if (PartyID.empty()) return void(Open("ChannelSelectPanel"));
    SoundManager::PlaySFX("ButtonTap");
    auto question = DynamicYesNoConfirmationScreen::Ask("");
    question->IsPartyChannel = true;
    question->InitializeMessage("If you leave the lobby, you will leave the party.", "Are you sure you want to move?");
}

// --- Shops

void LobbyHUDScreen::OnItemMallButtonClick() { Open("ShopWelcomePanel"); }
void LobbyHUDScreen::OnComingSoonButtonClick() { Say("Coming Soon!"); }
void LobbyHUDScreen::OnDailyMallButtonCilck() {
    if (TutorialDone()) Open("DailyMallScreen");
}
void LobbyHUDScreen::OnDiaChargeBenefitButtonClick() { Open("EventMallPanel"); }
void LobbyHUDScreen::OnMerchantButtonClick() {
    if (TutorialDone()) Open("MerchantPanel");
}
void LobbyHUDScreen::OnItemLotteryClick() {
    if (TutorialDone()) Open("ItemLotteryScreen");
}
void LobbyHUDScreen::OnSpecialProductClick() {
    if (TutorialDone()) Open("SpecialProductScreen");
}
void LobbyHUDScreen::OpenMall(int order) {
    if (!IsLobbyFirstTutorialDone || !Open("ItemMallPanel")) return;
    mallOrder = order;
    PlayerCurrencyContainerMoveSet(0, 0);
}

// --- The character's own things

void LobbyHUDScreen::OnInventoryClick() {
    InventoryAlarmCheck = false;
    variant->OnInventoryClick();
}
void LobbyHUDScreen::OnSkillsButtonClick() {
    SkillAlarmCheck = false;
    variant->OnSkillsButtonClick();
}
void LobbyHUDScreen::OnCompanionOrganizeButtonClick() {
    CompanionAlarmCheck = false;
    variant->OnCompanionOrganizeButtonClick();
}
void LobbyHUDScreen::OnSettingsButtonClick() { variant->OnSettingsButtonClick(); }
void LobbyHUDScreen::OnCompanionButtonClick() {
    if (IsLobbyFirstTutorialDone && MakeRoom("CompanionInventoryPanel")) StartTask(ShowCompanionInventory());
}
void LobbyHUDScreen::OnReinforceButtonClick() {
    if (IsLobbyFirstTutorialDone && Open("BlacksmithPanel")) UIScreenManager::Instance()->Show("InventorySystemPanel");
}
void LobbyHUDScreen::OnCharacterReinforceClick() {
    if (!TutorialDone()) return;
    if (PlayerLevel < reinforceLevel) return Say("Available from level 10 or higher.");
    CharacterReinforceAlarmCheck = false;
    Open("CharacterReinforceScreen");
}
void LobbyHUDScreen::OnCompanionReinforceClick() {
    companionGrowupAlarmCheck = false;
    Open("SelectCompanionGrowthPanel");
}

// --- Out of the village

void LobbyHUDScreen::OnArenaButtonClick() {
    if (!Portal::HasWeapon()) return Say("You can't go to the arena with no weapon equipped!");
    auto leave = [] {
        LeaveFor("ArenaLobby", [] {
            ToLobby = false;
            SceneName = "ArenaLobby";
        });
    };
    if (InParty() && PartyLink::ShowCheckPartyLeave) return PartyLink::ShowCheckPartyLeave(leave);
    if (NotInParty()) leave();
}
void LobbyHUDScreen::OnBossRaidButtonClick() { Open("BossRaidRoomListPanel"); }
void LobbyHUDScreen::OnChaosGateButtonClick() {
    if (TutorialDone()) Open("ChaosGateStartPanel");
}
void LobbyHUDScreen::OnDungeonSelectButtonClick() {
    if (PartyLink::partyState == PartyState::MEMBER) return Say("You can't proceed with the party status.");
    Open("DungeonSelectPanel");
}
void LobbyHUDScreen::OnWorldMapButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (PartyLink::partyState == PartyState::MEMBER) return Say("Only party leaders can be selected.");
    if (InParty() && PartyLink::partyDungeonType == PartyLink::cooperative)
        return Say("impossible cooperative dungeon type party.");
    Portal::PartyCheckAndGoToWorld();
}
void LobbyHUDScreen::OnOccupationButtonClick() {
    if (NotInParty()) Open("OccupationPanel");
}
void LobbyHUDScreen::OnDespairTowerButtonClick() {
    if (NotInParty()) Open("DespairTowerPanel");
}
void LobbyHUDScreen::OnCooperativeDungeon() {
    bool leads = PartyLink::partyState == PartyState::MASTER;
    if (leads && PartyLink::partyDungeonType != PartyLink::cooperative) return Say("Invalid party type.");
    if (Open("CooperativeDungeonStartPanel") && InParty() && PartyLink::EmitCooperativeSelect)
        PartyLink::EmitCooperativeSelect(0, 1);
}
void LobbyHUDScreen::OnProductionButtonClick() { Open("PortalPanel"); }

void LobbyHUDScreen::OnBackToLobby() {
    SoundManager::PlaySFX("ButtonTap");
    if (InParty() && PartyLink::ShowCheckPartyLeave) return PartyLink::ShowCheckPartyLeave({});
    UIScreenManager::Instance()->AllBack();
    auto question = DynamicYesNoConfirmationScreen::Ask("Do you wish to move to lobby?");
    question->isChannelChange = true;
    DynamicYesNoConfirmationScreen::ChannelNumber = ChannelNumber;
}
