// How a party forms: each request is an event, the server decides, and the open panels show its answer.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Party.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/multiplayer/party/PartyInfoScreen.h"
#include "game/multiplayer/party/PartyListScreen.h"
#include "game/multiplayer/party/PartyManager.h"
#include "game/multiplayer/party/PartyNotices.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Invitation.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static Ref<PartyListScreen> FindPartyListPanel() {
    return UIScreenManager::Instance()->Open<PartyListScreen>("PartyListPanel");
}
static Ref<PartyInfoScreen> FindPartyInfoPanel() {
    return UIScreenManager::Instance()->Open<PartyInfoScreen>("PartyInfoPanel");
}
// Closes the list of parties, also if other panels cover it.
static void ClosePartyList() { UIScreenManager::Instance()->ForceHide("PartyListPanel"); }
static void Say(const JSONNode& data) { DynamicErrorScreen::Say(LocalizeServerText(data["message"].AsText())); }

static List<int> Numbers(const JSONNode& list) {
    List<int> numbers;
    for (int i = 0; i < list.Count(); i++) numbers.Add(list[i].AsInt());
    return numbers;
}

static int LobbyDungeonType() { return toCooperativeLobby ? PartyData::cooperative : 0; }

std::string PartyManager::MemberCountTextFormat(int count, int maxCount) {
    return Localization::Localize("Personnel") + Format(" ( {0} / {1} )", count, maxCount);
}
std::string PartyManager::GetDungeonTypeString(int type) {
    const char* name = "Adventure";
    if (type == PartyData::daily) name = "Daily Dungeon";
    if (type == PartyData::cooperative) name = "Cooperative Dungeon";
    return Localization::Localize(name);
}

static const bool partyPanelRegistered = [] {
    PartyManager::onPartyChanged.push_back([] {
        if (auto panel = FindPartyInfoPanel(); panel && PartyManager::Instance().myParty) panel->RenewalPartyData();
    });
    return true;
}();

// --- Finding or creating a party

void PartyManager::EmitGetList() { SendRequest("PARTY_GET_LIST", With("dungeonType", LobbyDungeonType())); }

void PartyManager::OnGetList(const JSONNode& data) {
    auto panel = FindPartyListPanel();
    if (!panel) return;
    List<PartyData> parties;
    for (int i = 0; i < data["partyList"].Count(); i++) {
        JSONNode party = data["partyList"][i];
        const bool hasMembers = party["partyLevel"].Count();  // it has a level for each
        if (hasMembers) parties.Add(PartyData(party));
    }
    panel->SettingPartyList(parties, Numbers(data["partyJoinList"]));
}

void PartyManager::EmitCreate(const std::string& name, int type, int dungeonType, const std::string& pass,
                              int maxMember) {
    JsonValue data;
    data["partyName"] = name;
    data["type"] = type;
    data["dungeonType"] = dungeonType;
    data["pass"] = pass;
    data["maxMember"] = maxMember;
    data["maxStage"] = maxStageAvailable;
    SendRequest("PARTY_CREATE", data);
}
void PartyManager::OnCreate(const JSONNode& data) {
    PartyLink::maxRepeat = false;
    EnterParty(data["party"]);
    ClosePartyList();
    UIScreenManager::Instance()->Show("PartyInfoPanel");
}
void PartyManager::OnCreateFail(const JSONNode& data) {
    Say(data);
    if (myParty) ClosePartyList();
}

// --- Invitations: one is shown at a time, for five seconds

void PartyManager::EmitInvite(const std::string& name) {
    if (!ShowErrorIfUnsent(Emit("PARTY_INVITE", With("targetName", name)))) return;
    tasksOfInvited[name].Stop();
    tasksOfInvited[name] = StartTask(AwaitInvitedPlayer(name));
    lastInvited = name;
}

// The server answers only if the player can't be invited, or accepts. So the inviter is told a moment later that the
// invitation was sent. If the other player's game doesn't say so sooner, he is told later that the player hasn't
// accepted: an invitation is open for five seconds, and can arrive much later if a line is interrupted.
Task PartyManager::AwaitInvitedPlayer(std::string name) {
    constexpr double secondsUntilRefusal = .5, secondsToDecide = 22;
    co_await RealSeconds(secondsUntilRefusal);
    LobbyPlayerScreen::ShowInvitationSent(name);
    co_await RealSeconds(secondsToDecide);
    TopNotificationManager::Say("{0} hasn't accepted.", name);
}

void PartyManager::OnInvitationDeclined(const std::string& name) {
    auto& task = tasksOfInvited[name];
    if (!task.Running()) return;  // this player has not invited him, or knows already
    task.Stop();
    TopNotificationManager::Say("{0} hasn't accepted.", name);
}

void PartyManager::OnInvite(const JSONNode& data) {
    const bool refusesAll = PlayerSaveData::playerSaveData.PartyNoApply;
    const bool isInRaidTeam = BossteamState != TeamState::NO;  // when the raid starts, he would leave the party behind
    if (Scenes::Active() != "Lobby" || refusesAll || isInRaidTeam) return;
    InvitePartyData invitation{data["user_name"].AsText()};
    if (!Invitation::IsWelcome(invitation.characterName)) return;
    if (data.HasKey("partyName")) {
        invitation.partyName = LocalizeServerText(data["partyName"].AsText());
        invitation.partyId = data["partyId"].AsInt();
    }
    auto isSame = [&](const InvitePartyData& other) {
        const bool hasParty = invitation.partyId >= 0;
        return hasParty ? other.partyId == invitation.partyId : other.characterName == invitation.characterName;
    };
    if (std::ranges::any_of(inviteDatas, isSame)) return;
    inviteDatas.push_back(invitation);
    ShowInvitation();
}

void PartyManager::ShowInvitation() {
    auto screens = UIScreenManager::Instance();
    if (inviteDatas.empty()) return screens->ForceHide("PartyInvitePanel");
    auto panel = screens->Open<PartyInviteScreen>("PartyInvitePanel");
    if (!panel) panel = screens->Show("PartyInvitePanel").As<PartyInviteScreen>();
    if (panel) panel->SetInvitePartyData(inviteDatas.front());
}

// A request to join is shown only in the village, and not over a message or a trade: the notice's button would close
// those.
static bool MustDelayJoinNotice() {
    return Scenes::Active() != "Lobby" || Trading || UIScreenManager::Instance()->IsVisible("DynamicErrorPanel");
}

static void ShowJoinRequest() {  // does nothing if the open list of requests shows it already
    auto info = FindPartyInfoPanel();
    if (PartyManager::IsLeader() && !(info && info->ShowsWaitingList()))
        UIScreenManager::Instance()->Show("PartyJoinNoticePanel");
}

void PartyManager::OnFrame() {
    if (Scenes::Active() != "Lobby") inviteDatas.clear();
    ShowDelayedJoinRequest();
    if (!inviteDatas.empty()) CountDownInvitation();
}

void PartyManager::ShowDelayedJoinRequest() {
    if (!isJoinNoticeDelayed || MustDelayJoinNotice() || !UIScreenManager::Instance()->IsVisible("LobbyHUDPanel"))
        return;
    isJoinNoticeDelayed = false;
    ShowJoinRequest();
}

void PartyManager::CountDownInvitation() {
    auto panel = UIScreenManager::Instance()->GetActiveScreen("PartyInvitePanel");
    const bool isCovered = panel && !Invitation::CanAnswer(*panel->node->FindInTree("Accept"));
    if (isCovered || Connecting::IsAnyActive()) return;  // time counts only while the player can answer
    float& remaining = inviteDatas.front().remainingSeconds;
    remaining -= Time::unscaledDelta;
    if (panel) Invitation::ShowTimeLeft(*panel->node, remaining / InvitePartyData::seconds);
    if (remaining <= 0) OnPartyInviteCancel();
}

// The server isn't told that an invitation was declined or has run out. So this game tells the inviter's.
static void TellInviter(const std::string& name) {
    const RoomPlayer* inviter = PartyManager::FindPlayerInRoom(name);
    if (!inviter || !myPhotonView) return;
    std::string answer = Format(Localization::Localize("{0} hasn't accepted."), FinalUsername);
    RoomClient::Game().Call(myPhotonView, "PartyMessage", *inviter, {answer});
}

void PartyManager::OnPartyInviteCancel() {
    if (!inviteDatas.empty()) {
        TellInviter(inviteDatas.front().characterName);
        inviteDatas.pop_front();
    }
    ShowInvitation();
}

void PartyManager::EmitInviteOk() {
    if (inviteDatas.empty()) return;
    JsonValue data;
    data["partyId"] = inviteDatas.front().partyId;
    data["inviter"] = inviteDatas.front().characterName;
    data["dungeonType"] = LobbyDungeonType();
    auto screens = UIScreenManager::Instance();
    const bool isSent = SendRequest("PARTY_INVITE_OK", data);
    if (isSent) {
        inviteDatas.pop_front();
        return screens->ForceHide("PartyInvitePanel");  // the next invitation is shown only if this one is refused
    }
    constexpr int overInvitation = 13;
    if (auto error = screens->GetActiveScreen("DynamicErrorPanel")) screens->RaisePopup(*error, overInvitation);
}

// Tells the leader who has joined since `before`.
void PartyManager::WelcomeNewMembers(const List<Member>& before) {
    if (!IsLeader()) return;
    for (auto& member : Members()) {
        const bool isNew = member.name != FinalUsername && !std::ranges::count(before, member.name, &Member::name);
        if (!isNew) continue;
        if (FindPartyInfoPanel())            // it shows the new member by itself
            TopNotificationManager::Hide();  // the line may still say that he hasn't accepted
        else
            TopNotificationManager::Say("{0} has joined the party.", member.name);
    }
}

void PartyManager::OnInviteOk(const JSONNode& data) {
    if (data["party"].IsMissing() || data["party"].IsNull()) return;
    const List<Member> before = Members();
    EnterParty(data["party"]);
    WelcomeNewMembers(before);
    inviteDatas.clear();
    ShowInvitation();
    ClosePartyList();
    const bool isNewParty = before.empty();
    if (isNewParty && IsLeader()) CallToMap();
}
void PartyManager::OnInviteOkFail(const JSONNode& data) {
    ShowInvitation();
    Say(data);
}
void PartyManager::OnInviteFail(const JSONNode& data) {
    const std::string message = data["message"].AsText();  // may name the player, as in "{0} isn't online.@Ferny"
    const std::string name = message.substr(message.rfind('@') + 1);
    tasksOfInvited[tasksOfInvited.contains(name) ? name : lastInvited].Stop();
    Say(data);
    if (auto panel = FindPartyInfoPanel()) panel->ResetSubList();
}

// --- Requests to join

void PartyManager::EmitPartyJoin(int partyId, const std::string& pass) {
    if (IsInParty()) return;
    JsonValue data;
    data["partyId"] = partyId;
    data["pass"] = pass;
    SendRequest("PARTY_JOIN", data);
}

// The answer lists all parties that this player has now asked to join.
static void ShowOwnJoinRequests(const JSONNode& answer) {
    auto panel = FindPartyListPanel();
    if (!panel) return;
    panel->SettingPartyJoinButton(Numbers(answer["partyJoinList"]));
    panel->ClosePopupPanel();
}
void PartyManager::OnPartyJoinCancel(const JSONNode& data) {
    if (data.HasKey("rejectedBy")) TopNotificationManager::Say("{0} has declined.", data["rejectedBy"].AsText());
    ShowOwnJoinRequests(data);
}

// The answer to a player who asks to join, and the notice for the party's leader.
void PartyManager::OnPartyJoin(const JSONNode& data) {
    ShowOwnJoinRequests(data);
    if (!IsLeader()) return;
    if (FindPartyInfoPanel())  // it may be showing the list of requests
        Emit("PARTY_GET_JOIN_WAITING_LIST", With("partyId", myParty->partyId));
    isJoinNoticeDelayed = MustDelayJoinNotice();
    if (!isJoinNoticeDelayed) ShowJoinRequest();
}
void PartyManager::OnPartyJoinFail(const JSONNode& data) {
    auto panel = FindPartyListPanel();
    if (!panel) return;
    const bool isListOutdated = data["reset"].AsBool(), mustClose = data["backScreen"].AsBool();
    if (isListOutdated) EmitGetList();
    if (!mustClose) return panel->ShowPopupPanel("announcement", data["message"].AsText());
    ClosePartyList();
    Say(data);
}

void PartyManager::OnPartyJoinWatingList(const JSONNode& data) {
    if (!data["waitingList"].Count()) isJoinNoticeDelayed = false;
    if (auto panel = FindPartyInfoPanel()) panel->SetUserJoinWaitList(data);
}
void PartyManager::OnPartyJoinOk(const JSONNode& data) {
    EnterParty(data["party"]);
    if (IsLeader()) OnPartyJoinWatingList(data);  // the answer also has the list without the new member
    ClosePartyList();
}
void PartyManager::OnPartyJoinOkFail(const JSONNode& data) {
    if (data.HasKey("watingList")) OnPartyJoinWatingList(data);
    Say(data);
}

// --- Members come and go

static void ClosePartyInfo() { UIScreenManager::Instance()->ForceHide("PartyInfoPanel"); }

// Tells who has left the party and who leads it now: in one notice, as a second one would replace the first.
static void ShowMemberChanges(const PartyData& before, const PartyData& now) {
    std::string news;
    auto add = [&](const std::string& words) { news += (news.empty() ? "" : " ") + words; };
    for (auto& member : before.members)
        if (!std::ranges::count(now.members, member.name, &Member::name))
            add(member.name + " " + Localization::Localize("has left the party."));
    if (now.master != before.master)
        add(now.master == FinalUsername ? Localization::Localize("You've been appointed party leader.")
                                        : Format(Localization::Localize("{0} became the party leader."), now.master));
    if (!news.empty()) TopNotificationManager::ShowText(news);
}

static Task ShowExpelledMessage() {  // waits, as a loading scene would remove the message
    while (Scenes::IsDestroyingScene() || Scenes::Active() == "LoadingScreen") co_await NextFrame();
    DynamicErrorScreen::Say("You were expelled from the party.", [] {
        // The server tells only party members how a mission ends, so this player is sent home now.
        bool inTemple = Scenes::Active() == "CooperativeForest";
        if (inTemple) PartyManager::Instance().PartyGoToLobby();
    });
}

void PartyManager::OnKickMember(const JSONNode& data) {
    const bool isExpelled = data["target"].AsBool();
    if (isExpelled) {
        ForgetParty();
        ClosePartyInfo();
        StartTask(ShowExpelledMessage());
    } else if (myParty) {
        PartyData before = *myParty;
        myParty->ChangeMember(data["party"]);
        NotifyChanged();
        if (!IsLeader()) ShowMemberChanges(before, *myParty);
    }
}

void PartyManager::OnMandate(const JSONNode& data) {
    if (!myParty) return;
    PartyData before = *myParty;
    myParty->ChangeMember(data["party"]);
    myParty->ChangeLeader(data["newMaster"].AsText());
    myParty->maxStage = data["party"]["maxStage"].AsInt();
    UpdatePartyRole();
    if (IsLeader())
        DynamicErrorScreen::Say("You've been appointed party leader.");
    else
        ShowMemberChanges(before, *myParty);
    NotifyChanged();
}

bool PartyManager::EmitLeaveParty(std::function<void()> onConfirmed) {
    LeaveAction = std::move(onConfirmed);
    isLeaving = SendRequest("PARTY_LEAVE");
    return isLeaving;
}
bool PartyManager::EmitLeavePartyQuietly(std::function<void()> onConfirmed) {
    LeaveAction = std::move(onConfirmed);
    isLeaving = Emit("PARTY_LEAVE");
    return isLeaving;
}
// Leaves without waiting for the server's answer.
bool PartyManager::LeavePartyAtOnce() {
    const bool isSent = EmitLeavePartyQuietly();
    if (!isSent) return false;
    ForgetParty();
    ClosePartyInfo();
    return true;
}
// Leaves a party whose other members have all left, because being in a party keeps the player out of some fights. Only
// in the village: elsewhere the party's room would end with it.
bool PartyManager::LeavePartyIfAlone() {
    const bool isAlone = Members().Count() == 1;
    if (!isAlone || Scenes::Active() != "Lobby") return false;
    const bool hasLeft = LeavePartyAtOnce();
    if (hasLeft) TopNotificationManager::ShowText(Localization::Localize("You left the party."));
    return hasLeft;
}
void PartyManager::OnLeaveParty(const JSONNode& data) {
    const bool isOwnAnswer = data["isMine"].AsBool();
    if (isOwnAnswer)
        OnOwnLeaveConfirmed();
    else if (myParty)
        OnMemberLeft(data["party"]);
}
void PartyManager::OnOwnLeaveConfirmed() {
    const bool wasInParty = IsInParty();
    ForgetParty();
    ClosePartyInfo();
    auto onConfirmed = std::exchange(LeaveAction, {});
    if (onConfirmed)
        onConfirmed();
    else if (wasInParty)
        DynamicErrorScreen::Say("You left the party.");
}
void PartyManager::OnMemberLeft(const JSONNode& party) {
    PartyData before = *myParty;
    myParty->ChangeMember(party);
    myParty->ChangeLeader(party["master"].AsText());
    UpdatePartyRole();
    NotifyChanged();
    // A leader who goes to the temple's hall has himself told the others to leave, so he needs no notice of it.
    if (!isLeaving) ShowMemberChanges(before, *myParty);
}

// --- The party's state, also after a lost connection

void PartyManager::OnPartyData(const JSONNode& data) {
    if (data["party"].IsNull()) return OnPartyLost();
    auto before = std::exchange(myParty, PartyData(data["party"]));
    UpdatePartyRole();
    NotifyChanged();
    const bool isSameParty = before && before->partyId == myParty->partyId;
    if (isSameParty) ShowMemberChanges(*before, *myParty);  // what has changed while the connection was lost
    if (forestType != ForestType::TEMPLE) return;
    JSONNode mission = data["cooperativeMissionInfo"];
    const bool hasCards = mission.Count();
    ShowCardOwners(hasCards ? mission["rewardList"] : mission);  // or none
}

void PartyManager::OnPartyLost() {
    const bool wasInParty = IsInParty();
    ForgetParty();
    if (!wasInParty) return;
    ClosePartyInfo();
    StartTask(OutForestParty());
}

void PartyManager::OnChangeMaxStage(const JSONNode& data) {
    if (!myParty) return;
    myParty->maxStage = data["maxStage"].AsInt();
    if (auto map = WorldMapStage::Instance()) map->ShowMap(map->mapNumber);
}
void PartyManager::OnCallChangeMaxStage(const JSONNode&) { EmitChangeMaxStage(maxStageAvailable); }

void PartyManager::OnPartyAllMembers(const JSONNode& data) {
    List<std::string> names;
    for (int i = 0; i < data["allUsers"].Count(); i++) names.Add(data["allUsers"][i].AsText());
    if (auto panel = FindPartyInfoPanel()) panel->SetSubList(names);
}

const bool PartyManager::formingHandlersAdded = [] {
    AddHandler("PARTY_GET_LIST", &PartyManager::OnGetList);
    AddHandler("PARTY_INVITE", &PartyManager::OnInvite);
    AddHandler("PARTY_INVITE_FAIL", &PartyManager::OnInviteFail);
    AddHandler("PARTY_INVITE_OK", &PartyManager::OnInviteOk);
    AddHandler("PARTY_INVITE_OK_FAIL", &PartyManager::OnInviteOkFail);
    AddHandler("PARTY_KICK_MEMBER", &PartyManager::OnKickMember);
    AddHandler("PARTY_MANDATE", &PartyManager::OnMandate);
    AddHandler("PARTY_CREATE", &PartyManager::OnCreate);
    AddHandler("PARTY_CREATE_FAIL", &PartyManager::OnCreateFail);
    AddHandler("PARTY_LEAVE", &PartyManager::OnLeaveParty);
    AddHandler("PARTY_JOIN", &PartyManager::OnPartyJoin);
    AddHandler("PARTY_JOIN_FAIL", &PartyManager::OnPartyJoinFail);
    AddHandler("PARTY_JOIN_OK", &PartyManager::OnPartyJoinOk);
    AddHandler("PARTY_JOIN_OK_FAIL", &PartyManager::OnPartyJoinOkFail);
    AddHandler("PARTY_JOIN_CANCEL", &PartyManager::OnPartyJoinCancel);
    AddHandler("PARTY_JOIN_REJECT", &PartyManager::OnPartyJoinWatingList);
    AddHandler("PARTY_GET_JOIN_WAITING_LIST", &PartyManager::OnPartyJoinWatingList);
    AddHandler("PARTY_CHANGE_MAXSTAGE", &PartyManager::OnChangeMaxStage);
    AddHandler("PARTY_CALL_CHANGE_MAXSTAGE", &PartyManager::OnCallChangeMaxStage);
    AddHandler("PARTY_ALL_MEMBERS", &PartyManager::OnPartyAllMembers);
    AddHandler("PARTY_DATA", &PartyManager::OnPartyData);
    return true;
}();
