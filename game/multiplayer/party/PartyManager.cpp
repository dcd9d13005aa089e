#include "game/multiplayer/party/PartyManager.h"

#include "engine/data/Format.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/text/PlayerText.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/LobbyHUDScreen.h"
#include "game/flow/hub/Portal.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/CharacterData.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"

using namespace GameInformation;

FIELDS(PartyManager, Component)

// --- Creation, and the event server

static auto& Handlers() {
    static auto& handlers = *new std::vector<std::pair<const char*, PartyManager::Handler>>;
    return handlers;
}
bool PartyManager::AddHandler(const char* event, Handler handler) {
    Handlers().push_back({event, handler});
    return true;
}

PartyManager& PartyManager::Instance() {
    if (!instance) Node::Create("PartyManager")->Add<PartyManager>();
    return *instance;
}

void PartyManager::OnCreated() {
    instance = this;
    node->KeepAcrossScenes();
    EventClient& events = EventClient::Game();
    events.On(
        "YOUR_NAME", [this](const JSONNode& data) { OnNameRequested(data); }, this);
    for (auto& [event, handler] : Handlers())
        events.On(
            event,
            [=, this, run = handler](const JSONNode& data) {
                const bool isInvitation = event == std::string_view("PARTY_INVITE");
                if (!isInvitation) eventsReceived++;  // it may be what `SendRequest` waits for
                RunOrQueueOrder([=, this] { (this->*run)(data); });
            },
            this);
    if (events.IsOpen()) OnNameRequested({});  // the server asked before this object existed
}

// The server may send orders as soon as it knows the character's name. They wait until he is in the village.
void PartyManager::RunOrQueueOrder(std::function<void()> order) {
    if (CharacterData::isComplete && queuedOrders.empty())
        order();
    else
        queuedOrders.push_back(std::move(order));
}
Task PartyManager::RunQueuedOrders() {
    co_await FrameEnd();
    while (!queuedOrders.empty()) {
        auto order = std::move(queuedOrders.front());
        queuedOrders.pop_front();
        Guard("the party's orders", order);
    }
}

void PartyManager::OnNameRequested(const JSONNode&) {
    queuedOrders.clear();  // the server sends them again
    auto active = activeServerDictionary.find(currentServerId);
    JsonValue who;
    who["name"] = FinalUsername;
    who["uuid"] = userUniqueID;
    who["serverId"] = currentServerId;
    who["activeServerId"] = active == activeServerDictionary.end() ? currentServerId : active->second;
    Emit("MY_NAME", who);
    isLeaving = false;  // the server may have missed the request to leave
    // While the connection was lost, a fight that the leader started may have cost this player stamina or a ticket.
    if (IsInParty()) {
        StartTask(ServerFunction::StartSavePlayerStamina(ToInt(CurrentStaminaTimer)));
        MarkTicketsOutdated();
    }
    RepeatUnsentCall();
}

// Sends the leader's last call if the lost connection has swallowed it, unless its fight is over by now.
void PartyManager::RepeatUnsentCall() {
    const auto call = std::exchange(unsentCall, {});
    const bool isStillWanted = call && (!call->startsFight || IsInPartyFight());
    if (isStillWanted) Emit(call->event, call->data);
}

void PartyManager::MarkTicketsOutdated() {
    InventoryDataHandler::Instance().BagForKind(ItemSlot::Material).isFresh() = false;
}

bool PartyManager::Emit(const char* event, const JsonValue& data) {
    return EventClient::Game().Emit(event, data.Text());
}
bool PartyManager::ShowErrorIfUnsent(bool isSent) {
    if (!isSent) DynamicErrorScreen::Say("The connection to the server is unstable. please try again.");
    return isSent;
}
bool PartyManager::SendRequest(const char* event, const JsonValue& data) {
    const bool isSent = ShowErrorIfUnsent(Emit(event, data));
    if (isSent) Connecting::CoverUntil([this, before = eventsReceived] { return eventsReceived != before; });
    return isSent;
}
JsonValue PartyManager::With(const char* key, JsonValue value) {
    JsonValue data;
    data[key] = std::move(value);
    return data;
}
void PartyManager::Send(const Call& call) {
    unsentCall.reset();
    const bool isSent = Emit(call.event, call.data);
    if (!isSent) unsentCall = call;
}

// --- What other features know of the party

// The party's leader must also be the room's master.
void PartyManager::BecomeRoomMaster() {
    RoomClient& room = RoomClient::Game();
    if (room.GetRoom() && !room.IsMaster()) room.SetMaster(room.Local().actor);
}

void PartyManager::UpdatePartyRole() {
    const PartyState before = PartyLink::partyState;
    PartyState now = PartyState::NONE;
    if (myParty) now = myParty->master == FinalUsername ? PartyState::MASTER : PartyState::MEMBER;
    PartyLink::partyState = now;
    if (now == PartyState::MEMBER) PartyTimescale = 1;
    if (now == before) return;
    if (now == PartyState::MEMBER) forestPartySpeedMultiplier = SpeedType::X1;  // a former leader may have set another
    if (before == PartyState::MEMBER) isAutoRepeat = false;                     // the leader had chosen it
    if (now == PartyState::MASTER && IsStage(Scenes::Active())) BecomeRoomMaster();
}

void PartyManager::EnterParty(const JSONNode& data) {
    const bool isNew = !myParty || myParty->partyId != data["partyId"].AsInt();
    myParty.emplace(data);
    for (auto& member : myParty->members)
        if (auto task = tasksOfInvited.find(member.name); task != tasksOfInvited.end()) task->second.Stop();
    UpdatePartyRole();
    EmitChangeMaxStage(maxStageAvailable);
    NotifyChanged();
    if (isNew && !IsLeader())
        TopNotificationManager::ShowText(
            Format(Localization::Localize("You're in {0} ({1}). The leader picks where to go."),
                   EscapeTags(myParty->partyName), GetDungeonTypeString(myParty->partyDungeonType)));
}

void PartyManager::ForgetParty() {
    const bool wasInParty = myParty.has_value();
    myParty.reset();
    unsentCall.reset();
    PartyLink::room.clear();
    isJoinNoticeDelayed = isLeaving = false;
    UpdatePartyRole();
    followTask.Stop();
    NotifyChanged();
    // The world map's room belongs to the party.
    if (wasInParty && SceneName == "WorldMap" && RoomClient::Game().GetRoom()) RoomClient::Game().Leave();
}

const List<Member>& PartyManager::Members() const {
    static const List<Member> none;
    return myParty ? myParty->members : none;
}

void PartyManager::NotifyChanged() {
    CopyPartyToGameState();
    PartyBuffSetting();
    for (auto& changed : onPartyChanged) Guard("the party's panels", changed);
}

const RoomPlayer* PartyManager::FindPlayerInRoom(const std::string& name) {
    for (auto& player : RoomClient::Game().Players())
        if (player.name == name) return &player;
    return nullptr;
}

// Fills the variables in which other features read the party.
void PartyManager::CopyPartyToGameState() {
    PartyID = myParty ? std::to_string(myParty->partyId) : "";
    ePartyMaster = E_PARTYMASTER::E_NONE;
    if (myParty) ePartyMaster = IsLeader() ? E_PARTYMASTER::E_MASTER : E_PARTYMASTER::E_NORMAL;
    partyMasterName = myParty ? myParty->master : "";
    PartyLink::partyName = myParty ? myParty->partyName : "";
    PartyLink::partyDungeonType = myParty ? myParty->partyDungeonType : 0;
    constexpr int usualMaxMembers = 4;
    PartyLink::partyMaxMemberCount = myParty ? myParty->partyMaxMemberCount : usualMaxMembers;
    ListMembers();
    // If the character's data are not loaded, he has just left the game, and has no properties to show.
    if (CharacterData::isComplete) GameInfoProperties::SetProperties();
}

// Adds what the member's properties tell, if he is in this room.
static Member WithProps(Member member) {
    const RoomPlayer* player = PartyManager::FindPlayerInRoom(member.name);
    if (!player) return member;
    member.health = GetPropAs<double>(player->props, "MaxHP");
    member.mana = GetPropAs<float>(player->props, "MaxMP");
    member.view = GetPropAs<int>(player->props, "ViewID");
    member.actor = player->actor;
    return member;
}

// `partyMyNumberCheck` has all members' names, `partyMembers` only the others.
void PartyManager::ListMembers() {
    partyMembers.clear();
    partyMyNumberCheck.clear();
    MyPartyIndex = 0;
    for (int i = 0; i < Members().Count(); i++) {
        const Member& member = Members()[i];
        partyMyNumberCheck.Add(member.name);
        if (member.name == FinalUsername)
            MyPartyIndex = i;
        else
            partyMembers.Add(WithProps(member));
    }
}

// A party earns a bonus, and a larger one with newcomers in it.
void PartyManager::PartyBuffSetting() {
    BuffManager& buffs = BuffManager::Instance();
    auto replace = [&](int& current, int wanted) {
        constexpr bool updateCombatPower = false, sendStats = true;
        if (current && current != wanted) buffs.RemoveBuff(current, updateCombatPower, sendStats);
        if (wanted && !buffs.HasBuff(wanted)) buffs.AddBuff(wanted, updateCombatPower);
        current = wanted;
    };
    const bool hasBonus = myParty && myParty->partyDungeonType != PartyData::cooperative;
    const int members = hasBonus ? myParty->members.Count() : 0;
    int newcomers = hasBonus ? myParty->NewbieCount() : 0;
    if (!myParty && AmINewbie) newcomers = 1;
    replace(curExpBuff, PartyData::MemberBuffId(members));
    replace(curNewbieBuff, PartyData::NewbieBuffId(newcomers));
}

// --- The functions of PartyLink

static Task ShowReturnReason() {
    // Waits until the village's own panel is open, because opening it closes other panels.
    co_await FrameEnd();
    PartyManager& party = PartyManager::Instance();
    if (party.CheckPartyPlayerState()) DynamicErrorScreen::Say(party.GetMessage());
    party.OffPartyPlayerState();
    // If this stayed true, the next return would also be explained by a failed mission.
    cooperativeDungeonTimeout = false;
}

static const bool partyLinkRegistered = [] {
    auto& party = PartyManager::Instance;
    PartyLink::maxStage = [&] { return party().myParty ? party().myParty->maxStage : maxStageAvailable; };
    PartyLink::memberCount = [&] { return party().Members().Count(); };
    PartyLink::newbieCount = [&] { return party().myParty ? party().myParty->NewbieCount() : 0; };
    PartyLink::members = [&] {
        std::vector<std::string> names;
        for (auto& member : party().Members()) names.push_back(member.name);
        return names;
    };
    PartyLink::EmitChangeMaxStage = [&](int stage) { party().EmitChangeMaxStage(stage); };
    PartyLink::EmitCooperativeSelect = [&](int action, int value) { party().EmitCooperativeSelect(action, value); };
    PartyLink::EmitCooperativeStart = [&](auto& place) {
        party().EmitCooperativeSelect(PartyManager::EnterMission, 0, place);
    };
    PartyLink::EmitStartStage = [&](auto& room, auto& stamina) { party().EmitStartStage(room, stamina); };
    PartyLink::EmitStartDailyDungeon = [&](auto& room, auto& tickets, auto& free, bool again) {
        party().EmitStartDailyDungeon(room, tickets, free, again);
    };
    PartyLink::EmitStartStageFail = [&](auto& why) { party().EmitStartStageFail(why); };
    // An empty action instead of none: the player is on his way elsewhere, and needs no message.
    PartyLink::EmitLeaveParty = [&] { party().EmitLeavePartyQuietly([] {}); };
    PartyLink::LeavePartyIfAlone = [&] { return party().LeavePartyIfAlone(); };
    PartyLink::DestroyParty = [&] { return party().DestroyParty(); };
    PartyLink::EmitCooperativeMissionComplete = [&] { party().EmitCooperativeDungeonClear(); };
    PartyLink::EmitCooperativeChoiceReward = [&](int item) { party().EmitCooperativeChoiceReward(item); };
    PartyLink::EmitGoWorldMap = [&](int stage) { party().EmitGoWorldMap(stage); };
    PartyLink::EmitPartyWroldMapControl = [&](int action, int value) {
        party().EmitPartyWroldMapControl(action, value);
    };
    PartyLink::ShowCheckPartyLeave = PartyManager::ShowCheckPartyLeave;
    PartyLink::PartyGoToLobby = [&] { party().PartyGoToLobby(); };
    Portal::EmitGoWorldMap = [&] { party().EmitGoWorldMap(PartyManager::noStage); };
    LobbyHUDScreen::onShown.push_back([&](LobbyHUDScreen& hud) {
        party().PartyBuffSetting();
        party().StartTask(party().RunQueuedOrders());
        hud.StartTask(ShowReturnReason());
    });
    return ResetOnCharacterChange(PartyManager::ResetPartyState);
}();

// Forgets the party when the character leaves the game, even if the server has not answered. In a new game this makes
// the PartyManager, before the first character enters play: the server sends his party as soon as it knows his name.
void PartyManager::ResetPartyState() {
    PartyLink::partyState = PartyState::NONE;
    PartyLink::partyName.clear();
    PartyLink::partyDungeonType = 0;
    PartyLink::notReachable = PartyLink::notReachableStageClear = false;
    PartyManager& party = Instance();
    party.myParty.reset();
    party.inviteDatas.clear();
    party.LeaveAction = {};
    party.unsentCall.reset();
    party.membersToInvite.clear();
    PartyLink::room.clear();
    party.fullInventoryMembers.clear();
    party.OffPartyPlayerState();
    PartyLink::maxRepeat = party.isLeaving = false;
    party.curExpBuff = party.curNewbieBuff = 0;  // the buffs have gone with the character
    party.followTask.Stop();
    for (auto& [name, task] : party.tasksOfInvited) task.Stop();
}
