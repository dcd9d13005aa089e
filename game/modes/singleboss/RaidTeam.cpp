#include "game/modes/singleboss/RaidTeam.h"

#include <charconv>

#include "engine/data/Format.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Invitation.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Question = DynamicYesNoConfirmationScreen;

// --- Members as text, as games send them to each other

std::string RaidTeam::Write(const TeamMemberData& member) {
    return Format("{0},{1},{2},{3},{4}", member.name, member.r_id, member.p_id, member.gender, member.level);
}
std::optional<TeamMemberData> RaidTeam::ReadMember(const std::string& text) {
    constexpr std::size_t longest = 60;
    List<std::string> parts = Split(text, ',');
    if (parts.Count() != 5 || parts[0].empty() || parts[0].size() > longest) return {};
    int numbers[4];
    for (int i = 0; i < 4; i++) {
        const std::string& part = parts[i + 1];
        auto [end, fault] = std::from_chars(part.data(), part.data() + part.size(), numbers[i]);
        if (fault != std::errc() || end != part.data() + part.size()) return {};
    }
    const auto [account, view, gender, level] = numbers;
    return TeamMemberData{parts[0], account, view, gender ? 1 : 0, level};
}

static std::string WriteMembers() {
    std::string all;
    for (auto& member : teamMembers) all += (all.empty() ? "" : "/") + RaidTeam::Write(member);
    return all;
}
static List<TeamMemberData> ReadMembers(const std::string& text) {
    List<TeamMemberData> all;
    for (auto& part : Split(text, '/'))
        if (auto member = RaidTeam::ReadMember(part); member && all.Count() < RaidTeam::most) all.Add(*member);
    return all;
}

// Reads what a player's game tells: "title,boss,count,name-name/player+level+companion@companion".
RaidTeam::PublishedTeam::PublishedTeam(const RoomPlayer& of) {
    List<std::string> halves = Split(GetPropAs<std::string>(of.props, "BossTeamString"), '/');
    List<std::string> head = Split(halves[0], ',');
    if (head.Count() >= 4) {
        title = head[0];
        boss = head[1];
        count = std::atoi(head[2].c_str());
        for (auto& name : Split(head[3], '-'))
            if (!name.empty() && names.Count() < most) names.Add(name);
    }
    if (halves.Count() < 2) return;
    List<std::string> own = Split(halves[1], '+');
    player = own[0];
    if (own.Count() >= 3) {
        level = std::atoi(own[1].c_str());
        companions = Split(own[2], '@');
    }
}

// --- The team's players, and messages to them

static RoomClient& Client() { return RoomClient::Game(); }
bool RaidTeam::IsTeamLeader() { return BossteamState == TeamState::TeamMaster || BossteamState == TeamState::START; }
TeamState RaidTeam::TeamStateOf(const RoomPlayer& player) {
    return TeamState(GetPropAs<int>(player.props, "TeamState"));
}

const RoomPlayer* RaidTeam::FindInRoom(std::string_view name) {
    for (auto& player : Client().Players())
        if (!player.isLocal && player.name == name) return &player;
    return nullptr;
}
static bool LeadsTeam(const RoomPlayer* player) {
    auto state = player ? RaidTeam::TeamStateOf(*player) : TeamState::NO;
    return state == TeamState::TeamMaster || state == TeamState::START;
}
const RoomPlayer* RaidTeam::Leader() {
    for (auto& member : teamMembers)
        if (auto* player = FindInRoom(member.name); LeadsTeam(player)) return player;
    return nullptr;
}

static TeamMemberData Own() {
    return {FinalUsername, UserIDRandNumber, myPhotonView ? myPhotonView->id : 0, CharacterPlayer, PlayerLevel};
}
static void PublishTeam() {
    BossTeamString.clear();
    if (BossTeamData) SetBossString(BossTeamData->BossType);
    GameInfoProperties::SetProperties();
    UIScreenManager::Redraw();
}
static void SendToPlayer(const RoomPlayer& receivers, const char* what, Values arguments = {}) {
    if (myPhotonView) Client().Call(myPhotonView, what, receivers, std::move(arguments));
}
static void SendToTeam(const char* what, const Values& arguments) {
    for (auto& member : teamMembers)
        if (auto* player = RaidTeam::FindInRoom(member.name)) SendToPlayer(*player, what, arguments);
}
static void Open(const char* panel) {
    if (!UIScreenManager::Instance()->IsVisible(panel)) UIScreenManager::Instance()->Show(panel);
}

// Ends the player's search for a match: the others who are matched with him would wait in vain.
static void LeaveQueue() { UIScreenManager::Instance()->CallScreen("BossBattleReadyPanel", "OnCancelButtonClick"); }

// --- What this player does

static List<std::string> invited;     // players whom this player, as a leader, has invited: they may join at once
static std::string requestedLeader;   // the leader whom this player has asked to take him in
static List<std::string> unanswered;  // players who have invited this one, or want to join him, and wait for his answer
static const bool teamResetRegistered = ResetOnPlaceChange([] {
    RaidTeam::Leave();
    requestedLeader.clear();
    unanswered.clear();
});

void RaidTeam::Found(const std::string& title, int bossType, int level) {
    std::string plain = title;
    std::erase_if(plain, [](char c) { return c == ',' || c == '/'; });  // these separate the parts of the team's text
    LeaveQueue();
    BossteamState = TeamState::TeamMaster;
    BossTeamData = TeamMainData{myPhotonView ? myPhotonView->id : 0, plain, bossType, level};
    teamMembers = {Own()};
    invited.clear();
    for (auto& member : partyMembers)
        if (!partyID.empty() && teamMembers.Count() < most)
            teamMembers.Add({member.name, member.id, member.view, member.gender, member.level});
    PublishTeam();
    SendToTeam("BossRaidClickRPC", {WriteMembers()});
}

void RaidTeam::Invite(const RoomPlayer& player) {
    if (!IsTeamLeader() || !BossTeamData || teamMembers.Count() >= most) return;
    if (!invited.Contains(player.name)) invited.Add(player.name);
    auto& team = *BossTeamData;
    SendToPlayer(
        player, "BossInvitePlayer",
        {FinalUsername, WriteMembers(),
         Format("{0},{1},{2},{3}", team.MasterViewID, team.TitleName, team.BossType, team.LevelSetting), BossTeamString,
         std::string("{0} has invited you to a boss raid party."), std::string("Would you like to join?")});
}

void RaidTeam::Apply(const RoomPlayer& leader) {
    requestedLeader = leader.name;
    SendToPlayer(leader, "BossPartyParticipation", {FinalUsername});
    TopNotificationManager::ShowText(Localization::Localize("Request sent."));
}

void RaidTeam::Ban(const std::string& name) {
    if (!IsTeamLeader() || name == FinalUsername) return;
    SendToTeam("BossRaidExileMemeber", {name});
    invited.Remove(name);
    Forget(name);
}

void RaidTeam::Forget(const std::string& name) {
    std::erase_if(teamMembers, [&](auto& member) { return member.name == name; });
    lastLineBeforeJoining.erase(name);
    if (IsTeamLeader())
        PublishTeam();
    else
        UIScreenManager::Redraw();
}

void RaidTeam::Leave() {
    if (BossteamState == TeamState::NO) return;
    SendToTeam("BossReleaseMemeber", {UserIDRandNumber});
    if (IsTeamLeader())
        for (auto& member : teamMembers)
            if (auto* next = FindInRoom(member.name)) {
                SendToPlayer(*next, "BossTeamMaster");
                break;
            }
    Clear();
}

void RaidTeam::Start() {
    if (!IsTeamLeader()) return;
    BossteamState = TeamState::START;
    PublishTeam();
}

std::string RaidTeam::Room(const RoomPlayer* leader) {
    List<std::string> names;
    if (IsTeamLeader())
        for (auto& member : teamMembers) names.Add(member.name);
    else if (leader)
        names = PublishedTeam(*leader).names;
    std::string all;
    for (auto& name : names) all += (all.empty() ? "" : "+") + name;
    return all;
}

void RaidTeam::Clear() {
    BossteamState = TeamState::NO;
    teamMembers.clear();
    lastLineBeforeJoining.clear();
    invited.clear();
    requestedLeader.clear();
    BossTeamData.reset();
    PublishTeam();
}

// --- Messages from other players' games, each sent through that player's character

class RaidTeamCalls : public Component {
public:
    void BossInvitePlayer(std::string, std::string members, std::string, std::string, std::string, std::string);
    void BossinviteSuccess(std::string, int r_id, int p_id, int gender, int level);
    void BossRaidClickRPC(std::string members);
    void BossReleaseMemeber(int);
    void BossRaidExileMemeber(std::string name);
    void BossTeamMaster();
    void BossPartyParticipation(std::string);
    void BossRaidPanelResetRPC(std::string queue);
    void BossRaidBanishedRPC();

private:
    const RoomPlayer* Sender() const { return Client().FindPlayer(node->Get<NetworkView>()->owner); }
};
FIELDS(RaidTeamCalls, Component)
OWNER_CALLS(RaidTeamCalls, BossInvitePlayer, BossinviteSuccess, BossRaidClickRPC, BossReleaseMemeber,
            BossRaidExileMemeber, BossTeamMaster, BossPartyParticipation, BossRaidPanelResetRPC, BossRaidBanishedRPC)

static bool IsMember(const RoomPlayer* player) {
    return player && std::any_of(teamMembers.begin(), teamMembers.end(),
                                 [&](auto& member) { return member.name == player->name; });
}
static bool IsLeader(const RoomPlayer* player) { return player && player == RaidTeam::Leader(); }

// Says no to an invitation, or to somebody who would like to join. Games use the call for it that also removes members.
static void SendRefusal(const RoomPlayer& receiver, const std::string& whoDoesNotJoin) {
    SendToPlayer(receiver, "BossRaidExileMemeber", {whoDoesNotJoin});
}

// Asks the player what `name` would like, once no other question is open. `mayStill` says whether it is still worth
// asking then.
static TaskOf<bool> AskPlayer(std::string name, std::string question, std::function<bool()> mayStill) {
    co_await Until([] {
        return Scenes::Active() != "Lobby" || !UIScreenManager::Instance()->IsVisible("DynamicYesNoConfirmationPanel");
    });
    if (!mayStill()) co_return false;
    bool agrees = co_await Question::AskYesNo(question);
    if (!agrees) Invitation::Decline(name);
    co_return agrees;
}

static void Join(const std::string& leader, const std::string& members) {
    auto* player = RaidTeam::FindInRoom(leader);
    if (!player || BossteamState != TeamState::NO) return;
    LeaveQueue();
    BossteamState = TeamState::Normal;
    teamMembers = {Own()};
    for (auto& member : ReadMembers(members))
        if (member.name != FinalUsername && teamMembers.Count() < RaidTeam::most) teamMembers.Add(member);
    constexpr int unknownBoss = 0, anyLevel = 0;  // only the leader needs them
    BossTeamData = TeamMainData{GetPropAs<int>(player->props, "ViewID"), RaidTeam::PublishedTeam(*player).title,
                                unknownBoss, anyLevel};
    PublishTeam();
    Open("BossRaidMatchingPanel");
}

static void Accept(const std::string& leader, const std::string& members) {
    bool isOwnParty = std::ranges::count(partyMembers, leader, &Member::name);
    // If this player is in another party, that party would stay in the village, and its leader could call him out of
    // the fight.
    if (!isOwnParty && !PartyOrders::MayEnterSoloMode())
        return SendRefusal(*RaidTeam::FindInRoom(leader), FinalUsername);
    Join(leader, members);
    TeamMemberData own = Own();
    SendToTeam("BossinviteSuccess", {own.name, own.r_id, own.p_id, own.gender, own.level});
}

static Task ConsiderInvitation(std::string leader, std::string members) {
    unanswered.Add(leader);
    bool agrees =
        co_await AskPlayer(leader,
                           Format(Localization::Localize("{0} has invited you to a boss raid party."), leader) + "\n" +
                               Localization::Localize("Would you like to join?"),
                           [] { return Scenes::Active() == "Lobby" && BossteamState == TeamState::NO; });
    unanswered.Remove(leader);
    auto* player = RaidTeam::FindInRoom(leader);
    if (agrees && LeadsTeam(player))
        Accept(leader, members);
    else if (agrees)  // the leader has left the village or given up the team meanwhile
        DynamicErrorScreen::Say("The connection to the party master is unstable.");
    else if (player)
        SendRefusal(*player, FinalUsername);
}

static Task ConsiderApplicant(std::string name, std::string question) {
    auto hasRoom = [] { return RaidTeam::IsTeamLeader() && teamMembers.Count() < RaidTeam::most; };
    unanswered.Add(name);
    bool agrees = co_await AskPlayer(name, question, hasRoom) && hasRoom();
    unanswered.Remove(name);
    auto* player = RaidTeam::FindInRoom(name);
    if (!player || IsMember(player)) co_return;
    if (agrees)
        RaidTeam::Invite(*player);
    else
        SendRefusal(*player, name);
}

void RaidTeamCalls::BossInvitePlayer(std::string, std::string members, std::string, std::string, std::string,
                                     std::string) {
    auto* sender = Sender();
    if (!sender || BossteamState != TeamState::NO) return;
    const bool isAnswerToRequest = sender->name == requestedLeader;  // then this player need not be asked
    if (isAnswerToRequest) {
        requestedLeader.clear();
        return Accept(sender->name, members);
    }
    if (SceneName != "Lobby" || IsBlocked(sender->name) || unanswered.Contains(sender->name)) return;
    if (!Invitation::IsWelcome(sender->name)) return SendRefusal(*sender, FinalUsername);
    CoroutineHandler::Instance()->RunCoroutine(ConsiderInvitation(sender->name, members));
}

void RaidTeamCalls::BossinviteSuccess(std::string, int r_id, int p_id, int gender, int level) {
    auto* sender = Sender();
    if (!sender || BossteamState == TeamState::NO || IsMember(sender) || teamMembers.Count() >= RaidTeam::most) return;
    if (BossteamState == TeamState::START) return;  // too late: the others are on their way into their room
    if (RaidTeam::IsTeamLeader() && !invited.Contains(sender->name)) return;
    teamMembers.Add({sender->name, r_id, p_id, gender ? 1 : 0, level});
    if (RaidTeam::IsTeamLeader())
        PublishTeam();
    else
        UIScreenManager::Redraw();
}

void RaidTeamCalls::BossRaidClickRPC(std::string members) {  // the party's leader has made a team: all members join
    auto* sender = Sender();
    if (sender && PartyLink::partyState == PartyState::MEMBER && sender->name == partyMasterName)
        Join(sender->name, members);
}

void RaidTeamCalls::BossReleaseMemeber(int) {
    if (auto* sender = Sender(); IsMember(sender)) RaidTeam::Forget(sender->name);
}

// The leader removes a member. The same call tells the leader that a guest has declined, and an applicant that the
// leader has.
void RaidTeamCalls::BossRaidExileMemeber(std::string name) {
    auto* sender = Sender();
    if (!sender) return;
    const bool hasLeaderDeclined = sender->name == requestedLeader && BossteamState == TeamState::NO;
    const bool hasGuestDeclined = RaidTeam::IsTeamLeader() && !IsMember(sender) && invited.Contains(sender->name);
    if (hasLeaderDeclined) {
        requestedLeader.clear();
        return TopNotificationManager::ShowText(Localization::Localize("The team leader has declined."));
    }
    if (hasGuestDeclined) {
        invited.Remove(sender->name);
        return TopNotificationManager::Say("{0} has declined.", sender->name);
    }
    if (!IsLeader(sender)) return;
    if (name != FinalUsername) return RaidTeam::Forget(name);
    RaidTeam::Clear();
    UIScreenManager::Instance()->ForceHide("BossRaidMatchingPanel");
    DynamicErrorScreen::Say("You've been removed from the team.");
}

void RaidTeamCalls::BossTeamMaster() {
    auto* sender = Sender();
    if (!LeadsTeam(sender) || BossteamState != TeamState::Normal || !BossTeamData) return;
    BossteamState = TeamState::TeamMaster;
    BossTeamData->MasterViewID = Own().p_id;
    RaidTeam::Forget(sender->name);
}

void RaidTeamCalls::BossPartyParticipation(std::string) {
    auto* sender = Sender();
    if (!sender || IsBlocked(sender->name)) return;
    if (RaidTeam::IsTeamLeader() && invited.Contains(sender->name) && teamMembers.Count() < RaidTeam::most)
        return RaidTeam::Invite(*sender);  // the leader has invited this player before, so nobody needs to be asked
    if (unanswered.Contains(sender->name)) return;
    if (!RaidTeam::IsTeamLeader() || !Invitation::IsWelcome(sender->name)) return SendRefusal(*sender, sender->name);
    std::string question = Format(Localization::Localize("{0} would like to join your team."), sender->name) + "\n" +
                           Localization::Level(GetPropAs<int>(sender->props, "PlayerLevel"));
    CoroutineHandler::Instance()->RunCoroutine(ConsiderApplicant(sender->name, question));
}

// --- Messages from players of the same match, for its panel

void RaidTeamCalls::BossRaidPanelResetRPC(std::string) {
    if (auto* sender = Sender())
        UIScreenManager::Instance()->CallScreen("BossBattleReadyPanel", "Gone", {sender->name});
}
void RaidTeamCalls::BossRaidBanishedRPC() {
    if (auto* sender = Sender())
        UIScreenManager::Instance()->CallScreen("BossBattleReadyPanel", "BanishedBy", {sender->name});
}
