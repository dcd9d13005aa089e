#include "engine/net/rooms/RoomClient.h"

#include <limits>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/Message.h"
#include "engine/template/Templates.h"

namespace engine {

using namespace roomwire;

template <class... A, class... B>
void RoomClient::NotifyReceivers(void (RoomEventReceiver::*event)(A...), B&&... arguments) {
    auto isGone = [](auto& receiver) { return receiver.owned && !receiver.owner; };  // its component was destroyed
    std::erase_if(receivers, isGone);
    const auto receiversAtStart = receivers;  // each of them may add or remove others
    for (auto& receiver : receiversAtStart) {
        bool stillThere = std::any_of(receivers.begin(), receivers.end(),
                                      [&](auto& one) { return one.events == receiver.events && !isGone(one); });
        if (stillThere) Guard("room service", [&] { (receiver.events->*event)(arguments...); });
    }
}

void RoomClient::LogOnce(const std::string& line) {
    const bool isNew = loggedLines.insert(line).second;
    if (isNew) Log("room service: " + line);
}
void RoomClient::LogErrorOnce(const std::string& line) {
    const bool isNew = loggedLines.insert(line).second;
    if (isNew) LogError("room service: " + line);
}

RoomClient::RoomClient() {
    local.isLocal = true;
    make = [](const std::string& name) -> Ref<Node> {
        Ref<Node> pattern = Templates::Find(name);
        if (!pattern) return {};
        const bool wasActive = pattern->IsActiveIgnoringParents();
        pattern->SetActive(false);  // so that the copy begins inactive
        Ref<Node> copy = pattern->Copy();
        pattern->SetActive(wasActive);
        return copy;
    };
}
RoomClient::~RoomClient() {
    for (auto& [id, view] : views)
        if (view.StillExists()) view->client = nullptr;
}

RoomClient& RoomClient::Game() {
    static auto& game = *[] {
        auto* made = new RoomClient;
        Loop::On(Loop::Phase::Receive, [made] { made->Poll(); });
        // At the frame's end, so that the other players get this frame's messages with their next frame.
        Loop::On(Loop::Phase::End, [made] {
            if (!Loop::HasQuit()) return made->Flush();
            if (made->transport) made->transport->FlushAndWait();
            made->Disconnect();
        });
        return made;
    }();
    return game;
}

void RoomClient::AddReceiver(RoomEventReceiver* receiver, Ref<Component> owner) {
    RemoveReceiver(receiver);
    receivers.push_back({receiver, owner, bool(owner)});
}
void RoomClient::RemoveReceiver(RoomEventReceiver* receiver) {
    std::erase_if(receivers, [&](auto& one) { return one.events == receiver; });
}

// --- Connection

void RoomClient::Connect(const std::string& gameVersion) {
    if (offline || state != State::Disconnected) return;
    version = gameVersion;
    transport = transportMaker(server, mtu);
    state = State::Connecting;
    lastHeardTime = nextStreamTime = nextHeartbeatTime = Time::RealSecondsSinceStart();
}

void RoomClient::Disconnect() {
    if (state == State::Disconnected) return;
    Flush();
    transport.reset();
    offline = false;
    state = State::Disconnecting;
    disconnectPending = true;  // the next poll tells the receivers
}

void RoomClient::ResetConnection() {
    transport.reset();
    state = State::Disconnected;
    disconnectPending = helloSent = welcomeReceived = hasRoomList = false;
    pollsUntilOnLobbyJoined = 0;
    ForgetRoom();
}

void RoomClient::SetOffline(bool on) {
    if (on == offline) return;
    ResetConnection();
    offline = on;
    if (on) state = State::Lobby;
}

void RoomClient::ForgetRoom() {
    for (int id : log.Objects())
        if (Ref<NetworkView> view = FindView(id)) PoolOrDestroyNode(*view);
    std::erase_if(views, [](auto& entry) { return entry.first > maxSceneObjectId; });  // the scene's own stay
    log.entries.clear();
    idsLostWithScene.clear();
    sentStreams.clear();
    receivedStreams.clear();
    unconfirmedChangesByProp.clear();
    players.clear();
    heldMessages.clear();
    local.actor = master = 0;
    room = {};
}

void RoomClient::OnConnectionClosed() {
    const bool wasConnected = disconnectPending || welcomeReceived;
    transport.reset();
    state = State::Disconnected;
    disconnectPending = helloSent = welcomeReceived = hasRoomList = false;
    pollsUntilOnLobbyJoined = 0;
    // Comes before ForgetRoom, which destroys the objects: a stage still saves its monsters and companions in
    // OnDisconnected.
    NotifyReceivers(wasConnected ? &RoomEventReceiver::OnDisconnected : &RoomEventReceiver::OnConnectFailed);
    if (wasConnected && onDisconnected) onDisconnected();
    if (!offline) ForgetRoom();  // otherwise a receiver has begun to play offline, perhaps in a new room
}

// Whether the event server has been reached anew, but the room service stays silent. So the phone has changed its
// network, and the service no longer knows where these messages come from.
static bool HasNetworkChanged(double silence) {
    constexpr double answer = 1;  // a sign of life takes so long at most
    double open = EventClient::Game().SecondsOpen();
    return open > answer && silence > open;
}

void RoomClient::SetLastPollTime(double now) {
    const bool wasClockSetBack = now < lastPollTime;
    if (wasClockSetBack) nextStreamTime = nextHeartbeatTime = lastHeardTime = lastSilentTime = now;
    lastPollTime = now;
}

void RoomClient::Poll() {
    if (disconnectPending) return OnConnectionClosed();
    if (!isHoldingMessages) {
        HandleHeldMessages();
        const bool isOnLobbyJoinedDue = std::exchange(pollsUntilOnLobbyJoined, 0) > 0;
        if (isOnLobbyJoinedDue) NotifyReceivers(&RoomEventReceiver::OnLobbyJoined);
    }
    if (!transport) return;
    SetLastPollTime(Time::RealSecondsSinceStart());
    if (!helloSent && transport->State() == RoomTransport::Link::Open) SendHello();
    ReceiveFromTransport();
    if (!transport) return;                         // a receiver of these messages has disconnected
    if (IsSilent()) lastSilentTime = lastPollTime;  // not earlier, as messages can wait during a long frame
    if (IsConnectionLost()) return OnConnectionClosed();
    SendHeartbeat();
    SendStreams();
    Flush();
}

void RoomClient::SendHello() {
    helloSent = true;
    Writer hello = Message(To::Hello);
    hello.Text(version);
    hello.Text(local.name);
    hello.Text(playerNameProof);
    Send(hello);
    lastHeardTime = lastPollTime;  // the wait for the answer begins now
}

void RoomClient::ReceiveFromTransport() {
    for (std::string bytes; transport && transport->Receive(bytes);) {
        lastHeardTime = lastPollTime;
        if (isHoldingMessages)
            HoldMessage(bytes);
        else
            Receive(bytes);
    }
}

bool RoomClient::IsConnectionLost() const {
    // The transport retries ever more rarely, and the service drops a client that stalls while it connects. So an
    // attempt without an answer ends after 2.5 s: a new one gets through sooner.
    constexpr double longestAttempt = 2.5;
    const double longestSilence = welcomeReceived ? connectionTimeoutSeconds : longestAttempt;
    return transport->State() == RoomTransport::Link::Closed || Silence() > longestSilence ||
           (welcomeReceived && HasNetworkChanged(Silence()));
}

double RoomClient::Silence() const { return Time::RealSecondsSinceStart() - lastHeardTime; }
bool RoomClient::IsOrWasJustSilent() const {
    constexpr double untilOthersAreBack = 3;
    return Silence() > longestOrdinarySilence || Time::RealSecondsSinceStart() - lastSilentTime < untilOthersAreBack;
}

void RoomClient::SendHeartbeat() {
    if (!welcomeReceived || lastPollTime < nextHeartbeatTime) return;
    nextHeartbeatTime = lastPollTime + heartbeatSeconds;
    lastHeartbeatTime = lastPollTime;
    Writer message = Message(To::Sign);
    heartbeatNumber++;
    message.Int(heartbeatNumber);
    Send(message);
}

void RoomClient::HoldMessages(bool on) {
    isHoldingMessages = on;
    if (!isHoldingMessages) HandleHeldMessages();
}

// A message with a base state has its kind in the first byte, then the object's id, the base's number, and the number
// of lists in it, which is 0 if only changes follow.
static bool IsOfSameObject(const std::string& one, const std::string& other) {
    constexpr std::size_t idStart = 1, idBytes = 4;
    return one.compare(idStart, idBytes, other, idStart, idBytes) == 0;
}
static bool HoldsWholeState(const std::string& bytes) {
    constexpr std::size_t listCountAt = 6;
    return From(bytes[0]) == From::StreamBase && bytes.size() > listCountAt && bytes[listCountAt] != 0;
}

// Whether a held message is no longer needed once `next` has come.
static bool IsReplacedBy(const std::string& held, const std::string& next) {
    const auto heldKind = From(held[0]), kind = From(next[0]);
    if (kind == From::RoomList) return heldKind == From::RoomList;
    const bool isState = kind == From::StreamBase || kind == From::Stream;
    if (!isState || !IsOfSameObject(held, next)) return false;
    // A base is needed until a whole state replaces it, because later messages hold only what differs from it.
    return heldKind == From::StreamBase ? HoldsWholeState(next) : heldKind == From::Stream;
}

// Queues a message while messages are held. Of the messages with an object's state, only the newest is kept. The
// connection's state and the list of rooms are updated at once.
void RoomClient::HoldMessage(const std::string& bytes) {
    if (bytes.empty()) return;
    auto kind = From(bytes[0]);
    if (kind == From::Sign) return Receive(bytes);
    if (kind == From::Welcome) {
        welcomeReceived = true;
        state = State::Lobby;
    }
    if (kind == From::RoomList) Guard("room service", [&] { ReadRoomList(Reader(std::string_view(bytes).substr(1))); });
    // Otherwise the next scene would first make these objects again, and the calls on them would run once more: a
    // party's next fight would end with the victory in the last one.
    if (kind == From::DestroyedAll) idsLostWithScene.clear();
    std::erase_if(heldMessages, [&](const std::string& held) { return IsReplacedBy(held, bytes); });
    heldMessages.push_back(bytes);
}

void RoomClient::HandleHeldMessages() {
    if (isHandlingHeldMessages) return;  // a receiver that is called below may call this function again
    isHandlingHeldMessages = true;
    RecreateLostObjects();
    while (!isHoldingMessages && !heldMessages.empty()) {
        std::string bytes = std::move(heldMessages.front());
        heldMessages.pop_front();
        Receive(bytes);
    }
    isHandlingHeldMessages = false;
}

void RoomClient::Send(const Writer& message, bool reliable) {
    if (message.bytes.size() > maxMessageBytes) return LogError("room service: a message is too long and was not sent");
    if (transport) transport->Send(message.bytes, reliable);
}

// --- Rooms

void RoomClient::JoinOffline(const std::string& name, const RoomOptions& options) {
    state = State::InRoom;
    room = {name, options.limit, options.open, options.visible, options.props};
    local.actor = master = 1;
    lastObjectId = 0;
    players = {local};
    NotifyReceivers(&RoomEventReceiver::OnJoinedRoom);
}

void RoomClient::SendJoin(JoinKind kind, const std::string& name, const RoomOptions& options) {
    Writer message = Message(To::Join);
    message.Byte(std::uint8_t(kind));
    message.Text(name);
    message.Byte(options.visible);
    message.Byte(options.open);
    message.Int(options.limit);
    message.Put(options.props);
    message.Int(int(options.lobbyProps.size()));
    for (auto& listed : options.lobbyProps) message.Text(listed);
    message.Put(local.props);
    Send(message);
    state = State::Joining;
}

bool RoomClient::RequestJoin(JoinKind kind, const std::string& name, RoomOptions options) {
    if (state != State::Lobby) return false;
    pollsUntilOnLobbyJoined = 0;
    if (offline)
        JoinOffline(name, options);
    else
        SendJoin(kind, name, options);
    return true;
}

// Drops another player's props that have another type than the local player's prop of that name, because code that
// reads them would fail.
static void RemoveMistypedProps(Props& received, const Props& own) {
    std::erase_if(received, [&](auto& prop) {
        const Value* ownValue = FindProp(own, prop.first);
        if (!ownValue || std::holds_alternative<std::monostate>(*ownValue)) return false;
        const bool areNumbers = HoldsNumber(*ownValue) && HoldsNumber(prop.second);  // then they can be converted
        return !areNumbers && ownValue->index() != prop.second.index();
    });
}

bool RoomClient::Leave() {
    if (state != State::InRoom) return false;
    state = State::Leaving;
    if (!offline) {
        Send(Message(To::Leave));
        return true;
    }
    ForgetRoom();
    state = State::Lobby;
    pollsUntilOnLobbyJoined = 1;
    NotifyReceivers(&RoomEventReceiver::OnLeftRoom);
    return true;
}

void RoomClient::SendRoomFlags() {
    if (state != State::InRoom) return;
    Writer message = Message(To::RoomFlags);
    message.Byte(room.open);
    message.Byte(room.visible);
    Send(message);
}
void RoomClient::SetRoomOpen(bool open) {
    room.open = open;
    SendRoomFlags();
}
void RoomClient::SetRoomVisible(bool visible) {
    room.visible = visible;
    SendRoomFlags();
}
void RoomClient::SetRoomProps(const Props& changes) {
    if (state != State::InRoom) return;
    MergeProps(room.props, changes);
    if (!offline)
        for (auto& [name, value] : changes) unconfirmedChangesByProp[name]++;
    Writer message = Message(To::RoomProps);
    message.Put(changes);
    Send(message);
}

// --- Players

std::vector<RoomPlayer> RoomClient::Others() const {
    auto others = players;
    std::erase_if(others, [](auto& player) { return player.isLocal; });
    return others;
}
const RoomPlayer* RoomClient::FindPlayer(int actor) const {
    for (auto& player : players)
        if (player.actor == actor) return &player;
    return nullptr;
}
void RoomClient::SetMaster(int actor) {
    if (state != State::InRoom || !FindPlayer(actor)) return;
    if (offline) return;
    Writer message = Message(To::SetMaster);
    message.Int(actor);
    Send(message);
}
void RoomClient::SetLocalName(const std::string& name, const std::string& proof) {
    if (name == local.name && proof == playerNameProof) return;
    local.name = name;
    playerNameProof = proof;
    for (auto& player : players)
        if (player.isLocal) player.name = name;
    if (!helloSent) return;  // the greeting will tell it
    Writer message = Message(To::PlayerName);
    message.Text(name);
    message.Text(playerNameProof);
    Send(message);
}
void RoomClient::SetLocalProps(const Props& changes) {
    MergeProps(local.props, changes);
    for (auto& player : players)
        if (player.isLocal)
            player.props = local.props;
        else
            RemoveMistypedProps(player.props, changes);
    if (state != State::InRoom) return;
    Writer message = Message(To::PlayerProps);
    message.Put(local.props);
    Send(message);
}

// --- Received messages

void RoomClient::Receive(const std::string& bytes) {
    Guard("room service", [&] {
        Reader in(bytes);
        auto kind = From(in.Byte());
        Handle(kind, in, bytes);
    });
}

void RoomClient::HandleWelcome() {
    if (!welcomeReceived) state = State::Lobby;  // if the message was held, the state may have changed since
    welcomeReceived = true;
    NotifyReceivers(&RoomEventReceiver::OnConnected);
    if (state == State::Lobby) NotifyReceivers(&RoomEventReceiver::OnLobbyJoined);
}

static RoomClient::Room ReadRoom(Reader& in) {
    RoomClient::Room room{in.Text(), in.Int()};
    room.props = in.PropList();
    room.open = in.Byte();
    room.visible = in.Byte();
    return room;
}
static std::vector<RoomPlayer> ReadPlayers(Reader& in, int localActor, const Props& localProps) {
    std::vector<RoomPlayer> players;
    for (int left = in.Int(); left > 0; left--) {
        RoomPlayer player{in.Int(), in.Text(), in.PropList()};
        player.isLocal = player.actor == localActor;
        RemoveMistypedProps(player.props, localProps);
        players.push_back(std::move(player));
    }
    return players;
}

void RoomClient::HandleRoomJoined(Reader& in) {
    const int localActor = in.Int();
    Room joined = ReadRoom(in);
    const int masterActor = in.Int();
    auto playersThere = ReadPlayers(in, localActor, local.props);
    // Nothing is changed before all has been read, because reading a damaged message throws.
    room = std::move(joined);
    players = std::move(playersThere);
    local.actor = localActor;
    master = masterActor;
    lastObjectId = 0;
    state = State::InRoom;
    NotifyReceivers(&RoomEventReceiver::OnJoinedRoom);
}

void RoomClient::HandleJoinFailed(Reader& in) {
    const auto requested = JoinKind(in.Byte());
    const int code = in.Int();
    const std::string message = in.Text();
    state = State::Lobby;
    if (requested == JoinKind::Create)
        NotifyReceivers(&RoomEventReceiver::OnCreateFailed, code, message);
    else if (requested == JoinKind::Random)
        NotifyReceivers(&RoomEventReceiver::OnRandomJoinFailed, code, message);
    else
        NotifyReceivers(&RoomEventReceiver::OnJoinFailed, code, message);
}

void RoomClient::HandleRoomLeft() {
    ForgetRoom();
    state = State::Lobby;
    // OnLobbyJoined follows with a later poll, so that a receiver of OnLeftRoom can change the scene first.
    pollsUntilOnLobbyJoined = 1;
    NotifyReceivers(&RoomEventReceiver::OnLeftRoom);
}

void RoomClient::ReadRoomList(Reader in) {
    std::vector<RoomEntry> list;
    for (int count = in.Int(); count > 0; count--) {
        RoomEntry entry{in.Text()};
        entry.players = in.Int();
        entry.limit = in.Int();
        entry.props = in.PropList();
        list.push_back(std::move(entry));
    }
    roomList = std::move(list);
    hasRoomList = true;
}

// While this player's own change of a prop is on its way to the service and back, other players' changes of that prop
// are ignored: the service has handled them before his.
void RoomClient::HandleRoomProps(Reader& in) {
    const bool isOwnChange = in.Int() == local.actor;
    Props changes = in.PropList();
    if (!isOwnChange) {
        std::erase_if(changes, [&](auto& change) { return unconfirmedChangesByProp.contains(change.first); });
        return MergeProps(room.props, changes);
    }
    for (auto& [name, value] : changes) {  // `SetRoomProps` has merged them already
        auto unconfirmed = unconfirmedChangesByProp.find(name);
        if (unconfirmed == unconfirmedChangesByProp.end()) continue;
        unconfirmed->second--;
        if (unconfirmed->second == 0) unconfirmedChangesByProp.erase(unconfirmed);
    }
}

void RoomClient::NotifyMasterChanged() {
    for (auto& [id, stream] : sentStreams) stream.ResendBase();  // a new master now sends the room's objects
    if (auto* player = Master()) NotifyReceivers(&RoomEventReceiver::OnMasterChanged, RoomPlayer(*player));
}

void RoomClient::HandlePlayerJoined(Reader& in) {
    RoomPlayer player{in.Int(), in.Text(), in.PropList()};
    RemoveMistypedProps(player.props, local.props);
    players.push_back(player);
    for (auto& [id, stream] : sentStreams) stream.ResendBase();
    NotifyReceivers(&RoomEventReceiver::OnPlayerJoined, player);
}

void RoomClient::HandlePlayerLeft(Reader& in) {
    const int actor = in.Int();
    auto found = std::find_if(players.begin(), players.end(), [&](auto& player) { return player.actor == actor; });
    if (found == players.end()) return;
    RoomPlayer player = *found;
    player.isInactive = true;
    players.erase(found);
    for (int id : log.Objects(actor)) DestroyLocally(id);
    const int masterBefore = master;
    master = in.Int();
    const bool hasNewMaster = master != masterBefore;
    NotifyReceivers(&RoomEventReceiver::OnPlayerLeft, player);
    if (hasNewMaster) NotifyMasterChanged();
}

void RoomClient::HandlePlayerProps(Reader& in) {
    const int actor = in.Int();
    Props props = in.PropList();
    if (actor != local.actor) RemoveMistypedProps(props, local.props);
    for (auto& player : players)
        if (player.actor == actor) player.props = props;
}

void RoomClient::HandlePlayerName(Reader& in) {
    const int actor = in.Int();
    const std::string name = in.Text();
    for (auto& player : players)
        if (player.actor == actor) player.name = name;
}

void RoomClient::HandleCall(Reader& in, const std::string& bytes) {
    const bool isBuffered = in.Byte() & Buffered;
    const int actor = in.Int(), view = in.Int();
    if (isBuffered) log.entries.push_back({.actor = actor, .view = view, .call = in.Text(), .bytes = bytes});
    RunReceivedCall(bytes);
}

void RoomClient::HandleInstantiated(Reader& in, const std::string& bytes) {
    const int actor = in.Int();
    const bool belongsToRoom = in.Byte();
    const int id = in.Int(), idCount = in.Int();
    const bool areIdsValid = id > maxSceneObjectId && idCount >= 1 && idCount <= idsPerActor &&
                             id <= std::numeric_limits<int>::max() - idCount;
    if (!areIdsValid) Fail("another player's object has a wrong id");
    log.RemoveObject(id);
    if (Ref<NetworkView> old = FindView(id)) PoolOrDestroyNode(*old);
    log.entries.push_back({.actor = actor,
                           .view = id,
                           .idCount = idCount,
                           .isObject = true,
                           .belongsToRoom = belongsToRoom,
                           .bytes = bytes});
    MakeRemoteObject(bytes);
}

void RoomClient::Handle(From kind, Reader& in, const std::string& bytes) {
    switch (kind) {
        case From::Welcome:
            return HandleWelcome();
        case From::RoomList:
            ReadRoomList(in);
            return NotifyReceivers(&RoomEventReceiver::OnRoomListChanged);
        case From::Joined:
            return HandleRoomJoined(in);
        case From::JoinFailed:
            return HandleJoinFailed(in);
        case From::Left:
            return HandleRoomLeft();
        case From::PlayerJoined:
            return HandlePlayerJoined(in);
        case From::PlayerLeft:
            return HandlePlayerLeft(in);
        case From::Master:
            master = in.Int();
            return NotifyMasterChanged();
        case From::RoomProps:
            return HandleRoomProps(in);
        case From::RoomFlags:
            room.open = in.Byte();
            room.visible = in.Byte();
            return;
        case From::PlayerProps:
            return HandlePlayerProps(in);
        case From::PlayerName:
            return HandlePlayerName(in);
        case From::Call:
            return HandleCall(in, bytes);
        case From::BufferedCallsRemoved: {
            const int view = in.Int();
            const std::string name = in.Text();
            return log.RemoveBufferedCalls(view, name, in.Int());
        }
        case From::Instantiated:
            return HandleInstantiated(in, bytes);
        case From::Destroyed:
            return DestroyLocally(in.Int());
        case From::DestroyedAll:
            for (int id : log.Objects()) DestroyLocally(id);
            return log.entries.clear();
        case From::Sign:
            if (in.Int() == heartbeatNumber) roundTripSeconds = Time::RealSecondsSinceStart() - lastHeartbeatTime;
            return;
        case From::Stream:
            return ReadStreams(RoomStream::Kind::Changes, in);
        case From::StreamBase:
            return ReadStreams(RoomStream::Kind::Base, in);
        default:
            Fail("a message of no known kind came");
    }
}

}  // namespace engine
