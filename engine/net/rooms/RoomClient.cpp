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
    std::erase_if(receivers, [](auto& receiver) { return receiver.owned && !receiver.owner; });
    auto now = receivers;
    for (auto& receiver : now) {
        bool stillThere = std::any_of(receivers.begin(), receivers.end(), [&](auto& one) {
            return one.events == receiver.events && (!one.owned || one.owner);
        });
        if (stillThere) Guard("room service", [&] { (receiver.events->*event)(arguments...); });
    }
}

void RoomClient::LogOnce(const std::string& line, bool isError) {
    if (said.insert(line).second) (isError ? LogError : Log)("room service: " + line);
}

RoomClient::RoomClient() {
    local.isLocal = true;
    make = [](const std::string& name) -> Ref<Node> {
        Ref<Node> pattern = Templates::Find(name);
        if (!pattern) return {};
        bool on = pattern->IsActiveIgnoringParents();
        pattern->SetActive(false);
        Ref<Node> copy = pattern->Copy();
        pattern->SetActive(on);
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

void RoomClient::Connect(const std::string& wanted) {
    if (offline || state != State::Disconnected) return;
    version = wanted;
    transport = transportMaker(server, mtu);
    state = State::Connecting;
    heard = nextStreamTime = nextHeartbeatTime = Time::RealSecondsSinceStart();
}

void RoomClient::Disconnect() {
    if (state == State::Disconnected) return;
    Flush();
    transport.reset();
    offline = false;
    state = State::Disconnecting;
    disconnectPending = true;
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
    std::erase_if(views, [](auto& entry) { return entry.first > maxSceneObjectId; });
    log.entries.clear();
    lost.clear();
    sentStreams.clear();
    receivedStreams.clear();
    unconfirmedChangesByProp.clear();
    players.clear();
    waiting.clear();
    local.actor = master = 0;
    room = {};
}

void RoomClient::OnConnectionClosed() {
    bool hadLink = std::exchange(disconnectPending, false) || welcomeReceived;
    transport.reset();
    state = State::Disconnected;
    helloSent = welcomeReceived = hasRoomList = false;
    pollsUntilOnLobbyJoined = 0;
    // Comes before ForgetRoom, which destroys the objects: a stage still saves its monsters and companions in
    // OnDisconnected.
    NotifyReceivers(hadLink ? &RoomEventReceiver::OnDisconnected : &RoomEventReceiver::OnConnectFailed);
    if (hadLink && onDisconnected) onDisconnected();
    if (!offline) ForgetRoom();
}

// Whether the event server has been reached anew, but the room service stays silent. So the phone has changed its
// network, and the service no longer knows where these messages come from.
static bool HasNetworkChanged(double silence) {
    constexpr double answer = 1;  // a sign of life takes so long at most
    double open = EventClient::Game().SecondsOpen();
    return open > answer && silence > open;
}

void RoomClient::Poll() {
    if (disconnectPending) return OnConnectionClosed();
    if (!isHoldingMessages) {
        Release();
        bool joinsLobby = pollsUntilOnLobbyJoined == 1;
        if (pollsUntilOnLobbyJoined > 0) pollsUntilOnLobbyJoined--;
        if (joinsLobby) NotifyReceivers(&RoomEventReceiver::OnLobbyJoined);
    }
    if (!transport) return;
    double now = Time::RealSecondsSinceStart();
    const bool wasClockSetBack = now < lastPollTime;
    if (wasClockSetBack) nextStreamTime = nextHeartbeatTime = heard = lastSilentTime = now;
    lastPollTime = now;
    if (!helloSent && transport->State() == RoomTransport::Link::Open) {
        helloSent = true;
        Writer hello = Message(To::Hello);
        hello.Text(version);
        hello.Text(local.name);
        hello.Text(playerNameProof);
        Send(hello);
        heard = now;  // the wait for the answer begins now
    }
    for (std::string bytes; transport && transport->Receive(bytes);) {
        heard = now;
        if (isHoldingMessages)
            Keep(bytes);
        else
            Receive(bytes);
    }
    if (!transport) return;
    if (IsSilent()) lastSilentTime = now;  // not earlier, as messages can wait during a long frame
    // The transport retries ever more rarely, and the service drops a client that stalls while it connects. So an
    // attempt without an answer ends after 2.5 s: a new one gets through sooner.
    constexpr double longestKnock = 2.5;
    double patience = welcomeReceived ? connectionTimeoutSeconds : longestKnock;
    if (transport->State() == RoomTransport::Link::Closed || Silence() > patience ||
        (welcomeReceived && HasNetworkChanged(Silence())))
        return OnConnectionClosed();
    SendHeartbeat();
    SendStreams();
    Flush();
}

double RoomClient::Silence() const { return Time::RealSecondsSinceStart() - heard; }
bool RoomClient::IsOrWasJustSilent() const {
    constexpr double untilOthersAreBack = 3;
    return Silence() > longestOrdinarySilence || Time::RealSecondsSinceStart() - lastSilentTime < untilOthersAreBack;
}

void RoomClient::SendHeartbeat() {
    if (!welcomeReceived || lastPollTime < nextHeartbeatTime) return;
    nextHeartbeatTime = lastPollTime + heartbeatSeconds;
    lastHeartbeatTime = lastPollTime;
    Writer message = Message(To::Sign);
    message.Int(++sign);
    Send(message);
}

void RoomClient::HoldMessages(bool on) {
    isHoldingMessages = on;
    if (!isHoldingMessages) Release();
}

// Queues a message while messages are held. Of the messages with an object's state, only the newest is kept. The
// connection's state and the list of rooms are updated at once.
void RoomClient::Keep(const std::string& bytes) {
    if (bytes.empty()) return;
    auto kind = From(bytes[0]);
    if (kind == From::Sign) return Receive(bytes);
    bool base = kind == From::StreamBase, whole = base && bytes.size() > 6 && bytes[6];
    if (kind == From::Welcome) {
        welcomeReceived = true;
        state = State::Lobby;
    }
    if (kind == From::RoomList) Guard("room service", [&] { ReadRoomList(Reader(std::string_view(bytes).substr(1))); });
    // Otherwise the next scene would first make these objects again, and the calls on them would run once more: a
    // party's next fight would end with the victory in the last one.
    if (kind == From::DestroyedAll) lost.clear();
    std::erase_if(waiting, [&](const std::string& old) {
        auto was = From(old[0]);
        if (kind == From::RoomList) return was == kind;
        bool older = (base || kind == From::Stream) && (was == From::Stream || (whole && was == kind));
        return older && old.compare(1, 4, bytes, 1, 4) == 0;
    });
    waiting.push_back(bytes);
}

void RoomClient::Release() {
    if (std::exchange(releasing, true)) return;  // a receiver that is called below may call this function again
    RecreateLostObjects();
    while (!isHoldingMessages && !waiting.empty()) {
        std::string bytes = std::move(waiting.front());
        waiting.pop_front();
        Receive(bytes);
    }
    releasing = false;
}

void RoomClient::Send(const Writer& message, bool reliable) {
    if (message.bytes.size() > maxMessageBytes) return LogError("room service: a message is too long and was not sent");
    if (transport) transport->Send(message.bytes, reliable);
}

// --- Rooms

bool RoomClient::Ask(JoinKind kind, const std::string& name, RoomOptions options) {
    if (state != State::Lobby) return false;
    pollsUntilOnLobbyJoined = 0;
    if (offline) {
        state = State::InRoom;
        room = {name, options.limit, options.open, options.visible, options.props};
        local.actor = master = 1;
        lastObjectId = 0;
        players = {local};
        NotifyReceivers(&RoomEventReceiver::OnJoinedRoom);
        return true;
    }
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
    return true;
}

// Drops another player's props that have another type than the local player's prop of that name, because code that
// reads them would fail.
static void RemoveMistypedProps(Props& told, const Props& own) {
    std::erase_if(told, [&](auto& one) {
        const Value* known = FindProp(own, one.first);
        return known && known->index() && known->index() != one.second.index() &&
               !(HoldsNumber(*known) && HoldsNumber(one.second));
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
void RoomClient::SetLocalName(const std::string& name, const std::string& shown) {
    if (name == local.name && shown == playerNameProof) return;
    local.name = name;
    playerNameProof = shown;
    for (auto& player : players)
        if (player.isLocal) player.name = name;
    Writer message = Message(To::PlayerName);
    message.Text(name);
    message.Text(playerNameProof);
    if (helloSent) Send(message);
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

void RoomClient::HandleRoomJoined(Reader& in) {
    int actor = in.Int();
    Room joined{in.Text(), in.Int()};
    joined.props = in.PropList();
    joined.open = in.Byte();
    joined.visible = in.Byte();
    int leader = in.Int();
    std::vector<RoomPlayer> there;
    for (int count = in.Int(); count > 0; count--) {
        RoomPlayer player{in.Int(), in.Text(), in.PropList()};
        player.isLocal = player.actor == actor;
        RemoveMistypedProps(player.props, local.props);
        there.push_back(std::move(player));
    }
    room = std::move(joined);
    players = std::move(there);
    local.actor = actor;
    master = leader;
    lastObjectId = 0;
    state = State::InRoom;
    NotifyReceivers(&RoomEventReceiver::OnJoinedRoom);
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
    bool own = in.Int() == local.actor;
    Props changes = in.PropList();
    std::erase_if(changes, [&](auto& change) {
        auto mine = unconfirmedChangesByProp.find(change.first);
        if (!own) return mine != unconfirmedChangesByProp.end();
        if (mine != unconfirmedChangesByProp.end()) {
            mine->second--;
            if (mine->second == 0) unconfirmedChangesByProp.erase(mine);
        }
        return true;
    });
    MergeProps(room.props, changes);
}

void RoomClient::NotifyMasterChanged() {
    for (auto& [id, stream] : sentStreams) stream.ResendBase();
    if (auto* player = Master()) NotifyReceivers(&RoomEventReceiver::OnMasterChanged, RoomPlayer(*player));
}

void RoomClient::Handle(From kind, Reader& in, const std::string& bytes) {
    switch (kind) {
        case From::Welcome:
            if (!std::exchange(welcomeReceived, true)) state = State::Lobby;
            NotifyReceivers(&RoomEventReceiver::OnConnected);
            if (state == State::Lobby) NotifyReceivers(&RoomEventReceiver::OnLobbyJoined);
            break;
        case From::RoomList:
            ReadRoomList(in);
            NotifyReceivers(&RoomEventReceiver::OnRoomListChanged);
            break;
        case From::Joined:
            return HandleRoomJoined(in);
        case From::JoinFailed: {
            auto what = JoinKind(in.Byte());
            int code = in.Int();
            std::string message = in.Text();
            state = State::Lobby;
            if (what == JoinKind::Create)
                NotifyReceivers(&RoomEventReceiver::OnCreateFailed, code, message);
            else if (what == JoinKind::Random)
                NotifyReceivers(&RoomEventReceiver::OnRandomJoinFailed, code, message);
            else
                NotifyReceivers(&RoomEventReceiver::OnJoinFailed, code, message);
            break;
        }
        case From::Left:
            ForgetRoom();
            state = State::Lobby;
            // OnLobbyJoined follows with a later poll, so that a receiver of OnLeftRoom can change the scene first.
            pollsUntilOnLobbyJoined = 1;
            NotifyReceivers(&RoomEventReceiver::OnLeftRoom);
            break;
        case From::PlayerJoined: {
            RoomPlayer player{in.Int(), in.Text(), in.PropList()};
            RemoveMistypedProps(player.props, local.props);
            players.push_back(player);
            for (auto& [id, stream] : sentStreams) stream.ResendBase();
            NotifyReceivers(&RoomEventReceiver::OnPlayerJoined, player);
            break;
        }
        case From::PlayerLeft: {
            int actor = in.Int();
            auto found =
                std::find_if(players.begin(), players.end(), [&](auto& player) { return player.actor == actor; });
            if (found == players.end()) return;
            RoomPlayer player = *found;
            player.isInactive = true;
            players.erase(found);
            for (int id : log.Objects(actor)) DestroyLocally(id);
            int leader = in.Int();
            bool leads = leader != std::exchange(master, leader);
            NotifyReceivers(&RoomEventReceiver::OnPlayerLeft, player);
            if (leads) NotifyMasterChanged();
            break;
        }
        case From::Master:
            master = in.Int();
            NotifyMasterChanged();
            break;
        case From::RoomProps:
            HandleRoomProps(in);
            break;
        case From::RoomFlags:
            room.open = in.Byte();
            room.visible = in.Byte();
            break;
        case From::PlayerProps: {
            int actor = in.Int();
            Props props = in.PropList();
            if (actor != local.actor) RemoveMistypedProps(props, local.props);
            for (auto& player : players)
                if (player.actor == actor) player.props = props;
            break;
        }
        case From::PlayerName: {
            int actor = in.Int();
            std::string name = in.Text();
            for (auto& player : players)
                if (player.actor == actor) player.name = name;
            break;
        }
        case From::Call: {
            bool kept = in.Byte() & Buffered;
            int actor = in.Int(), view = in.Int();
            if (kept) log.entries.push_back({actor, view, 1, false, false, false, in.Text(), bytes});
            return RunReceivedCall(bytes);
        }
        case From::BufferedCallsRemoved: {
            int view = in.Int();
            std::string name = in.Text();
            return log.RemoveBufferedCalls(view, name, in.Int());
        }
        case From::Instantiated: {
            int actor = in.Int();
            bool ofRoom = in.Byte();
            int id = in.Int(), span = in.Int();
            if (id <= maxSceneObjectId || span < 1 || span > idsPerActor || id > std::numeric_limits<int>::max() - span)
                Fail("another player's object has a wrong id");
            log.RemoveObject(id);
            if (Ref<NetworkView> old = FindView(id)) PoolOrDestroyNode(*old);
            log.entries.push_back({actor, id, span, true, ofRoom, false, "", bytes});
            return MakeRemoteObject(bytes);
        }
        case From::Destroyed:
            return DestroyLocally(in.Int());
        case From::DestroyedAll:
            for (int id : log.Objects()) DestroyLocally(id);
            log.entries.clear();
            break;
        case From::Sign:
            if (in.Int() == sign) roundTripSeconds = Time::RealSecondsSinceStart() - lastHeartbeatTime;
            break;
        case From::Stream:
            return ReadStreams(RoomStream::Kind::Changes, in);
        case From::StreamBase:
            return ReadStreams(RoomStream::Kind::Base, in);
        default:
            Fail("a message of no known kind came");
    }
}

}  // namespace engine
