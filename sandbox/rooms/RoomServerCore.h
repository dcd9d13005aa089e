// The room service without sockets: messages in, messages out. It knows rooms and players, nothing of the game.
#pragma once
#include <ctime>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "engine/net/rooms/RoomLog.h"
#include "engine/net/rooms/RoomWire.h"

namespace sandbox {

class RoomServerCore {
public:
    RoomServerCore();
    struct OutgoingMessage {
        int peer;
        std::string bytes;
        bool isReliable = true;
        bool drop = false;  // no message: disconnects the peer at once
    };
    std::deque<OutgoingMessage> outgoing;

    // Adds a room that exists even while it is empty. `begin` returns its options; it is called now, and whenever a
    // player enters the empty room.
    void AddStandingRoom(const std::string& name, std::function<engine::RoomOptions()> begin);
    int Connect();
    void Receive(int peer, std::string_view bytes);  // a bad message disconnects its sender
    void Disconnect(int peer);
    void Flush();  // sends the list of rooms if it has changed; drops silent peers

    std::string RoomOf(const std::string& player) const;  // the room of his latest connection; "": he is in none
    std::vector<std::string> PlayersIn(const std::string& room) const;
    // Whether this player's line is interrupted, or was so a moment ago. Then his last taps may still be on their way.
    bool IsCatchingUp(const std::string& player) const;
    const engine::RoomOptions* Look(const std::string& room) const;
    std::vector<std::string> StandingRooms() const;

    std::function<double()> clock;  // returns seconds; by default those of the machine's clock
    // Whether this player leads the party that plays in the room. He may then choose the room's master, as the master
    // himself may.
    std::function<bool(const std::string& room, const std::string& player)> leadsParty;
    // Whether this player may enter the room. Only members may enter the rooms where a party plays.
    std::function<bool(const std::string& room, const std::string& player)> mayEnter;
    // Whether a player with this proof may use this name. If not, he has no name, and none of the rights of its owner.
    std::function<bool(const std::string& proof, const std::string& name)> mayUseName;
    // For standing rooms, which exist even while they are empty. The first is called when the master has changed the
    // props, the second when a player enters the empty room: it can complete the props.
    std::function<void(const std::string& room)> onStandingRoomChanged;
    std::function<void(const std::string& room, engine::Props& props)> onStandingRoomBegun;

private:
    struct Room {
        std::string name;
        engine::RoomOptions options;
        std::vector<int> peers;  // in the order in which they joined
        int lastActorNumber = 0, master = 0;
        std::function<engine::RoomOptions()> begin;  // only for standing rooms; null: players created the room
        bool isPublic = false;  // a player chose its name, so that others find it, as in the village: it is always open
        bool IsStanding() const { return bool(begin); }
        bool IsMatch() const { return !isPublic && !IsStanding(); }  // strangers meet there, as its name is a number
        engine::RoomLog log;
        std::vector<std::string> callsMissedByMaster;  // the next master gets these calls
    };
    struct Peer {
        std::string name, version;
        engine::Props props;
        Room* room = nullptr;
        int actor = 0;
        bool hasGreeted = false, hasLied = false;  // hasLied: has used a name that is another player's
        double lastHeardTime = 0;
        double caughtUpTime = 0;  // by then all that an interruption has delayed has arrived
    };

    void Handle(int id, Peer& peer, engine::roomwire::Reader& in);
    void HandleInRoom(int id, Peer& peer, engine::roomwire::To kind, engine::roomwire::Reader& in);
    void Greet(int id, Peer& peer, engine::roomwire::Reader& in);
    void ReturnSignOfLife(int id, engine::roomwire::Reader& in);
    struct JoinRequest;
    struct JoinRefusal;
    JoinRequest ReadJoinRequest(Peer& peer, engine::roomwire::Reader& in);
    Room* FindRequestedRoom(const Peer& peer, const JoinRequest& request);
    std::optional<JoinRefusal> ReasonNotToJoin(const Peer& peer, const JoinRequest& request, const Room* room) const;
    void RaiseLimit(Room& room, const JoinRequest& request);
    void SendJoinRefusal(int id, engine::roomwire::JoinKind kind, JoinRefusal refusal);
    void Join(int id, Peer& peer, engine::roomwire::Reader& in);
    bool IsFullFor(const Peer& peer, const Room& room) const;
    Room* FindRandomRoom(const Peer& peer, const engine::Props& wanted);
    Room& MakeRoom(std::string name, engine::RoomOptions options);
    void AnnounceArrival(Room& room, const Peer& newcomer);
    void SendRoom(int id, const Room& room);
    void Enter(int id, Peer& peer, Room& room);
    int LongestPresentActor(const Room& room);
    void Leave(int id, Peer& peer);
    void CloseEmptyRoom(Room& room);
    void DropSilentPeers();
    void ReplaceSilentMaster(Room& room);
    void SetMaster(Room& room, int actor);
    void ResendCallsToMaster(Room& room);
    void Name(Peer& peer, engine::roomwire::Reader& in);
    void SendNameToOthers(int id, const Peer& peer);
    void ChangePlayerProps(int id, Peer& peer, engine::roomwire::Reader& in);
    void ChangeRoomProps(int id, Peer& peer, const engine::Props& changes);
    void RefuseRoomProps(int id, const Peer& peer, const engine::Props& changes);
    void ChangeRoomFlags(int id, Room& room, engine::roomwire::Reader& in);
    void ChooseMaster(const Peer& peer, int actor);
    void RelayToAll(Room& room, const std::string& bytes);
    void RelayToOthers(Room& room, int exceptPeer, const std::string& bytes, bool reliable = true);
    void RelayToActor(Room& room, int actor, const std::string& bytes);
    void RelayToMaster(Room& room, const std::string& call);
    void RelayStream(int id, const Peer& peer, engine::roomwire::From kind, engine::roomwire::Reader& in);
    void Send(int peer, const engine::roomwire::Writer& message) { outgoing.push_back({peer, message.bytes}); }
    void Drop(int peer);  // disconnects it, and gives up what it has not received yet
    Peer* PeerOf(Room& room, int actor);
    bool IsStrangersMatch(const Peer& peer, const std::string& room) const;
    bool OwnsView(const Room& room, const Peer& peer, int view) const;
    void CheckIdsOfNewObject(const Room& room, const Peer& peer, int view, int idCount);
    void Instantiate(int id, Peer& peer, engine::roomwire::Reader& in);
    void SendDestroyed(int id, int view);
    void Destroy(int id, Peer& peer, int view);
    void DestroyAll(int id, const Peer& peer);
    void RemoveBufferedCalls(int id, const Peer& peer, engine::roomwire::Reader& in);
    void Call(int id, Peer& peer, engine::roomwire::Reader& in);
    engine::roomwire::Writer RoomList() const;

    std::map<int, Peer> peers;
    std::map<std::string, std::unique_ptr<Room>> rooms;
    std::map<std::string, std::string> matchOfPlayer;  // the last room without a name of its own that he was in
    // Rooms without a name of their own are numbered. Each start begins above the numbers of the last one.
    const int numberAtStart = int(std::time(nullptr) - 1'750'000'000);
    int lastPeerId = 0, lastRoomNumber = numberAtStart;
    bool roomListChanged = false;
    double roomListSentTime = 0;
};

}  // namespace sandbox
