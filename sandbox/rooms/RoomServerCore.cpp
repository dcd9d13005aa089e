#include "sandbox/rooms/RoomServerCore.h"

namespace sandbox {

using namespace engine;
using namespace engine::roomwire;

static Writer Message(From kind) {
    Writer message;
    message.Byte(std::uint8_t(kind));
    return message;
}

static RoomOptions ReadOptions(Reader& in) {
    RoomOptions options;
    options.visible = in.Byte(), options.open = in.Byte(), options.limit = in.Int(), options.props = in.Table();
    for (int count = in.Int(); count > 0; count--) options.listed.push_back(in.Text());
    return options;
}

void RoomServerCore::AddStandingRoom(const std::string& name, RoomOptions options) {
    auto room = std::make_unique<Room>();
    room->name = name, room->options = std::move(options), room->standing = true;
    rooms[name] = std::move(room);
}

int RoomServerCore::Connect() {
    peers[++lastPeer];
    return lastPeer;
}

void RoomServerCore::Receive(int id, std::string_view bytes) {
    auto peer = peers.find(id);
    if (peer == peers.end()) return;
    try {
        if (bytes.size() > largestFrame) Fail("the message is too long");
        Reader in(bytes);
        Handle(id, peer->second, in);
    } catch (const Failure& failure) {
        Log("room service: player " + std::to_string(id) + " is dropped, as " + failure.what());
        Disconnect(id);
        outgoing.push_back({id, "", true, true});
    }
}

void RoomServerCore::Disconnect(int id) {
    auto peer = peers.find(id);
    if (peer == peers.end()) return;
    Leave(id, peer->second);
    peers.erase(peer);
}

RoomServerCore::Peer* RoomServerCore::PeerOf(Room& room, int actor) {
    for (int id : room.peers)
        if (peers[id].actor == actor) return &peers[id];
    return nullptr;
}

void RoomServerCore::Relay(Room& room, int but, const std::string& bytes, bool reliable) {
    for (int id : room.peers)
        if (id != but) outgoing.push_back({id, bytes, reliable});
}

Writer RoomServerCore::RoomList() const {
    Writer message = Message(From::RoomList);
    std::vector<const Room*> seen;
    for (auto& [name, room] : rooms)
        if (room->options.visible) seen.push_back(room.get());
    message.Int(int(seen.size()));
    for (auto* room : seen) {
        Props props;
        for (auto& name : room->options.listed)
            if (auto* value = FindProp(room->options.props, name)) props.emplace_back(name, *value);
        message.Text(room->name), message.Int(int(room->peers.size())), message.Int(room->options.limit),
            message.Put(props);
    }
    return message;
}

void RoomServerCore::Flush() {
    if (!std::exchange(listChanged, false)) return;
    Writer list = RoomList();
    for (auto& [id, peer] : peers)
        if (peer.greeted) Send(id, list);
}

void RoomServerCore::Join(int id, Peer& peer, Reader& in) {
    auto kind = JoinKind(in.Byte());
    std::string name = in.Text();
    RoomOptions options = ReadOptions(in);
    peer.props = in.Table();
    auto refuse = [&](int code, const char* text) {
        Writer message = Message(From::JoinFailed);
        message.Byte(std::uint8_t(kind)), message.Int(code), message.Text(text);
        Send(id, message);
    };
    if (peer.room) return refuse(1, "Already in a room");
    auto full = [](const Room& room) { return room.options.limit > 0 && int(room.peers.size()) >= room.options.limit; };
    Room* room = nullptr;
    if (kind == JoinKind::Random) {
        for (auto& [key, one] : rooms) {
            bool fits = one->options.visible && one->options.open && !full(*one);
            for (auto& [prop, value] : options.props) {
                auto* held = FindProp(one->options.props, prop);
                fits = fits && held && *held == value;
            }
            if (fits && !room) room = one.get();
        }
        if (!room) return refuse(32760, "No match found");
    } else if (auto found = name.empty() ? rooms.end() : rooms.find(name); found != rooms.end())
        room = found->second.get();
    if (room && kind == JoinKind::Create) return refuse(32766, "A game with the specified id already exist.");
    if (!room && kind == JoinKind::Join) return refuse(32758, "Game does not exist");
    if (room && !room->options.open) return refuse(32764, "Game closed");
    if (room && full(*room)) return refuse(32765, "Game full");
    if (!room) {
        while (name.empty() || rooms.count(name)) name = "room-" + std::to_string(++lastName);
        auto made = std::make_unique<Room>();
        made->name = name, made->options = std::move(options);
        room = (rooms[name] = std::move(made)).get();
    }
    Enter(id, peer, *room);
}

void RoomServerCore::Enter(int id, Peer& peer, Room& room) {
    peer.room = &room, peer.actor = ++room.lastActor;
    Writer arrival = Message(From::PlayerJoined);
    arrival.Int(peer.actor), arrival.Text(peer.name), arrival.Put(peer.props);
    Relay(room, 0, arrival.bytes);
    room.peers.push_back(id);
    if (!room.master) room.master = peer.actor;
    Writer message = Message(From::Joined);
    message.Int(peer.actor), message.Text(room.name), message.Int(room.options.limit), message.Put(room.options.props);
    message.Byte(room.options.open), message.Byte(room.options.visible), message.Int(room.master);
    message.Int(int(room.peers.size()));
    for (int other : room.peers)
        message.Int(peers[other].actor), message.Text(peers[other].name), message.Put(peers[other].props);
    Send(id, message);
    for (auto& entry : room.log) outgoing.push_back({id, entry.bytes, true});
    listChanged = true;
}

void RoomServerCore::Leave(int id, Peer& peer) {
    if (!peer.room) return;
    Room& room = *peer.room;
    std::erase(room.peers, id);
    // Its objects go with it, and the calls kept on them; what it said about the room's own objects stays.
    std::vector<std::pair<int, int>> gone;
    for (auto& entry : room.log)
        if (entry.isObject && entry.actor == peer.actor && !entry.ofRoom)
            gone.emplace_back(entry.view, entry.view + entry.span);
    std::erase_if(room.log, [&](auto& entry) {
        return std::any_of(gone.begin(), gone.end(),
                           [&](auto& ids) { return entry.view >= ids.first && entry.view < ids.second; });
    });
    Writer message = Message(From::PlayerLeft);
    message.Int(peer.actor);
    Relay(room, 0, message.bytes);
    if (room.master == peer.actor) {
        room.master = 0;
        for (int other : room.peers)
            room.master = room.master ? std::min(room.master, peers[other].actor) : peers[other].actor;
        Writer master = Message(From::Master);
        master.Int(room.master);
        Relay(room, 0, master.bytes);
    }
    peer.room = nullptr, peer.actor = 0;
    if (room.peers.empty()) {
        room.log.clear();
        if (!room.standing) rooms.erase(std::string(room.name));
    }
    listChanged = true;
}

// Ids carry the actor who made the object; the room's own objects are the master's.
bool RoomServerCore::Owns(const Room& room, const Peer& peer, int view) const {
    for (auto& entry : room.log)
        if (entry.isObject && entry.view == view)
            return entry.ofRoom ? room.master == peer.actor : entry.actor == peer.actor;
    return view > 0 && view < 1000 && room.master == peer.actor;  // placed in the scene
}

void RoomServerCore::Handle(int id, Peer& peer, Reader& in) {
    auto kind = To(in.Byte());
    if (kind == To::Hello) {
        peer.version = in.Text(), peer.name = in.Text(), peer.greeted = true;
        Send(id, Message(From::Welcome));
        return Send(id, RoomList());
    }
    if (!peer.greeted) Fail("it has not said hello");
    if (kind == To::Join) return Join(id, peer, in);
    if (kind == To::PlayerName) peer.name = in.Text();
    if (!peer.room) return;  // what was on its way when the room was left
    Room& room = *peer.room;
    switch (kind) {
        case To::Leave:
            Leave(id, peer);
            return Send(id, Message(From::Left));
        case To::PlayerName: {
            Writer out = Message(From::PlayerName);
            out.Int(peer.actor), out.Text(peer.name);
            return Relay(room, id, out.bytes);
        }
        case To::PlayerProps: {
            peer.props = in.Table();
            Writer out = Message(From::PlayerProps);
            out.Int(peer.actor), out.Put(peer.props);
            return Relay(room, id, out.bytes);
        }
        case To::RoomProps: {
            Props changes = in.Table();
            MergeProps(room.options.props, changes);
            Writer out = Message(From::RoomProps);
            out.Put(changes);
            listChanged = true;
            return Relay(room, id, out.bytes);
        }
        case To::RoomFlags: {
            room.options.open = in.Byte(), room.options.visible = in.Byte();
            Writer out = Message(From::RoomFlags);
            out.Byte(room.options.open), out.Byte(room.options.visible);
            listChanged = true;
            return Relay(room, id, out.bytes);
        }
        case To::SetMaster: {
            int actor = in.Int();
            if (!PeerOf(room, actor)) return;
            room.master = actor;
            Writer out = Message(From::Master);
            out.Int(actor);
            return Relay(room, 0, out.bytes);
        }
        case To::Call: {
            int view = in.Int();
            std::string name = in.Text();
            auto target = Target(in.Byte());
            int actor = in.Int();
            Writer out = Message(From::Call);
            bool kept = target == Target::AllBuffered || target == Target::OthersBuffered;
            out.Byte(kept), out.Int(peer.actor), out.Int(view), out.Text(name), out.Put(in.Many());
            if (kept) room.log.push_back({peer.actor, view, 1, false, false, name, out.bytes});
            if (target == Target::Master) actor = room.master;
            if (target != Target::Master && target != Target::One) return Relay(room, id, out.bytes);
            for (int other : room.peers)
                if (peers[other].actor == actor && other != id) outgoing.push_back({other, out.bytes, true});
            return;
        }
        case To::Instantiate: {
            bool ofRoom = in.Byte();
            int view = in.Int(), span = in.Int();  // the root's id; those below it follow
            if (span < 1 || span > 1000) Fail("it made an object of a wrong size");
            if (ofRoom ? room.master != peer.actor : view / 100000 != peer.actor)
                return Log("room service: an object was refused, as it is not the sender's to make");
            for (auto& entry : room.log)
                if (entry.isObject && entry.view == view)
                    return Log("room service: an object was refused, as its id is taken");
            Writer out = Message(From::Instantiated);
            out.Int(peer.actor), out.Byte(ofRoom), out.Int(view), out.Int(span);
            out.bytes += in.Rest();
            Reader rest(in.Rest());  // it must be whole, as everybody will read it
            rest.Text(), rest.One(), rest.One(), rest.Many();
            room.log.push_back({peer.actor, view, span, true, ofRoom, "", out.bytes});
            return Relay(room, id, out.bytes);
        }
        case To::Destroy: {
            int view = in.Int();
            if (!Owns(room, peer, view))
                return Log("room service: an object stays, as it is not the sender's to destroy");
            int span = 1;
            for (auto& entry : room.log)
                if (entry.isObject && entry.view == view) span = entry.span;
            std::erase_if(room.log, [&](auto& entry) { return entry.view >= view && entry.view < view + span; });
            Writer out = Message(From::Destroyed);
            out.Int(view);
            return Relay(room, id, out.bytes);
        }
        case To::DestroyAll:
            if (room.master != peer.actor) return;
            room.log.clear();
            return Relay(room, id, Message(From::DestroyedAll).bytes);
        case To::RemoveCalls: {  // its own on everything, or all on one view; of one name, if that is given
            int view = in.Int();
            std::string name = in.Text();
            bool mine = view == 0 || !Owns(room, peer, view);
            std::erase_if(room.log, [&](auto& entry) {
                return !entry.isObject && (view == 0 || entry.view == view) && (!mine || entry.actor == peer.actor) &&
                       (name.empty() || entry.call == name);
            });
            return;
        }
        case To::Stream: {
            int view = in.Int();
            if (!Owns(room, peer, view)) return;
            Writer out = Message(From::Stream);
            out.Int(view);
            out.bytes += in.Rest();
            return Relay(room, id, out.bytes, false);
        }
        default:
            Fail("it sent a message of no known kind");
    }
}

}  // namespace sandbox
