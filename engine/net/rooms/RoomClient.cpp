#include "engine/net/rooms/RoomClient.h"

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/template/Templates.h"

namespace engine {

using namespace roomwire;

FIELDS(NetworkView, Component, id, observed)

static constexpr int idsPerActor = 100000;

static Writer Message(To kind) {
    Writer message;
    message.Byte(std::uint8_t(kind));
    return message;
}

template <class... A, class... B>
void RoomClient::Tell(void (RoomEvents::*event)(A...), B&&... arguments) {
    std::erase_if(receivers, [](auto& receiver) { return receiver.owned && !receiver.owner; });
    auto now = receivers;
    for (auto& receiver : now)
        if (!receiver.owned || receiver.owner) Guard("room service", [&] { (receiver.events->*event)(arguments...); });
}

RoomClient::RoomClient() {
    local.isLocal = true;
    make = [](const std::string& name) -> Ref<Node> {
        Ref<Node> pattern = Templates::Find(name);
        if (!pattern) return {};
        bool on = pattern->ActiveSelf();
        pattern->SetActive(false);
        Ref<Node> copy = pattern->Copy();
        pattern->SetActive(on);
        return copy;
    };
}
RoomClient::~RoomClient() = default;

RoomClient& RoomClient::Game() {
    static auto& game = *[] {
        auto* made = new RoomClient;
        Loop::On(Loop::Phase::Deliver, [made] { made->Poll(); });
        return made;
    }();
    return game;
}

void RoomClient::AddReceiver(RoomEvents* receiver, Ref<Component> owner) {
    RemoveReceiver(receiver);
    receivers.push_back({receiver, owner, bool(owner)});
}
void RoomClient::RemoveReceiver(RoomEvents* receiver) {
    std::erase_if(receivers, [&](auto& one) { return one.events == receiver; });
}

// --- Connection

void RoomClient::Connect(const std::string& wanted) {
    if (offline || state != State::Disconnected || tellDisconnected) return;
    version = wanted;
    transport = transportMaker(server);
    state = State::Connecting;
    wasConnected = false;
}

void RoomClient::Disconnect() {
    if (offline) return SetOffline(false);
    if (state == State::Disconnected) return;
    if (transport) transport->Flush();
    transport.reset();
    state = State::Disconnecting;
    tellDisconnected = true;
}

void RoomClient::ResetPeer() {
    transport.reset();
    state = State::Disconnected;
    tellDisconnected = false;
    LeaveRoom();
}

void RoomClient::SetOffline(bool on) {
    if (on == offline) return;
    if (on && state != State::Disconnected) ResetPeer();
    offline = on;
    state = on ? State::Lobby : State::Disconnected;
    if (!on) LeaveRoom();
}

void RoomClient::LeaveRoom() {
    for (auto& [id, view] : std::exchange(views, {}))
        if (view && (id >= 1000)) view->node->Destroy();
    copies.clear(), lostMine.clear(), players.clear(), waiting.clear();
    local.actor = master = 0;
    room = {};
}

void RoomClient::Closed() {
    transport.reset();
    bool had = wasConnected;
    state = State::Disconnected;
    tellDisconnected = wasConnected = listKnown = false;
    tellLobby = 0;
    // Receivers first: the stage saves its monsters and companions there.
    if (had)
        Tell(&RoomEvents::OnDisconnected);
    else
        Tell(&RoomEvents::OnConnectFailed);
    LeaveRoom();
}

void RoomClient::Poll() {
    if (tellDisconnected) return Closed();
    if (tellLobby > 0 && --tellLobby == 0) Tell(&RoomEvents::OnLobbyJoined);
    if (!transport) return;
    auto link = transport->State();
    if (state == State::Connecting && link == RoomTransport::Link::Open && !wasConnected) {
        wasConnected = true;
        Writer hello = Message(To::Hello);
        hello.Text(version), hello.Text(local.name);
        Send(hello);
    }
    for (std::string bytes; transport && transport->Receive(bytes);) {
        if (held && !bytes.empty()) {
            if (From(bytes[0]) == From::Stream && bytes.size() > 5)  // only the newest of each object
                std::erase_if(waiting, [&](auto& old) { return old.compare(0, 5, bytes, 0, 5) == 0; });
            waiting.push_back(bytes);
        } else
            Receive(bytes);
    }
    if (transport && transport->State() == RoomTransport::Link::Closed) return Closed();
    SendStreams();
    if (transport) transport->Flush();
}

void RoomClient::Hold(bool on) {
    held = on;
    while (!held && !waiting.empty()) {
        std::string bytes = std::move(waiting.front());
        waiting.pop_front();
        Receive(bytes);
    }
    if (held) return;
    for (auto& [id, copy] : std::map(copies))  // those that went with the last scene
        if (copy.lost) {
            copies[id].lost = false;
            Guard("room service", [&] { MakeCopy(copy.announcement); });
            for (auto& call : copy.calls) Receive(call);
        }
}

void RoomClient::LoadLevel(const std::string& scene) {
    Hold(true);
    auto waits = std::make_shared<bool>(true);
    Scenes::OnLoaded([this, scene, waits](const std::string& name) {
        if (name == scene && std::exchange(*waits, false)) Hold(false);
    });
    Scenes::Load(scene);
}

void RoomClient::Send(const Writer& message, bool reliable) {
    if (transport) transport->Send(message.bytes, reliable);
}

// --- Rooms

bool RoomClient::Ask(JoinKind kind, const std::string& name, RoomOptions options) {
    if (state != State::Lobby) return false;
    asked = kind;
    tellLobby = 0;
    if (offline) {
        state = State::InRoom;
        room = {name, options.limit, options.open, options.visible, options.props};
        local.actor = master = 1, lastId = 0;
        players = {local};
        Tell(&RoomEvents::OnJoinedRoom);
        return true;
    }
    Writer message = Message(To::Join);
    message.Byte(std::uint8_t(kind)), message.Text(name);
    message.Byte(options.visible), message.Byte(options.open), message.Int(options.limit), message.Put(options.props);
    message.Int(int(options.listed.size()));
    for (auto& listed : options.listed) message.Text(listed);
    message.Put(local.props);
    Send(message);
    state = State::Joining;
    return true;
}

bool RoomClient::Leave() {
    if (state != State::InRoom) return false;
    state = State::Leaving;
    if (!offline) return Send(Message(To::Leave)), true;
    LeaveRoom();
    state = State::Lobby;
    Tell(&RoomEvents::OnLeftRoom);
    return true;
}

void RoomClient::SendFlags() {
    Writer message = Message(To::RoomFlags);
    message.Byte(room.open), message.Byte(room.visible);
    Send(message);
}
void RoomClient::SetOpen(bool open) { room.open = open, SendFlags(); }
void RoomClient::SetVisible(bool visible) { room.visible = visible, SendFlags(); }
void RoomClient::SetRoomProps(const Props& changes) {
    if (state != State::InRoom) return;
    MergeProps(room.props, changes);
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
const RoomPlayer* RoomClient::ByActor(int actor) const {
    for (auto& player : players)
        if (player.actor == actor) return &player;
    return nullptr;
}
void RoomClient::SetMaster(int actor) {
    if (state != State::InRoom || !ByActor(actor)) return;
    if (offline) return;
    Writer message = Message(To::SetMaster);
    message.Int(actor);
    Send(message);
}
void RoomClient::SetLocalName(const std::string& name) {
    if (name == local.name) return;
    local.name = name;
    for (auto& player : players)
        if (player.isLocal) player.name = name;
    Writer message = Message(To::PlayerName);
    message.Text(name);
    if (wasConnected) Send(message);
}
void RoomClient::SetLocalProps(const Props& changes) {
    MergeProps(local.props, changes);
    for (auto& player : players)
        if (player.isLocal) player.props = local.props;
    if (state != State::InRoom) return;
    Writer message = Message(To::PlayerProps);
    message.Put(local.props);
    Send(message);
}

// --- Objects

bool NetworkView::IsMine() const {
    if (!client) return true;  // played alone
    return owner ? owner == client->local.actor : client->IsMaster() || client->GetState() != RoomClient::State::InRoom;
}

void NetworkView::OnFirstFrame() {  // one that is placed in the scene
    if (client || id <= 0 || id >= 1000) return;
    client = &RoomClient::Game();
    client->views[id] = this;
}

void NetworkView::OnDestroyed() {
    if (!client || id == 0) return;
    client->views.erase(id);
    auto copy = client->copies.find(id);
    if (Scenes::IsChanging() && client->state == RoomClient::State::InRoom) {
        if (copy != client->copies.end())
            copy->second.lost = true;
        else if (IsMine() && id >= 1000) {  // the others must not keep what its owner no longer has
            Writer message = Message(To::Destroy);
            message.Int(id);
            client->Send(message);
        }
    } else if (copy != client->copies.end())
        client->copies.erase(copy);
}

static Vec3 Degrees(Quat q) {
    return {0, 0, std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.y * q.y + q.z * q.z)) * 57.29578f};
}

void RoomClient::Prepare(Ref<Node> node, Vec3 position, Quat rotation, int firstId, int owner, const Values& data) {
    node->SetPosition(position);
    node->SetLocalRotation(Degrees(rotation));
    auto all = node->GetAllInChildren<NetworkView>(true);
    for (int i = 0; i < all.Count(); i++) {
        all[i]->id = firstId + i, all[i]->owner = owner, all[i]->data = data, all[i]->client = this;
        views[firstId + i] = all[i];
    }
    node->SetActive(true);  // created and enabled may read all that
    for (auto& component : node->GetAllInChildren<Component>(true))
        if (auto* networked = dynamic_cast<Networked*>(component.Get()))
            Guard(node->name, [&] { networked->OnInstantiated(*component->node->GetInParents<NetworkView>()); });
}

Ref<Node> RoomClient::MakeObject(const std::string& pattern, Vec3 position, Quat rotation, Values data, bool ofRoom) {
    if (state != State::InRoom || (ofRoom && !IsMaster())) return {};
    Ref<Node> node = pool ? pool->Instantiate(pattern, position, rotation, data) : make(pattern);
    if (!node) Fail("there is no " + pattern + " to show to the others");
    if (!node->GetInChildren<NetworkView>(true)) node->Add<NetworkView>();
    int count = node->GetAllInChildren<NetworkView>(true).Count();
    int id = local.actor * idsPerActor + lastId + 1;
    lastId += count;
    Writer message = Message(To::Instantiate);
    message.Byte(ofRoom), message.Int(id), message.Int(count);
    message.Text(pattern), message.Put(Value(position)), message.Put(Value(rotation)), message.Put(data);
    Send(message);
    Prepare(node, position, rotation, id, ofRoom ? 0 : local.actor, data);
    return node;
}
Ref<Node> RoomClient::Instantiate(const std::string& pattern, Vec3 position, Quat rotation, Values data) {
    return MakeObject(pattern, position, rotation, std::move(data), false);
}
Ref<Node> RoomClient::InstantiateRoomObject(const std::string& pattern, Vec3 position, Quat rotation, Values data) {
    return MakeObject(pattern, position, rotation, std::move(data), true);
}

void RoomClient::MakeCopy(const std::string& bytes) {
    Reader in(bytes);
    in.Byte();
    int actor = in.Int();
    bool ofRoom = in.Byte();
    int id = in.Int(), span = in.Int();
    std::string pattern = in.Text();
    Vec3 position = Convert<Vec3>(in.One());
    Quat rotation = Convert<Quat>(in.One());
    Values data = in.Many();
    copies[id].announcement = bytes;
    Ref<Node> node = pool ? pool->Instantiate(pattern, position, rotation, data) : make(pattern);
    if (!node) Fail("another player shows a " + pattern + ", which is not known here");
    if (!node->GetInChildren<NetworkView>(true)) node->Add<NetworkView>();
    if (node->GetAllInChildren<NetworkView>(true).Count() != span)
        Log("room service: " + pattern + " differs from the other player's");
    Prepare(node, position, rotation, id, ofRoom ? 0 : actor, data);
    if (onRemoteCopy) onRemoteCopy(*FindView(id));
}

Ref<NetworkView> RoomClient::FindView(int id) const {
    auto found = views.find(id);
    return found == views.end() ? Ref<NetworkView>() : found->second;
}

void RoomClient::Unmake(int id) {
    copies.erase(id);
    Ref<NetworkView> view = FindView(id);
    if (!view) return;
    Ref<Node> node = view->node;
    for (auto& each : node->GetAllInChildren<NetworkView>(true)) views.erase(each->id), each->id = 0;
    if (pool)
        pool->Destroy(node);
    else
        node->Destroy();
}

void RoomClient::Destroy(Ref<Node> object) {
    Ref<NetworkView> view = object ? object->GetInChildren<NetworkView>(true) : Ref<NetworkView>();
    if (!view || !view->id) return object ? object->Destroy() : void();
    if (!view->IsMine()) return Log("room service: " + object->name + " is another player's and stays");
    Writer message = Message(To::Destroy);
    message.Int(view->id);
    Send(message);
    Unmake(view->id);
}
void RoomClient::DestroyMine() {
    for (auto& [id, view] : std::map(views))
        if (view && view->owner && view->owner == local.actor && id / idsPerActor == local.actor) Destroy(view->node);
}
void RoomClient::DestroyAll() {
    if (!IsMaster()) return;
    Send(Message(To::DestroyAll));
    for (auto& [id, view] : std::map(views))
        if (id >= 1000) Unmake(id);
}

void RoomClient::SendRemoveCalls(int view, const std::string& name) {
    if (state != State::InRoom) return;
    Writer message = Message(To::RemoveCalls);
    message.Int(view), message.Text(name);
    Send(message);
}

void RoomClient::Call(Ref<NetworkView> view, const std::string& name, RoomTarget target, Values arguments) {
    if (!view || state != State::InRoom) return;
    int id = view->id;
    if (!(target == RoomTarget::Master && IsMaster())) {
        Writer message = Message(To::Call);
        message.Int(id), message.Text(name), message.Byte(std::uint8_t(target)), message.Int(0), message.Put(arguments);
        Send(message);
    }
    bool here =
        target == RoomTarget::All || target == RoomTarget::AllBuffered || (target == RoomTarget::Master && IsMaster());
    if (here) Dispatch(id, name, arguments);
}
void RoomClient::Call(Ref<NetworkView> view, const std::string& name, const RoomPlayer& to, Values arguments) {
    if (!view || state != State::InRoom) return;
    if (to.isLocal) return Dispatch(view->id, name, arguments);
    Writer message = Message(To::Call);
    message.Int(view->id), message.Text(name), message.Byte(std::uint8_t(RoomTarget::One)), message.Int(to.actor),
        message.Put(arguments);
    Send(message);
}

void RoomClient::Dispatch(int id, const std::string& name, const Values& arguments) {
    Ref<NetworkView> view = FindView(id);
    if (!view) return;
    bool taken = false;
    for (auto& component : view->node->GetAll<Component>())
        if (const Operation* operation = component->info->FindPeerCall(name, int(arguments.size()))) {
            taken = true;
            Guard("call " + name, [&] { operation->call(*component, arguments); });
        }
    if (!taken && unanswered.insert(name).second)
        Log("room service: nothing on " + view->node->name + " takes the call " + name);
}

void RoomClient::SendStreams() {
    if (state != State::InRoom || offline || Time::Real() < nextStream) return;
    nextStream = Time::Real() + .1;
    for (auto& [id, view] : views) {
        if (!view || !view->IsMine() || view->observed.empty() || !view->node->Active()) continue;
        Writer message = Message(To::Stream);
        message.Int(id);
        bool any = false;
        for (auto& component : view->observed) {
            Values values;
            if (auto* networked = dynamic_cast<Networked*>(component.Get()))
                Guard(view->node->name, [&] { networked->WriteStream(values); });
            any |= !values.empty();
            message.Put(values);
        }
        if (any) Send(message, false);
    }
}

// --- What comes in

void RoomClient::Receive(const std::string& bytes) {
    Guard("room service", [&] {
        Reader in(bytes);
        auto kind = From(in.Byte());
        Handle(kind, in, bytes);
    });
}

void RoomClient::HandleJoined(Reader& in) {
    local.actor = in.Int();
    room.name = in.Text(), room.limit = in.Int(), room.props = in.Table();
    room.open = in.Byte(), room.visible = in.Byte();
    master = in.Int();
    players.clear();
    for (int count = in.Int(); count > 0; count--) {
        RoomPlayer player{in.Int(), in.Text(), in.Table()};
        player.isLocal = player.actor == local.actor;
        players.push_back(std::move(player));
    }
    lastId = 0;
    state = State::InRoom;
    Tell(&RoomEvents::OnJoinedRoom);
}

void RoomClient::Handle(From kind, Reader& in, const std::string& bytes) {
    switch (kind) {
        case From::Welcome:
            state = State::Lobby;
            Tell(&RoomEvents::OnConnected);
            Tell(&RoomEvents::OnLobbyJoined);
            break;
        case From::RoomList: {
            std::vector<RoomEntry> list;
            for (int count = in.Int(); count > 0; count--) {
                RoomEntry entry{in.Text()};
                entry.players = in.Int(), entry.limit = in.Int(), entry.props = in.Table();
                list.push_back(std::move(entry));
            }
            roomList = std::move(list), listKnown = true;
            Tell(&RoomEvents::OnRoomList);
            break;
        }
        case From::Joined:
            return HandleJoined(in);
        case From::JoinFailed: {
            auto what = JoinKind(in.Byte());
            int code = in.Int();
            std::string message = in.Text();
            state = State::Lobby;
            if (what == JoinKind::Create)
                Tell(&RoomEvents::OnCreateFailed, code, message);
            else if (what == JoinKind::Random)
                Tell(&RoomEvents::OnRandomJoinFailed, code, message);
            else
                Tell(&RoomEvents::OnJoinFailed, code, message);
            break;
        }
        case From::Left:
            LeaveRoom();
            state = State::Lobby;
            tellLobby = 1;  // later than the scene change that a receiver may ask for now
            Tell(&RoomEvents::OnLeftRoom);
            break;
        case From::PlayerJoined: {
            RoomPlayer player{in.Int(), in.Text(), in.Table()};
            players.push_back(player);
            Tell(&RoomEvents::OnPlayerJoined, player);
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
            for (auto& [id, view] : std::map(views))
                if (view && view->owner == actor) Unmake(id);
            std::erase_if(copies,
                          [&](auto& copy) { return copy.first / idsPerActor == actor && !FindView(copy.first); });
            Tell(&RoomEvents::OnPlayerLeft, player);
            break;
        }
        case From::Master: {
            master = in.Int();
            if (auto* player = Master()) Tell(&RoomEvents::OnMasterChanged, RoomPlayer(*player));
            break;
        }
        case From::RoomProps:
            MergeProps(room.props, in.Table());
            break;
        case From::RoomFlags:
            room.open = in.Byte(), room.visible = in.Byte();
            break;
        case From::PlayerProps: {
            int actor = in.Int();
            Props props = in.Table();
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
            bool kept = in.Byte();
            in.Int();
            int view = in.Int();
            std::string name = in.Text();
            Values arguments = in.Many();
            if (auto copy = copies.find(view);
                kept && copy != copies.end() &&
                std::find(copy->second.calls.begin(), copy->second.calls.end(), bytes) == copy->second.calls.end())
                copy->second.calls.push_back(bytes);
            Dispatch(view, name, arguments);
            break;
        }
        case From::Instantiated:
            return MakeCopy(bytes);
        case From::Destroyed:
            return Unmake(in.Int());
        case From::DestroyedAll:
            for (auto& [id, view] : std::map(views))
                if (id >= 1000) Unmake(id);
            copies.clear();
            break;
        case From::Stream: {
            Ref<NetworkView> view = FindView(in.Int());
            if (!view || view->IsMine()) return;
            for (auto& component : List<Ref<Component>>(view->observed)) {
                if (in.AtEnd()) break;
                StreamReader reader(in.Many());
                auto* networked = dynamic_cast<Networked*>(component.Get());
                if (!networked) continue;
                try {
                    networked->ReadStream(reader);  // a wrong type ends only this one's
                } catch (const Failure& failure) {
                    Log("room service: " + view->node->name + ": " + failure.what());
                }
            }
            break;
        }
        default:
            Fail("a message of no known kind came");
    }
}

}  // namespace engine
