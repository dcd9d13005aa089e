// The part of RoomClient for shared objects: making and destroying them, calls on them, and their state.
#include "engine/core/Time.h"
#include "engine/net/rooms/Message.h"
#include "engine/net/rooms/RoomClient.h"

namespace engine {

using namespace roomwire;

FIELDS(NetworkView, Component, id, observed)

double NetworkView::Silence() const { return Time::RealSecondsSinceStart() - lastHeard; }

bool NetworkView::IsMine() const {
    if (!client) return true;  // not shared: only this player has the object
    if (owner) return owner == client->local.actor;
    return client->IsMaster() || client->GetState() != RoomClient::State::InRoom;  // the room's own object
}

bool NetworkView::WasCreatedLocally() const { return !client || id / idsPerActor == client->local.actor; }

void NetworkView::RegisterSceneObject() {
    if (client || id <= 0 || id > maxSceneObjectId) return;
    client = &RoomClient::Game();
    client->views[id] = this;
}

void NetworkView::OnDestroyed() {
    if (client && id) client->OnViewDestroyed(*this);
}

// Called when an object is destroyed without RoomClient::Destroy: by other code, or with its scene.
void RoomClient::OnViewDestroyed(NetworkView& view) {
    auto known = views.find(view.id);
    const bool isKnown = known != views.end() && known->second.StillExists() && &*known->second == &view;
    if (!isKnown) return;  // removed already, or its id belongs to another object by now
    views.erase(known);
    const RoomLog::Entry* object = log.FindObject(view.id);
    const bool isRoot = object && object->view == view.id;
    if (!isRoot) return;  // a part goes with its object
    if (!Scenes::IsDestroyingScene()) return log.RemoveObject(view.id);
    const bool isOwn = object->actor == local.actor && view.IsMine();
    if (!isOwn) return void(idsLostWithScene.insert(view.id));  // the next scene makes it again
    Writer message = Message(To::Destroy);  // the owner has lost the object, so the other players' copies must go, too
    message.Int(view.id);
    Send(message);
    log.RemoveObject(view.id);
}

static Vec3 ToEulerDegrees(Quat q) {  // only around z, as the game is flat
    constexpr float degreesPerRadian = 57.29578f;
    return {0, 0, std::atan2(2 * (q.w * q.z + q.x * q.y), 1 - 2 * (q.y * q.y + q.z * q.z)) * degreesPerRadian};
}

Ref<Node> RoomClient::MakeNode(const std::string& templateName, Vec3 position, Quat rotation, const Values& data) {
    Ref<Node> node = pool ? pool->Instantiate(templateName, position, rotation, data) : make(templateName);
    if (!node) return {};
    if (!pool) {  // a pool has done this itself
        node->SetActive(false);
        node->SetPosition(position);
        node->SetLocalRotation(ToEulerDegrees(rotation));
    }
    if (!node->GetInChildren<NetworkView>(true)) node->Add<NetworkView>();
    return node;
}

void RoomClient::SetUpObject(Ref<Node> node, const std::string& templateName, int firstId, int owner,
                             const Values& data) {
    auto all = node->GetAllInChildren<NetworkView>(true);
    for (int i = 0; i < all.Count(); i++) {
        // A reused object may still be listed under its old id.
        if (all[i]->id && FindView(all[i]->id) == all[i]) views.erase(all[i]->id);
        all[i]->id = firstId + i;
        all[i]->owner = owner;
        all[i]->data = data;
        all[i]->client = this;
        all[i]->lastHeard = Time::RealSecondsSinceStart();
        views[firstId + i] = all[i];
    }
    node->SetActive(true);  // only now, because OnCreated and OnEnabled may read the ids and data
    if (pool) Guard(node->name, [&] { pool->Revive(node); });
    for (auto& component : node->GetAllInChildren<Component>(true))
        if (auto* networked = dynamic_cast<NetworkedComponent*>(component.Get()))
            Guard(node->name, [&] { networked->OnInstantiated(*component->node->GetInParents<NetworkView>()); });
    if (!pool && onInstantiated && all[0]) onInstantiated(*all[0], templateName);
}

// Returns the first of `count` free ids in a row. Once all ids have been used, it begins again with the lowest free
// ones.
int RoomClient::ReserveObjectIds(int count) {
    for (int tries = 0; tries < idsPerActor; tries++) {
        if (lastObjectId + count >= idsPerActor) lastObjectId = 0;
        int id = local.actor * idsPerActor + lastObjectId + 1;
        bool isTaken = false;
        for (int i = 0; i < count; i++) isTaken |= log.FindObject(id + i) != nullptr;
        lastObjectId += isTaken ? 1 : count;
        if (!isTaken) return id;
    }
    Fail("this player shows too many objects");
}

Ref<Node> RoomClient::MakeObject(const std::string& templateName, Vec3 position, Quat rotation, Values data,
                                 bool belongsToRoom) {
    if (state != State::InRoom || (belongsToRoom && !IsMaster())) return {};
    Ref<Node> node = MakeNode(templateName, position, rotation, data);
    if (!node) {
        LogError("room service: there is no " + templateName + " to show to the others");
        return Ref<Node>();
    }
    const int idCount = node->GetAllInChildren<NetworkView>(true).Count();  // each part needs one
    const int id = ReserveObjectIds(idCount);
    Writer object;  // all that the others need to make the same one
    object.Byte(belongsToRoom);
    object.Int(id);
    object.Int(idCount);
    object.Text(templateName);
    object.Put(Value(position));
    object.Put(Value(rotation));
    object.Put(data);
    Writer message = Message(To::Instantiate);
    message.bytes += object.bytes;
    Send(message);
    Writer announcement = Message(From::Instantiated);  // as the others get it
    announcement.Int(local.actor);
    announcement.bytes += object.bytes;
    log.entries.push_back({.actor = local.actor,
                           .view = id,
                           .idCount = idCount,
                           .isObject = true,
                           .belongsToRoom = belongsToRoom,
                           .bytes = announcement.bytes});
    SetUpObject(node, templateName, id, belongsToRoom ? 0 : local.actor, data);
    return node;
}
Ref<Node> RoomClient::Instantiate(const std::string& templateName, Vec3 position, Quat rotation, Values data) {
    constexpr bool belongsToRoom = false;
    return MakeObject(templateName, position, rotation, std::move(data), belongsToRoom);
}
Ref<Node> RoomClient::InstantiateRoomObject(const std::string& templateName, Vec3 position, Quat rotation,
                                            Values data) {
    constexpr bool belongsToRoom = true;
    return MakeObject(templateName, position, rotation, std::move(data), belongsToRoom);
}

void RoomClient::MakeRemoteObject(const std::string& announcement) {
    Reader in(std::string_view(announcement).substr(1));
    int actor = in.Int();
    bool belongsToRoom = in.Byte();
    int id = in.Int(), idCount = in.Int();
    std::string pattern = in.Text();
    Vec3 position = ConvertExactly<Vec3>(in.OneValue());
    Quat rotation = ConvertExactly<Quat>(in.OneValue());
    Values data = in.ValueList();
    Ref<Node> node = MakeNode(pattern, position, rotation, data);
    if (!node) Fail("another player shows a " + pattern + ", which is not known here");
    if (node->GetAllInChildren<NetworkView>(true).Count() != idCount) {
        if (pool)
            pool->Destroy(node);
        else
            node->Destroy();
        Fail("another player's " + pattern + " has other parts than the one known here");
    }
    SetUpObject(node, pattern, id, belongsToRoom ? 0 : actor, data);
}

// Makes the objects again that were destroyed with the last scene, and repeats the buffered calls on them.
void RoomClient::RecreateLostObjects() {
    if (idsLostWithScene.empty()) return;
    const auto lostIds = std::exchange(idsLostWithScene, {});
    const auto entries = log.entries;  // a copy, as the objects can change the log
    std::vector<const RoomLog::Entry*> recreated;
    for (auto& entry : entries) {
        if (entry.isObject && lostIds.contains(entry.view)) {
            recreated.push_back(&entry);
            Guard("room service", [&] { MakeRemoteObject(entry.bytes); });
            continue;
        }
        const bool isOnRecreated =
            std::ranges::any_of(recreated, [&](auto* object) { return object->ContainsId(entry.view); });
        const bool ranHere = !entry.excludesSender || entry.actor != local.actor;
        if (isOnRecreated && ranHere) Guard("room service", [&] { RunReceivedCall(entry.bytes); });
    }
}

Ref<NetworkView> RoomClient::FindView(int id) const {
    auto found = views.find(id);
    return found == views.end() ? Ref<NetworkView>() : found->second;
}

void RoomClient::PoolOrDestroyNode(NetworkView& view) {
    Ref<Node> node = view.node;
    if (onRemoved) onRemoved(view);
    if (!pool || !pool->KeepsIdsOnDestroy())
        for (auto& each : node->GetAllInChildren<NetworkView>(true)) {
            views.erase(each->id);
            each->id = 0;
        }
    if (pool)
        pool->Destroy(node);
    else
        node->Destroy();
}

void RoomClient::DestroyLocally(int id) {
    log.RemoveObject(id);
    idsLostWithScene.erase(id);
    sentStreams.erase(id);
    receivedStreams.erase(id);
    if (Ref<NetworkView> view = FindView(id)) PoolOrDestroyNode(*view);
}

void RoomClient::Destroy(Ref<Node> object) {
    if (!object) return;
    auto view = object->GetInChildren<NetworkView>(true);
    if (!view || !view->id) return object->Destroy();
    if (!view->IsMine()) return Log("room service: " + object->name + " is another player's and stays");
    DestroyForEveryone(view->id);
}
void RoomClient::DestroyForEveryone(int id) {
    Writer message = Message(To::Destroy);
    message.Int(id);
    Send(message);
    DestroyLocally(id);
}
void RoomClient::DestroyOwnObjects() {
    for (int id : log.Objects(local.actor)) DestroyForEveryone(id);
}
void RoomClient::DestroyAllObjects() {
    if (!IsMaster()) return;
    Send(Message(To::DestroyAll));
    for (int id : log.Objects()) DestroyLocally(id);
    log.entries.clear();
}

// --- Calls on objects

void RoomClient::SendRemoveBufferedCalls(int view, const std::string& name) {
    if (state != State::InRoom) return;
    Ref<NetworkView> object = FindView(view);
    constexpr int everybody = 0;
    const int sender = object && object->IsMine() ? everybody : local.actor;
    log.RemoveBufferedCalls(view, name, sender);
    Writer message = Message(To::RemoveBufferedCalls);
    message.Int(view);
    message.Text(name);
    Send(message);
}

constexpr int noSingleReceiver = 0;
// `receiver` is the actor of the player who gets the call if the target is RoomTarget::One.
static Writer CallMessage(int view, const std::string& name, const Values& arguments, RoomTarget target, int receiver) {
    Writer message = Message(To::Call);
    message.Int(view);
    message.Text(name);
    message.Byte(std::uint8_t(target));
    message.Int(receiver);
    message.Put(arguments);
    return message;
}

// Remembers the call as the other players get it. It is repeated if the object must be made again.
void RoomClient::LogBufferedCall(const NetworkView& view, const std::string& name, const Values& arguments,
                                 bool runsHere) {
    Writer received = Message(From::Call);
    received.Byte(std::uint8_t(Buffered | (view.IsMine() ? ByOwner : 0)));
    received.Int(local.actor);
    received.Int(view.id);
    received.Text(name);
    received.Put(arguments);
    log.entries.push_back(
        {.actor = local.actor, .view = view.id, .excludesSender = !runsHere, .call = name, .bytes = received.bytes});
}

void RoomClient::Call(Ref<NetworkView> view, const std::string& name, RoomTarget target, Values arguments) {
    if (!view || state != State::InRoom) return;
    const bool isForMyself = target == RoomTarget::Master && IsMaster();
    if (isForMyself) return DispatchOwnCall(view, name, arguments);
    Send(CallMessage(view->id, name, arguments, target, noSingleReceiver));
    const bool runsHere = target == RoomTarget::All || target == RoomTarget::AllBuffered;
    const bool isBuffered = target == RoomTarget::AllBuffered || target == RoomTarget::OthersBuffered;
    if (isBuffered) LogBufferedCall(*view, name, arguments, runsHere);
    if (runsHere) DispatchOwnCall(view, name, arguments);
}
void RoomClient::Call(Ref<NetworkView> view, const std::string& name, const RoomPlayer& to, Values arguments) {
    if (!view || state != State::InRoom) return;
    if (to.isLocal) return DispatchOwnCall(view, name, arguments);
    Send(CallMessage(view->id, name, arguments, RoomTarget::One, to.actor));
}

void RoomClient::DispatchOwnCall(Ref<NetworkView> view, const std::string& name, const Values& arguments) {
    DispatchCall(view, name, arguments, local.actor, view->IsMine());
}

void RoomClient::DispatchCall(Ref<NetworkView> view, const std::string& name, const Values& arguments, int senderActor,
                              bool byOwner) {
    if (!view) return;
    bool isHandled = false;
    const int outerActor = std::exchange(actorOfRunningCall, senderActor);  // a call can run inside another one
    for (auto& component : view->node->GetAll<Component>())
        if (const Operation* operation = component->info->FindPeerCallableOperation(name, arguments, byOwner)) {
            isHandled = true;
            Guard("call " + name, [&] { operation->call(*component, arguments); });
        }
    actorOfRunningCall = outerActor;
    if (!isHandled)
        LogOnce("nothing on " + view->node->name + " takes the call " + name + " of player " +
                std::to_string(senderActor));
}

void RoomClient::RunReceivedCall(const std::string& bytes) {
    Reader in(std::string_view(bytes).substr(1));
    bool byOwner = in.Byte() & ByOwner;
    int sender = in.Int(), view = in.Int();
    std::string name = in.Text();
    DispatchCall(FindView(view), name, in.ValueList(), sender, byOwner);
}

// --- The objects' state, some ten times a second

// Returns one list for each component that sends its state.
static std::vector<Values> StateOf(NetworkView& view) {
    std::vector<Values> lists;
    for (auto& component : List<Ref<Component>>(view.observed)) {
        Values& values = lists.emplace_back();
        if (auto* networked = dynamic_cast<NetworkedComponent*>(component.Get()))
            Guard(view.node->name, [&] { networked->WriteStream(values); });
    }
    return lists;
}

void RoomClient::SendStreams() {
    if (state != State::InRoom || offline || Time::RealSecondsSinceStart() < nextStreamTime) return;
    nextStreamTime = Time::RealSecondsSinceStart() + 1. / streamsPerSecond;
    for (auto& [id, view] : std::map(views)) {  // a copy, as a component can add or destroy objects
        const bool isSentByMe = view && view->IsMine() && !view->observed.empty() && view->node->Active();
        if (isSentByMe) SendState(id, *view);
    }
}

void RoomClient::SendState(int id, NetworkView& view) {
    const std::vector<Values> lists = StateOf(view);
    const bool isEmpty = std::ranges::all_of(lists, [](auto& list) { return list.empty(); });
    const bool isAlone = players.size() < 2;
    if (isEmpty || isAlone) return;
    Writer content;
    RoomStream& stream = sentStreams.try_emplace(id, local.actor).first->second;
    bool isBase = false;
    try {
        isBase = stream.Write(lists, content) == RoomStream::Kind::Base;
    } catch (const Failure& failure) {
        LogErrorOnce(view.node->name + " is not sent: " + failure.what());
        return stream.ResendBase();
    }
    Writer message = Message(isBase ? To::StreamBase : To::Stream);
    message.Int(id);
    message.bytes += content.bytes;
    const bool mustArrive = isBase;  // later messages hold only what differs from it
    Send(message, mustArrive);
}

void RoomClient::ReadStreams(RoomStream::Kind kind, Reader& in) {
    const int id = in.Int();
    Ref<NetworkView> view = FindView(id);
    if (view && view->IsMine()) return;
    if (view) view->lastHeard = Time::RealSecondsSinceStart();
    const std::vector<Values>* lists = nullptr;
    try {
        lists = receivedStreams[id].Read(kind, in);
    } catch (const Failure& failure) {  // logged only once, because it may happen ten times a second
        LogErrorOnce("the state of " + std::to_string(id) + " is left out: " + failure.what());
    }
    if (lists && view) ApplyState(view, *lists);
}

// Gives each component of the object its list of values.
void RoomClient::ApplyState(Ref<NetworkView> view, const std::vector<Values>& received) {
    const auto lists = received;  // copies, as a component can change both while it reads
    const auto observed = view->observed;
    for (std::size_t i = 0; i < std::min(lists.size(), observed.size()); i++) {
        auto* networked = dynamic_cast<NetworkedComponent*>(observed[int(i)].Get());
        if (!networked || lists[i].empty()) continue;
        StreamReader reader(lists[i]);
        try {
            networked->ReadStream(reader);  // throws at a value of a wrong type; the other components are still read
        } catch (const Failure& failure) {
            LogOnce(view->node->name + ": " + failure.what());
        }
    }
}

}  // namespace engine
