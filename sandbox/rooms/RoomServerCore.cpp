#include "sandbox/rooms/RoomServerCore.h"

#include <chrono>
#include <cstring>
#include <ranges>

#include "engine/net/rooms/Message.h"

namespace sandbox {

using namespace engine;
using namespace engine::roomwire;

static RoomOptions ReadOptions(Reader& in) {
    RoomOptions options;
    options.visible = in.Byte();
    options.open = in.Byte();
    options.limit = in.Int();
    options.props = in.PropList();
    for (int count = in.Int(); count > 0; count--) options.lobbyProps.push_back(in.Text());
    return options;
}

// Everybody who enters a room gets what is kept in it: these limits prevent that one player makes it too much for all.
constexpr std::size_t maxPlayerPropsBytes = 16 * 1024, maxRoomPropsBytes = 64 * 1024, maxKeptBytes = 4 * 1024 * 1024;
constexpr std::size_t maxListedPropsBytes = 1024, maxNameBytes = 200;
constexpr int maxKeptObjects = 1000;

static std::size_t SizeOf(const Props& props) {
    Writer all;
    all.Put(props);
    return all.bytes.size();
}
static void CheckSize(const Props& props, std::size_t maxBytes) {
    if (SizeOf(props) > maxBytes) Fail("its properties are too long");
}

static void CheckKept(const RoomLog& log, int actor) {
    std::size_t bytes = 0;
    int objects = 0;
    for (auto& entry : log.entries) {
        if (entry.actor != actor) continue;
        bytes += entry.bytes.size();
        if (entry.isObject) objects++;
    }
    if (bytes > maxKeptBytes || objects > maxKeptObjects) Fail("it keeps too much in its room");
}

void RoomServerCore::AddStandingRoom(const std::string& name, std::function<RoomOptions()> begin) {
    auto room = std::make_unique<Room>();
    room->name = name;
    room->options = begin();
    room->begin = std::move(begin);
    rooms[name] = std::move(room);
}

RoomServerCore::RoomServerCore() {
    clock = [] { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); };
}

std::string RoomServerCore::RoomOf(const std::string& player) const {
    // the latest connection comes first, because the connection of a killed game stays for a while
    for (auto& [peerId, peer] : std::views::reverse(peers))
        if (peer.room && peer.name == player) return peer.room->name;
    return "";
}

bool RoomServerCore::IsCatchingUp(const std::string& player) const {
    const double now = clock();
    return std::ranges::any_of(peers, [&](auto& entry) {
        const Peer& peer = entry.second;
        return peer.name == player && (now - peer.lastHeardTime > longestOrdinarySilence || now < peer.caughtUpTime);
    });
}

std::vector<std::string> RoomServerCore::PlayersIn(const std::string& room) const {
    std::vector<std::string> names;
    if (auto found = rooms.find(room); found != rooms.end())
        for (int peerId : found->second->peers) names.push_back(peers.at(peerId).name);
    return names;
}
const RoomOptions* RoomServerCore::Look(const std::string& room) const {
    auto found = rooms.find(room);
    return found == rooms.end() ? nullptr : &found->second->options;
}

std::vector<std::string> RoomServerCore::StandingRooms() const {
    std::vector<std::string> names;
    for (auto& [name, room] : rooms)
        if (room->begin) names.push_back(name);
    return names;
}

int RoomServerCore::Connect() {
    lastPeerId++;
    peers[lastPeerId].lastHeardTime = clock();
    return lastPeerId;
}

void RoomServerCore::Receive(int peerId, std::string_view bytes) {
    auto peer = peers.find(peerId);
    if (peer == peers.end()) return;
    const double now = clock(), silence = now - peer->second.lastHeardTime;
    const bool wasInterrupted = silence > longestOrdinarySilence;
    if (wasInterrupted) peer->second.caughtUpTime = now + silence;  // what was delayed arrives by then
    peer->second.lastHeardTime = now;
    Room* room = peer->second.room;
    const bool isMaster = room && room->master == peer->second.actor;
    if (isMaster) room->callsMissedByMaster.clear();  // his line works, so he has received them
    try {
        if (bytes.size() > maxMessageBytes) Fail("the message is too long");
        Reader in(bytes);
        Handle(peerId, peer->second, in);
    } catch (const Failure& failure) {
        Log("room service: player " + std::to_string(peerId) + " is dropped, as " + failure.what());
        Drop(peerId);
    }
}

void RoomServerCore::Drop(int peerId) {
    Disconnect(peerId);
    outgoing.push_back({.peer = peerId, .bytes = "", .drop = true});
}
void RoomServerCore::Disconnect(int peerId) {
    auto peer = peers.find(peerId);
    if (peer == peers.end()) return;
    Leave(peerId, peer->second);
    peers.erase(peer);
}

RoomServerCore::Peer* RoomServerCore::PeerOf(Room& room, int actor) {
    for (int peerId : room.peers)
        if (peers[peerId].actor == actor) return &peers[peerId];
    return nullptr;
}

void RoomServerCore::RelayToAll(Room& room, const std::string& bytes) {
    for (int peerId : room.peers) outgoing.push_back({peerId, bytes});
}
void RoomServerCore::RelayToOthers(Room& room, int exceptPeer, const std::string& bytes, bool reliable) {
    for (int peerId : room.peers)
        if (peerId != exceptPeer) outgoing.push_back({peerId, bytes, reliable});
}
void RoomServerCore::RelayToActor(Room& room, int actor, const std::string& bytes) {
    for (int peerId : room.peers)
        if (peers[peerId].actor == actor) outgoing.push_back({peerId, bytes});
}

Writer RoomServerCore::RoomList() const {
    Writer message = Message(From::RoomList);
    std::vector<const Room*> seen;
    for (auto& [name, room] : rooms)
        if (room->options.visible) seen.push_back(room.get());
    message.Int(int(seen.size()));
    for (auto* room : seen) {
        Props props;
        for (auto& name : room->options.lobbyProps)
            if (auto* value = FindProp(room->options.props, name)) props.emplace_back(name, *value);
        if (SizeOf(props) > maxListedPropsBytes) props.clear();
        message.Text(room->name);
        message.Int(int(room->peers.size()));
        message.Int(room->options.limit);
        message.Put(props);
    }
    return message;
}

// Disconnects peers after a long silence. A silent master is replaced much sooner, as everybody's monsters stand still
// without him.
void RoomServerCore::DropSilentPeers() {
    const double now = clock();
    std::vector<int> silent;
    for (auto& [peerId, peer] : peers)
        if (now - peer.lastHeardTime > connectionTimeoutSeconds) silent.push_back(peerId);
    for (int peerId : silent) Drop(peerId);
    for (auto& [name, room] : rooms) ReplaceSilentMaster(*room);
}

// If the room's master is silent, the player who has been there longest follows him. He has the lowest number.
void RoomServerCore::ReplaceSilentMaster(Room& room) {
    const double now = clock();
    const Peer* master = PeerOf(room, room.master);
    if (!master || now - master->lastHeardTime < masterReplacedAfterSilentSeconds) return;
    int nextMaster = 0;  // 0: all are silent
    for (int peerId : room.peers) {
        const Peer& peer = peers[peerId];
        const bool isSilent = now - peer.lastHeardTime >= interruptedAfterSilentSeconds;
        const bool cameEarlier = !nextMaster || peer.actor < nextMaster;
        if (!isSilent && cameEarlier) nextMaster = peer.actor;
    }
    if (nextMaster) SetMaster(room, nextMaster);
}

void RoomServerCore::SetMaster(Room& room, int actor) {
    room.master = actor;
    Writer out = Message(From::Master);
    out.Int(actor);
    RelayToAll(room, out.bytes);
    ResendCallsToMaster(room);
}

// Sends the new master the calls that the last one may not have received.
void RoomServerCore::ResendCallsToMaster(Room& room) {
    for (auto& call : std::exchange(room.callsMissedByMaster, {})) RelayToActor(room, room.master, call);
}

void RoomServerCore::Flush() {
    DropSilentPeers();
    constexpr std::size_t crowd = 50;  // with more players, a list after each join would hold up the next ones
    constexpr double pauseInCrowd = .5;
    const double now = clock();
    const bool mustWait = peers.size() > crowd && now - roomListSentTime < pauseInCrowd;
    if (!roomListChanged || mustWait) return;
    roomListChanged = false;
    roomListSentTime = now;
    Writer list = RoomList();
    for (auto& [peerId, peer] : peers)
        if (peer.hasGreeted) Send(peerId, list);
}

// Players who have met in "room-7" fight in "room-7_<id>". Anybody else there could name the winner.
bool RoomServerCore::IsStrangersMatch(const Peer& peer, const std::string& room) const {
    auto end = room.find('_');
    const bool isMatch =
        room.starts_with("room-") && end != room.npos && room.find_first_not_of("0123456789", end + 1) == room.npos;
    if (!isMatch) return false;
    const bool metBeforeRestart = std::atoi(room.c_str() + std::strlen("room-")) <= numberAtStart;
    if (metBeforeRestart) return false;  // nobody knows any more who they were
    auto ownMatch = matchOfPlayer.find(peer.name);
    return ownMatch == matchOfPlayer.end() || ownMatch->second != room.substr(0, end);
}

// A player whose connection was lost comes back while the service still waits for the old one. That one does not count:
// otherwise it would keep him out of a full room.
bool RoomServerCore::IsFullFor(const Peer& peer, const Room& room) const {
    auto isOther = [&](int peerId) { return peer.name.empty() || peers.at(peerId).name != peer.name; };
    return room.options.limit > 0 && std::ranges::count_if(room.peers, isOther) >= room.options.limit;
}

// Returns a room that has the wanted props, and a place for the player; null if there is none.
RoomServerCore::Room* RoomServerCore::FindRandomRoom(const Peer& peer, const Props& wanted) {
    for (auto& [name, room] : rooms) {
        auto hasProp = [&](auto& prop) {
            const Value* value = FindProp(room->options.props, prop.first);
            return value && *value == prop.second;
        };
        const bool isOpen = room->options.visible && room->options.open && !IsFullFor(peer, *room);
        if (isOpen && std::ranges::all_of(wanted, hasProp)) return room.get();
    }
    return nullptr;
}

RoomServerCore::Room& RoomServerCore::MakeRoom(std::string name, RoomOptions options) {
    const bool isPublic = !name.empty();  // other players know the name, too
    if (isPublic) options.open = options.visible = true;
    while (name.empty() || rooms.contains(name)) {
        lastRoomNumber++;
        name = "room-" + std::to_string(lastRoomNumber);
    }
    auto& room = rooms[name] = std::make_unique<Room>();
    room->name = name;
    room->options = std::move(options);
    room->isPublic = isPublic;
    return *room;
}

struct RoomServerCore::JoinRequest {
    JoinKind kind;
    std::string room;     // "": the service chooses a name
    RoomOptions options;  // if the room is new; for JoinKind::Random, the props that the room must have
};
struct RoomServerCore::JoinRefusal {  // games know these codes and texts
    int code;
    const char* text;
};

// Also reads the player's props.
RoomServerCore::JoinRequest RoomServerCore::ReadJoinRequest(Peer& peer, Reader& in) {
    JoinRequest request;
    request.kind = JoinKind(in.Byte());
    request.room = in.Text();
    if (request.room.size() > maxNameBytes) Fail("its room's name is too long");
    request.options = ReadOptions(in);
    peer.props = in.PropList();
    CheckSize(peer.props, maxPlayerPropsBytes);
    CheckSize(request.options.props, maxRoomPropsBytes);
    return request;
}

// Returns the room that exists already; null if there is none.
RoomServerCore::Room* RoomServerCore::FindRequestedRoom(const Peer& peer, const JoinRequest& request) {
    if (request.kind == JoinKind::Random) return FindRandomRoom(peer, request.options.props);
    auto found = rooms.find(request.room);
    return found == rooms.end() ? nullptr : found->second.get();
}

// Returns why the player can't join; nothing if he can, unless the room is full. `room` null: it does not exist yet.
std::optional<RoomServerCore::JoinRefusal> RoomServerCore::ReasonNotToJoin(const Peer& peer, const JoinRequest& request,
                                                                           const Room* room) const {
    if (peer.room) return JoinRefusal{1, "Already in a room"};
    if (!room && request.kind == JoinKind::Random) return JoinRefusal{32760, "No match found"};
    if (!room && request.kind == JoinKind::Join) return JoinRefusal{32758, "Game does not exist"};
    if (room && request.kind == JoinKind::Create)
        return JoinRefusal{32766, "A game with the specified id already exist."};
    const bool isOpen = !room || room->options.open;
    const bool isAllowed = !mayEnter || mayEnter(request.room, peer.name);
    if (!isOpen || !isAllowed || IsStrangersMatch(peer, request.room)) return JoinRefusal{32764, "Game closed"};
    return {};
}

// The limit of a public room grows to the largest that a player asks for. Otherwise, whoever makes the village's room
// could leave no place in it.
void RoomServerCore::RaiseLimit(Room& room, const JoinRequest& request) {
    constexpr int unlimited = 0;
    const bool canGrow = room.isPublic && room.options.limit > 0 && request.kind == JoinKind::JoinOrCreate;
    if (!canGrow) return;
    const int wantedLimit = request.options.limit;
    room.options.limit = wantedLimit > 0 ? std::max(room.options.limit, wantedLimit) : unlimited;
}

void RoomServerCore::SendJoinRefusal(int peerId, JoinKind kind, JoinRefusal refusal) {
    Writer message = Message(From::JoinFailed);
    message.Byte(std::uint8_t(kind));
    message.Int(refusal.code);
    message.Text(refusal.text);
    Send(peerId, message);
}

void RoomServerCore::Join(int peerId, Peer& peer, Reader& in) {
    const JoinRequest request = ReadJoinRequest(peer, in);
    Room* room = FindRequestedRoom(peer, request);
    if (auto refusal = ReasonNotToJoin(peer, request, room)) return SendJoinRefusal(peerId, request.kind, *refusal);
    if (!room) return Enter(peerId, peer, MakeRoom(request.room, request.options));
    RaiseLimit(*room, request);
    if (IsFullFor(peer, *room)) return SendJoinRefusal(peerId, request.kind, {32765, "Game full"});
    Enter(peerId, peer, *room);
}

// Tells the others in the room who comes.
void RoomServerCore::AnnounceArrival(Room& room, const Peer& newcomer) {
    Writer message = Message(From::PlayerJoined);
    message.Int(newcomer.actor);
    message.Text(newcomer.name);
    message.Put(newcomer.props);
    RelayToAll(room, message.bytes);
}

// Tells a player who has entered everything about the room: its options, its players, and what is kept in it.
void RoomServerCore::SendRoom(int peerId, const Room& room) {
    Writer message = Message(From::Joined);
    message.Int(peers[peerId].actor);
    message.Text(room.name);
    message.Int(room.options.limit);
    message.Put(room.options.props);
    message.Byte(room.options.open);
    message.Byte(room.options.visible);
    message.Int(room.master);
    message.Int(int(room.peers.size()));
    for (int playerInRoom : room.peers) {
        const Peer& player = peers[playerInRoom];
        message.Int(player.actor);
        message.Text(player.name);
        message.Put(player.props);
    }
    Send(peerId, message);
    for (auto& entry : room.log.entries) outgoing.push_back({peerId, entry.bytes});
}

void RoomServerCore::Enter(int peerId, Peer& peer, Room& room) {
    const bool beginsAnew = room.IsStanding() && room.peers.empty();
    if (beginsAnew) {
        room.options = room.begin();
        if (onStandingRoomBegun) onStandingRoomBegun(room.name, room.options.props);
    }
    peer.room = &room;
    room.lastActorNumber++;
    peer.actor = room.lastActorNumber;
    if (room.IsMatch()) matchOfPlayer[peer.name] = room.name;
    AnnounceArrival(room, peer);
    room.peers.push_back(peerId);  // only now, as the announcement is for the others
    if (!room.master) room.master = peer.actor;
    SendRoom(peerId, room);
    roomListChanged = true;
}

// Returns the number of the player who has been there longest: it is the lowest. 0: nobody is there.
int RoomServerCore::LongestPresentActor(const Room& room) {
    int lowest = 0;
    for (int peerId : room.peers) {
        const int actor = peers[peerId].actor;
        if (!lowest || actor < lowest) lowest = actor;
    }
    return lowest;
}

void RoomServerCore::Leave(int peerId, Peer& peer) {
    if (!peer.room) return;
    Room& room = *peer.room;
    std::erase(room.peers, peerId);
    room.log.RemovePlayer(peer.actor);
    const bool wasMaster = room.master == peer.actor;
    if (wasMaster) room.master = LongestPresentActor(room);
    Writer message = Message(From::PlayerLeft);
    message.Int(peer.actor);
    message.Int(room.master);
    RelayToAll(room, message.bytes);
    if (wasMaster) ResendCallsToMaster(room);
    peer.room = nullptr;
    peer.actor = 0;
    if (room.peers.empty()) CloseEmptyRoom(room);
    roomListChanged = true;
}

// Forgets what was kept in the room, and the room itself unless it is a standing one.
void RoomServerCore::CloseEmptyRoom(Room& room) {
    room.log.entries.clear();
    const std::string name = room.name;  // a copy, as the room's own name goes with it
    if (!room.IsStanding()) rooms.erase(name);
}

bool RoomServerCore::OwnsView(const Room& room, const Peer& peer, int view) const {
    if (view > 0 && view <= maxSceneObjectId) return room.master == peer.actor;  // the object was placed in the scene
    auto* object = room.log.FindObject(view);
    if (!object) return false;
    const int owner = object->belongsToRoom ? room.master : object->actor;
    return owner == peer.actor;
}

// An object needs an id for itself and for each of its parts, from `view` on. Each player has a range of ids.
void RoomServerCore::CheckIdsOfNewObject(const Room& room, const Peer& peer, int view, int idCount) {
    const int idInRange = view % idsPerActor;
    const bool isInOwnRange = view / idsPerActor == peer.actor && idInRange >= 1;
    const bool endsInRange = idCount >= 1 && idCount <= idsPerActor - idInRange;
    if (!isInOwnRange || !endsInRange) Fail("it made an object with an id that is not its own");
    const bool isTaken = std::ranges::any_of(room.log.entries, [view, idCount](const RoomLog::Entry& entry) {
        return entry.isObject && entry.view < view + idCount && view < entry.view + entry.idCount;
    });
    if (isTaken) Fail("it made an object with an id that is taken");
}

// A player's game has made an object. Tells the others, and keeps it for players who come later.
void RoomServerCore::Instantiate(int peerId, Peer& peer, Reader& in) {
    Room& room = *peer.room;
    const std::string content(in.PeekRest());
    const bool belongsToRoom = in.Byte();
    const int view = in.Int(), idCount = in.Int();  // the id of the object; one more for each of its parts
    // The rest is read only to check it, because every game will read it. Reading throws if it is damaged.
    in.Text();       // name of the template
    in.OneValue();   // position
    in.OneValue();   // rotation
    in.ValueList();  // what the new object is told
    CheckIdsOfNewObject(room, peer, view, idCount);
    const bool wasMasterUntilNow = belongsToRoom && room.master != peer.actor;
    if (wasMasterUntilNow)
        return SendDestroyed(peerId, view);  // only the master makes such objects: his game removes it
    Writer out = Message(From::Instantiated);
    out.Int(peer.actor);
    out.bytes += content;
    room.log.entries.push_back({.actor = peer.actor,
                                .view = view,
                                .idCount = idCount,
                                .isObject = true,
                                .belongsToRoom = belongsToRoom,
                                .bytes = out.bytes});
    CheckKept(room.log, peer.actor);
    RelayToOthers(room, peerId, out.bytes);
}

void RoomServerCore::SendDestroyed(int peerId, int view) {
    Writer out = Message(From::Destroyed);
    out.Int(view);
    Send(peerId, out);
}

void RoomServerCore::Destroy(int peerId, Peer& peer, int view) {
    Room& room = *peer.room;
    if (!OwnsView(room, peer, view)) {
        // Another player has just become the master. The sender has already removed the object in his game, so he gets
        // it again.
        if (auto* object = room.log.FindObject(view))
            for (auto& entry : room.log.entries)
                if (object->ContainsId(entry.view)) outgoing.push_back({peerId, entry.bytes});
        return;
    }
    room.log.RemoveObject(view);
    Writer out = Message(From::Destroyed);
    out.Int(view);
    RelayToOthers(room, peerId, out.bytes);
}

// A player's game calls a function of an object in the others' games. Buffered calls also reach players who come later.
void RoomServerCore::Call(int peerId, Peer& peer, Reader& in) {
    Room& room = *peer.room;
    const int view = in.Int();  // the object's id
    const std::string name = in.Text();
    const auto target = Target(in.Byte());
    const int chosenReceiver = in.Int();  // only for Target::One
    const bool isBuffered = target == Target::AllBuffered || target == Target::OthersBuffered;
    Writer out = Message(From::Call);
    out.Byte(std::uint8_t((isBuffered ? Buffered : 0) | (OwnsView(room, peer, view) ? ByOwner : 0)));
    out.Int(peer.actor);
    out.Int(view);
    out.Text(name);
    out.Put(in.ValueList());
    const bool isSceneObject = view <= maxSceneObjectId;  // placed in the scene, so it is always there
    const bool isObjectThere = isSceneObject || room.log.FindObject(view);
    if (isBuffered && isObjectThere) {
        room.log.entries.push_back({.actor = peer.actor, .view = view, .call = name, .bytes = out.bytes});
        CheckKept(room.log, peer.actor);
    }
    if (target == Target::Master)
        RelayToMaster(room, out.bytes);
    else if (target != Target::One)
        RelayToOthers(room, peerId, out.bytes);  // if all are meant, the sender's game has already run the call itself
    else if (chosenReceiver != peer.actor)
        RelayToActor(room, chosenReceiver, out.bytes);
}

// The master gets his own calls, too: when he has heard nothing for 2 s, he sends them as if another were the master.
// If nobody has replaced him, they come back to him.
void RoomServerCore::RelayToMaster(Room& room, const std::string& call) {
    room.callsMissedByMaster.push_back(call);  // until his line is known to work
    RelayToActor(room, room.master, call);
}

void RoomServerCore::Name(Peer& peer, Reader& in) {
    std::string name = in.Text(), proof = in.AtEnd() ? "" : in.Text();
    if (name.size() > maxNameBytes) Fail("its name is too long");
    const bool isHis = !mayUseName || name.empty() || mayUseName(proof, name);
    peer.name = isHis ? name : "";
    if (isHis || peer.hasLied) return;
    peer.hasLied = true;  // one line is enough
    Log("room service: somebody calls himself " + name + ", who is another player");
}

static Writer RoomPropsMessage(int sender, const Props& props) {
    Writer message = Message(From::RoomProps);
    message.Int(sender);
    message.Put(props);
    return message;
}

void RoomServerCore::ChangeRoomProps(int peerId, Peer& peer, const Props& changes) {
    Room& room = *peer.room;
    const bool isAllowed = !room.IsStanding() || room.master == peer.actor;
    if (!isAllowed) return RefuseRoomProps(peerId, peer, changes);
    const Writer message = RoomPropsMessage(peer.actor, changes);
    Props merged = room.options.props;
    MergeProps(merged, changes);
    CheckSize(merged, maxRoomPropsBytes);
    room.options.props = std::move(merged);
    roomListChanged = true;
    RelayToAll(room, message.bytes);  // to the sender too: all see the changes in one order
    if (room.IsStanding() && onStandingRoomChanged) onStandingRoomChanged(room.name);
}

// The player first gets his own change back, because his game waits for it, and then the values that are still valid.
void RoomServerCore::RefuseRoomProps(int peerId, const Peer& peer, const Props& changes) {
    constexpr int fromService = 0;  // instead of a player's number
    Props validValues = changes;
    for (auto& [name, value] : validValues) {
        auto* valid = FindProp(peer.room->options.props, name);
        value = valid ? *valid : Value();
    }
    Send(peerId, RoomPropsMessage(peer.actor, changes));
    Send(peerId, RoomPropsMessage(fromService, validValues));
}

void RoomServerCore::Greet(int peerId, Peer& peer, Reader& in) {
    peer.version = in.Text();
    peer.hasGreeted = true;
    Name(peer, in);
    Send(peerId, Message(From::Welcome));
    Send(peerId, RoomList());
}

void RoomServerCore::ReturnSignOfLife(int peerId, Reader& in) {
    Writer out = Message(From::Sign);
    out.Int(in.Int());
    Send(peerId, out);
}

void RoomServerCore::SendNameToOthers(int peerId, const Peer& peer) {
    Writer out = Message(From::PlayerName);
    out.Int(peer.actor);
    out.Text(peer.name);
    RelayToOthers(*peer.room, peerId, out.bytes);
}

void RoomServerCore::ChangePlayerProps(int peerId, Peer& peer, Reader& in) {
    peer.props = in.PropList();
    CheckSize(peer.props, maxPlayerPropsBytes);
    Writer out = Message(From::PlayerProps);
    out.Int(peer.actor);
    out.Put(peer.props);
    RelayToOthers(*peer.room, peerId, out.bytes);
}

// Opens or closes a room where strangers meet. All other rooms stay open.
void RoomServerCore::ChangeRoomFlags(int peerId, Room& room, Reader& in) {
    const bool open = in.Byte(), visible = in.Byte();
    if (room.IsMatch()) {
        room.options.open = open;
        room.options.visible = visible;
    }
    Writer out = Message(From::RoomFlags);
    out.Byte(room.options.open);
    out.Byte(room.options.visible);
    if (!room.IsMatch()) return Send(peerId, out);  // tells the sender's game that nothing has changed
    roomListChanged = true;
    RelayToOthers(room, peerId, out.bytes);
}

// Makes another player the master. The master himself may do that, and the leader of the party that plays there.
void RoomServerCore::ChooseMaster(const Peer& peer, int actor) {
    Room& room = *peer.room;
    const bool isAllowed = room.master == peer.actor || (leadsParty && leadsParty(room.name, peer.name));
    if (isAllowed && PeerOf(room, actor)) SetMaster(room, actor);
}

// The leader empties his party's room for the next fight. Anywhere else, everybody would lose his character.
void RoomServerCore::DestroyAll(int peerId, const Peer& peer) {
    Room& room = *peer.room;
    const bool isPartysRoom = !leadsParty || leadsParty(room.name, peer.name);
    if (room.master != peer.actor || !isPartysRoom) return;
    room.log.entries.clear();
    RelayToOthers(room, peerId, Message(From::DestroyedAll).bytes);
}

// Removes the buffered calls with this name, or with any name if it is "": the sender's own calls on any object, or
// everybody's calls on an object that the sender owns.
void RoomServerCore::RemoveBufferedCalls(int peerId, const Peer& peer, Reader& in) {
    constexpr int everybody = 0;
    Room& room = *peer.room;
    const int view = in.Int();
    const std::string name = in.Text();
    const int sender = view && OwnsView(room, peer, view) ? everybody : peer.actor;
    room.log.RemoveBufferedCalls(view, name, sender);
    Writer out = Message(From::BufferedCallsRemoved);
    out.Int(view);
    out.Text(name);
    out.Int(sender);
    RelayToOthers(room, peerId, out.bytes);
}

// Passes on changed values of an object that the sender owns.
void RoomServerCore::RelayStream(int peerId, const Peer& peer, From kind, Reader& in) {
    const int view = in.Int();
    if (!OwnsView(*peer.room, peer, view)) return;
    const bool mustArrive = kind == From::StreamBase;  // later messages build on it
    Writer out = Message(kind);
    out.Int(view);
    out.bytes += in.PeekRest();
    RelayToOthers(*peer.room, peerId, out.bytes, mustArrive);
}

void RoomServerCore::Handle(int peerId, Peer& peer, Reader& in) {
    const auto kind = To(in.Byte());
    if (kind == To::Hello) return Greet(peerId, peer, in);
    if (!peer.hasGreeted) Fail("it has not said hello");
    if (kind == To::Sign) return ReturnSignOfLife(peerId, in);
    if (kind == To::Join) return Join(peerId, peer, in);
    if (kind == To::PlayerName) Name(peer, in);  // also outside of rooms
    const bool isTooLate = !peer.room;           // it was on its way when the player left his room
    if (!isTooLate) HandleInRoom(peerId, peer, kind, in);
}

void RoomServerCore::HandleInRoom(int peerId, Peer& peer, To kind, Reader& in) {
    switch (kind) {
        case To::Leave:
            Leave(peerId, peer);
            return Send(peerId, Message(From::Left));
        case To::PlayerName:
            return SendNameToOthers(peerId, peer);
        case To::PlayerProps:
            return ChangePlayerProps(peerId, peer, in);
        case To::RoomProps:
            return ChangeRoomProps(peerId, peer, in.PropList());
        case To::RoomFlags:
            return ChangeRoomFlags(peerId, *peer.room, in);
        case To::SetMaster:
            return ChooseMaster(peer, in.Int());
        case To::Call:
            return Call(peerId, peer, in);
        case To::Instantiate:
            return Instantiate(peerId, peer, in);
        case To::Destroy:
            return Destroy(peerId, peer, in.Int());
        case To::DestroyAll:
            return DestroyAll(peerId, peer);
        case To::RemoveBufferedCalls:
            return RemoveBufferedCalls(peerId, peer, in);
        case To::Stream:
            return RelayStream(peerId, peer, From::Stream, in);
        case To::StreamBase:
            return RelayStream(peerId, peer, From::StreamBase, in);
        default:
            Fail("it sent a message of no known kind");
    }
}

}  // namespace sandbox
