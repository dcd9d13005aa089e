#include "game/modes/raid/BossRaidRoomListScreen.h"

#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Display.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/flow/Ways.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(BossRaidRoomData, Component, skeleton, bossName, count, regenTimerText, outcome, button, face, roomScreen)
CALLS(BossRaidRoomData, JoinRoomButtonClick, JoinRoomPVPButtonClick)
FIELDS(BossRaidRoomListScreen, BenchScreen, buttons)
CALLS(BossRaidRoomListScreen, OnShopButtonClick, ShowInfoPanelButtonClick, OnTeamButtonClick, OnQueueButtonClick)

// --- One gate

constexpr const char *closed = "siggong_closed", *comingSoon = "siggong_coming soon";

static void Loop(SkeletonAnimation& gate, const std::string& motion) {
    gate.loop = true;
    gate.SetAnimationName(motion);
}

void BossRaidRoomData::ResetData() {
    maxMember = currentMember = 0;
    isClear = 0;  // the boss fights
    photonRoomName.clear();
    count->text = bossName->text = outcome->text = "";
    count->node->SetActive(false);  // until the server has answered
    face->node->SetActive(false);
    Loop(*skeleton, closed);
}

void BossRaidRoomData::SetData(int id, int maxMembers, int memberCount, const std::string& roomName, int isDie,
                               const std::string& bossKind, const std::string& regenTime) {
    boss = bossKind;
    roomId = id;
    maxMember = maxMembers;
    currentMember = memberCount;
    photonRoomName = roomName;
    isClear = isDie;
    ShowBoss();
    ShowMemberCount();
    outcome->text = OutcomeOrLevel();
    node->SetActive(true);
    if (regenTimerText && !regenTime.empty()) SetRegenTime(regenTime);
}

void BossRaidRoomData::ShowBoss() {
    constexpr Color grey{.5f, .54f, .58f, 1};
    const bool isBeaten = isClear > 0, isUnbeaten = isClear < 0;
    bossName->text = Localization::Localize(boss);
    face->sprite = Sprites::Find("monstericonbundle", boss);
    face->color = skeleton->color = isBeaten ? grey : White;
    face->node->SetActive(true);
    const std::string motionPrefix = boss == "Dark knight" ? "Dark_Knight" : boss;
    const bool isStateKnown = isClear >= -1 && isClear <= 1;
    if (isStateKnown) Loop(*skeleton, motionPrefix + (isUnbeaten ? "_Fail" : "_spinning"));
    skeleton->timeScale = isBeaten ? 0 : 1;  // a beaten boss stands still
}

void BossRaidRoomData::ShowMemberCount() {
    const bool isFull = currentMember == maxMember, isFighting = isClear == 0;
    count->text = isFull ? "<color=red>MAX</color>" : Format("{0}/{1}", currentMember, maxMember);
    count->node->SetActive(isFighting);
}

std::string BossRaidRoomData::OutcomeOrLevel() const {
    if (isClear > 0) return Localization::Localize("Beaten");
    if (isClear < 0) return Localization::Localize("Unbeaten");
    return level > 0 ? Localization::Level(level) : "";
}

// `regenTime`: when the boss comes back, or words to show in place of the time that is left.
void BossRaidRoomData::SetRegenTime(const std::string& regenTime) {
    hasRegenTime = DateTime::TryParse(regenTime, curRegenTime);
    if (!hasRegenTime) regenTimerText->text = Localization::Localize(regenTime);
}

void BossRaidRoomData::OnFrame() {
    if (!regenTimerText || !hasRegenTime) return;
    passTime += Time::delta;
    if (passTime <= 1) return;  // once a second is enough
    passTime = 0;
    TimeSpan left = curRegenTime - ServerNow();
    hasRegenTime = left.Hours() > 0 || left.Minutes() > 0 || left.Seconds() > 0;
    regenTimerText->text = hasRegenTime
                               ? Format("{0:00} : {1:00} : {2:00}", left.Hours(), left.Minutes(), left.Seconds())
                               : Localization::Localize("alive");
}

void BossRaidRoomData::JoinRoomButtonClick() { StartTask(Join(false)); }
void BossRaidRoomData::JoinRoomPVPButtonClick() { StartTask(Join(true)); }

Task BossRaidRoomData::Join(bool pvp) {
    SoundManager::PlayButtonTapSFX();
    const auto isFighting = [this] { return isClear == 0; };  // if the raid is over, the gate only shows the ranking
    if (isFighting() && PartyLink::memberCount() > 1)
        co_return void(DynamicErrorScreen::Say("You cannot enter while in the party state."));
    std::string motion = skeleton->AnimationName();
    const bool isGateShut = motion == closed || motion == comingSoon;
    if (isGateShut || photonRoomName.empty()) co_return;
    if (isFighting() && !co_await Ways::ConfirmMonsterLevel(level)) co_return;
    // The player may have joined a party while he was asked.
    if ((isFighting() || pvp) && !PartyOrders::MayEnterSoloMode()) co_return;
    roomScreen->isJoiningPvpRaid = pvp;
    JsonValue room;
    room["photonName"] = photonRoomName;
    if (!EventClient::Game().Emit("BOSSRAID_USERIN", room.Text()))
        co_return void(DynamicErrorScreen::Say("The connection to the server is unstable. please try again."));
    roomScreen->isEntering = true;
    Connecting::CoverUntil([screen = roomScreen] { return !screen || !screen->isEntering; });
    if (!pvp) roomScreen->ButtonOnOff(false);
}

// --- All gates

void BossRaidRoomListScreen::Show() {
    auto& events = EventClient::Game();
    events.On(
        "BOSSRAID_LIST", [this](const JSONNode& answer) { GetListData(answer); }, this);
    events.On(
        "BOSSRAID_USERIN", [this](const JSONNode& answer) { JoinBossRaid(answer); }, this);
    for (int i = 0; i + 1 < buttons.Count(); i++) buttons[i]->ResetData();  // the last gate has no boss of its own
    BenchScreen::Show();
    StartTask(PollRooms());
    Connecting::CoverUntil([self = Ref(this)] { return !self || self->hasRoomList; });
}

Task BossRaidRoomListScreen::PollRooms() {  // asks every 2 seconds: players come and go, bosses fall and return
    JsonValue request;
    request["serverId"] = currentServerId;
    while (true) {
        hasRoomList = false;
        co_await EventClient::Game().EmitRepeatedlyUntil("BOSSRAID_LIST", request.Text(),
                                                         [this] { return hasRoomList; });
        co_await Seconds(2);
    }
}

void BossRaidRoomListScreen::GetListData(const JSONNode& answer) {
    hasRoomList = true;
    if (answer["retCode"].AsInt() < 1) return Log("The raids' rooms are not told.");
    JSONNode names = answer["names"], list = answer["list"];
    for (int i = 0; i < names.Count(); i++) {
        std::string name = names[i].AsText();
        if (name.empty()) continue;
        Guard("BossRaidRoomListScreen : " + name, [&] {
            JSONNode room = list[name];
            int number = room["roomNum"].AsInt();
            auto& gate = buttons.at(std::size_t(number - 1));
            gate->level = room["level"].AsInt();
            gate->SetData(number - 1, room["maxMember"].AsInt(), room["memberCount"].AsInt(), name,
                          room["isDied"].AsInt(), room["name"].AsText(), room["startDate"].AsText());
        });
    }
}

void BossRaidRoomListScreen::ButtonOnOff(bool isActive) {
    for (int i = 0; i + 1 < buttons.Count(); i++) buttons[i]->button->interactable = isActive;
    if (!isActive && !coroutine.Running()) coroutine = StartTask(OnButton());  // unlocks them if no answer comes
}
Task BossRaidRoomListScreen::OnButton() {  // unlocks the gates if no answer comes
    co_await Seconds(2);
    for (int i = 0; i + 1 < buttons.Count(); i++) buttons[i]->button->interactable = true;
}

static void StartFight() {
    Character_Location = "BossRaid";
    bossRaidIsLose = bossIsDie = false;
    Ways::To("BossRaid", ForestType::BOSSRAID, joinBossRoom);
}

// `code`: how the raid has ended, as the server has said.
static void ShowRanking(int code) {
    constexpr const char* panel = "BossRaidRankingPanel";
    auto screens = UIScreenManager::Instance();
    const bool hasRanking = bossRaidRankType != 0;
    if (!hasRanking || screens->IsVisible(panel)) return;
    screens->Show(panel);
    screens->CallScreen(panel, "OpenLobby", {code});
}

void BossRaidRoomListScreen::JoinBossRaid(const JSONNode& answer) {
    constexpr int full = -2, cleared = -3, failed = -4;
    isEntering = false;
    coroutine.Stop();  // would unlock the gates later
    ButtonOnOff(true);
    joinBossRoom = answer["photonName"].AsText();
    bossRaidRankType = answer["rankingType"].AsInt();
    const int code = answer["retCode"].AsInt();
    const bool canFightWithoutBoss = joinBossRoom.find("pvp") != joinBossRoom.npos;  // players fight each other there
    if (code > 0 || canFightWithoutBoss) return EnterRaid();
    if (code == full) DynamicErrorScreen::Say("The room is full.");
    if (code == cleared || code == failed) ShowRanking(code);
}

void BossRaidRoomListScreen::EnterRaid() {
    constexpr int guildRanking = 2;
    GuildBossRaid = bossRaidRankType == guildRanking;
    monsterKinds.clear();  // the fight needs only the boss of this raid
    for (auto& room : buttons)
        if (room->photonRoomName == joinBossRoom) monsterKinds.Add({.name = room->boss});
    bossRaidPVPType = isJoiningPvpRaid ? pvpType::ExcludeGuild : pvpType::Impossible;
    StartFight();
}

// --- The panel's other buttons

static void Open(const char* panel) {
    SoundManager::PlayButtonTapSFX();
    if (DynamicErrorScreen::RequirePanel(panel)) UIScreenManager::Instance()->Show(panel);
}
void BossRaidRoomListScreen::OnShopButtonClick() { Open("BossRaidMallPanel"); }
void BossRaidRoomListScreen::ShowInfoPanelButtonClick() { Open("BossRaidRewardInfoPanel"); }
void BossRaidRoomListScreen::OnTeamButtonClick() { Open("BossRaidInfoPanel"); }
void BossRaidRoomListScreen::OnQueueButtonClick() { Open("BossBattleReadyPanel"); }
