// Playing together: rooms, the players in them, and objects that everybody sees. Everything runs on the main thread,
// and Poll() calls the receivers.
#pragma once
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <set>

#include "engine/core/Node.h"
#include "engine/net/rooms/RoomLog.h"
#include "engine/net/rooms/RoomStream.h"
#include "engine/net/rooms/RoomTransport.h"
#include "engine/net/rooms/RoomWire.h"

namespace engine {

class RoomClient;
using RoomTarget = roomwire::Target;

struct RoomPlayer {
    int actor = 0;  // the player's number in this room, never used twice there
    std::string name;
    Props props;
    bool isLocal = false, isInactive = false;
};

// Reads the values that a component's WriteStream wrote, in the same order.
class StreamReader {
public:
    explicit StreamReader(const Values& values) : values(values) {}
    Value Next() { return next < values.size() ? values[next++] : Value(); }  // an empty value past the end
    // Throws if the next value has another type, or if none is left. This ends the component's ReadStream.
    template <class T>
    T Next() {
        if (next >= values.size()) Fail("the state of an object ends too early");
        return ConvertExactly<T>(values[next++]);
    }
    template <class T>
    bool Has() const {  // whether a T comes next
        return next < values.size() && std::holds_alternative<T>(values[next]);
    }

private:
    const Values& values;
    std::size_t next = 0;
};
class NetworkView;
// A component of a shared object that sends its state to the copies in other players' games.
class NetworkedComponent {
public:
    virtual ~NetworkedComponent() = default;
    virtual void OnInstantiated(NetworkView& view) {}  // after OnCreated and OnEnabled, before the first frame
    // Called in the owner's game, some ten times a second. An empty list is not sent.
    virtual void WriteStream(Values& values) {}
    virtual void ReadStream(StreamReader& reader) {}
};

// Marks a node that all players in the room know by the same id.
class NetworkView : public Component {
public:
    int id = 0;     // 0: no id yet; 1 to 999: placed in a scene
    int owner = 0;  // `actor` of the player who owns it; 0: the room
    Values data;
    List<Ref<Component>> observed;  // components that send their state; more can be added later
    RoomClient* client = nullptr;
    double lastHeard = 0;    // when its last state came, in seconds of `Time::RealSecondsSinceStart`
    double Silence() const;  // seconds since then
    bool IsSilent() const { return Silence() >= roomwire::interruptedAfterSilentSeconds; }
    bool IsMine() const;             // the room's objects belong to the master
    bool WasCreatedLocally() const;  // also true if another player owns it now
    void OnCreated() override { RegisterSceneObject(); }
    void OnFirstFrame() override { RegisterSceneObject(); }  // code may have set the id since OnCreated
    void OnDestroyed() override;

private:
    void RegisterSceneObject();
};

class RoomEventReceiver {
public:
    virtual ~RoomEventReceiver() = default;
    virtual void OnConnected() {}
    virtual void OnLobbyJoined() {}
    virtual void OnRoomListChanged() {}
    virtual void OnJoinedRoom() {}
    virtual void OnLeftRoom() {}
    virtual void OnJoinFailed(int code, const std::string& message) {}  // `message` is "Game full" if the room is full
    virtual void OnCreateFailed(int code, const std::string& message) {}
    virtual void OnRandomJoinFailed(int code, const std::string& message) {}
    virtual void OnConnectFailed() {}
    virtual void OnDisconnected() {}
    virtual void OnPlayerJoined(const RoomPlayer& player) {}
    virtual void OnPlayerLeft(const RoomPlayer& player) {}
    virtual void OnMasterChanged(const RoomPlayer& master) {}
};

class RoomObjectPool {  // reuses objects instead of making new ones
public:
    virtual ~RoomObjectPool() = default;
    // Returns an inactive object at that place, or an empty Ref if the name is unknown. It is activated once it has its
    // id and data.
    virtual Ref<Node> Instantiate(const std::string& templateName, Vec3 position, Quat rotation,
                                  const Values& data) = 0;
    virtual void Revive(Ref<Node> node) {}  // called after `node` was activated: resets a reused object
    virtual void Destroy(Ref<Node> node) = 0;
    virtual bool KeepsIdsOnDestroy() const { return false; }  // true: FindView still finds a destroyed object
};

class RoomClient {
public:
    static constexpr float streamsPerSecond = 10;
    // Copies of other players' objects take so long to reach a new place. It is longer than the pause between two
    // states, so that a copy goes on while the next one is late.
    static constexpr float glideSeconds = 1.5f / streamsPerSecond;
    enum class State { Disconnected, Connecting, Lobby, Joining, InRoom, Leaving, Disconnecting };

    RoomClient();
    ~RoomClient();
    static RoomClient& Game();  // the game's only client, polled by the loop

    // --- Connection
    void SetServer(const std::string& address) { server = address; }
    void SetMtu(int bytes) { mtu = bytes; }  // largest size of a packet, from the next connection on
    void SetTransportMaker(RoomTransportMaker maker) { transportMaker = std::move(maker); }
    void Connect(const std::string& version);  // does nothing unless disconnected, so screens can call it every frame
    void Disconnect();
    void ResetConnection();  // drops the connection without telling the receivers; keeps the player's name
    State GetState() const { return state; }
    double RoundTripSeconds() const { return roundTripSeconds; }  // of a message to the service and back, in seconds
    double Silence() const;  // seconds since the service was last heard; up to 1.5 are ordinary
    bool IsSilent() const { return !offline && Silence() >= roomwire::interruptedAfterSilentSeconds; }
    // Whether this player's own line is interrupted, or was until 3 s ago. Then the other players only seem to be gone,
    // so this is true before their objects count as silent.
    bool IsOrWasJustSilent() const;
    bool IsConnected() const {
        return state != State::Disconnected && state != State::Connecting && state != State::Disconnecting;
    }
    void SetOffline(bool on);
    bool IsOffline() const { return offline; }

    // --- Rooms. `true` means only that the request was sent; the receivers are told how it ended.
    const std::vector<RoomEntry>* RoomList() const { return hasRoomList ? &roomList : nullptr; }
    bool JoinOrCreate(const std::string& name, RoomOptions options) {
        return RequestJoin(roomwire::JoinKind::JoinOrCreate, name, std::move(options));
    }
    bool Create(const std::string& name, RoomOptions options) {
        return RequestJoin(roomwire::JoinKind::Create, name, std::move(options));
    }
    bool Join(const std::string& name) { return RequestJoin(roomwire::JoinKind::Join, name, {}); }
    bool JoinRandom(Props props) { return RequestJoin(roomwire::JoinKind::Random, "", {.props = std::move(props)}); }
    bool Leave();
    struct Room {
        std::string name;
        int limit = 0;
        bool open = true, visible = true;
        Props props;
    };
    const Room* GetRoom() const { return state == State::InRoom ? &room : nullptr; }
    void SetRoomOpen(bool open);
    void SetRoomVisible(bool visible);
    void SetRoomProps(const Props& changes);

    // --- Players, in the order they joined, the local one included
    const std::vector<RoomPlayer>& Players() const { return players; }
    std::vector<RoomPlayer> Others() const;
    RoomPlayer& Local() { return local; }  // its props may be changed directly; they are sent with the next join
    const RoomPlayer* FindPlayer(int actor) const;
    const RoomPlayer* Master() const { return FindPlayer(master); }
    // A master who has not heard from the service for 2 s no longer counts as one, because the service is about to name
    // another. A player alone goes on.
    bool IsMaster() const {
        return state == State::InRoom && master == local.actor && (players.size() == 1 || !IsSilent());
    }
    void SetMaster(int actor);  // the service allows it to the master and to the party's leader
    // `proof` shows the service that the name is the player's own.
    void SetLocalName(const std::string& name, const std::string& proof = "");
    void SetLocalProps(const Props& changes);

    // --- Objects
    // Makes an inactive copy of a .ui template, by default from `Templates`.
    std::function<Ref<Node>(const std::string& pattern)> make;
    Ref<Node> Instantiate(const std::string& templateName, Vec3 position, Quat rotation = {}, Values data = {});
    Ref<Node> InstantiateRoomObject(const std::string& templateName, Vec3 position, Quat rotation = {},
                                    Values data = {});
    Ref<NetworkView> FindView(int id) const;
    void Destroy(Ref<Node> object);
    void DestroyOwnObjects();
    void DestroyAllObjects();
    void RemoveMyBufferedCalls() { SendRemoveBufferedCalls(0, ""); }
    void RemoveBufferedCalls(int view, const std::string& name = "") { SendRemoveBufferedCalls(view, name); }
    void SetPool(std::shared_ptr<RoomObjectPool> next) { pool = std::move(next); }
    const std::shared_ptr<RoomObjectPool>& Pool() const { return pool; }
    // These let other code keep a list of the shared objects that outlives scenes. `onInstantiated` is called for each
    // object once it is set up, also for own ones, but not while a pool is set.
    std::function<void(NetworkView& view, const std::string& pattern)> onInstantiated;
    std::function<void(NetworkView& view)> onRemoved;  // called while the object still exists
    std::function<void()> onDisconnected;              // called when the connection has ended

    void Call(Ref<NetworkView> view, const std::string& name, RoomTarget target, Values arguments = {});
    void Call(Ref<NetworkView> view, const std::string& name, const RoomPlayer& to, Values arguments = {});
    // The actor whose call is running now, 0 if there is none. He may have left the room since he sent it.
    int ActorOfRunningCall() const { return actorOfRunningCall; }

    // --- Delivery
    void HoldMessages(bool on);  // while on, received messages wait; of an object's states only the newest is kept
    void AddReceiver(RoomEventReceiver* receiver, Ref<Component> owner = {});
    void RemoveReceiver(RoomEventReceiver* receiver);
    void Poll();

private:
    friend class NetworkView;
    struct Receiver {
        RoomEventReceiver* events;
        Ref<Component> owner;
        bool owned;
    };

    bool RequestJoin(roomwire::JoinKind kind, const std::string& name, RoomOptions options);
    void JoinOffline(const std::string& name, const RoomOptions& options);
    void SendJoin(roomwire::JoinKind kind, const std::string& name, const RoomOptions& options);
    void SetLastPollTime(double now);
    void Send(const roomwire::Writer& message, bool reliable = true);
    void SendHello();
    void ReceiveFromTransport();
    bool IsConnectionLost() const;
    void SendRemoveBufferedCalls(int view, const std::string& name);
    void SendRoomFlags();
    void Receive(const std::string& bytes);
    void Handle(roomwire::From kind, roomwire::Reader& in, const std::string& bytes);
    void HandleWelcome();
    void HandleRoomJoined(roomwire::Reader& in);
    void HandleJoinFailed(roomwire::Reader& in);
    void HandleRoomLeft();
    void HandlePlayerJoined(roomwire::Reader& in);
    void HandlePlayerLeft(roomwire::Reader& in);
    void HandleRoomProps(roomwire::Reader& in);
    void HandlePlayerProps(roomwire::Reader& in);
    void HandlePlayerName(roomwire::Reader& in);
    void HandleCall(roomwire::Reader& in, const std::string& bytes);
    void HandleInstantiated(roomwire::Reader& in, const std::string& bytes);
    void ReadRoomList(roomwire::Reader in);
    void NotifyMasterChanged();
    void RunReceivedCall(const std::string& bytes);
    void SendHeartbeat();
    void DestroyForEveryone(int id);
    Ref<Node> MakeObject(const std::string& templateName, Vec3 position, Quat rotation, Values data,
                         bool belongsToRoom);
    void MakeRemoteObject(const std::string& bytes);
    Ref<Node> MakeNode(const std::string& templateName, Vec3 position, Quat rotation, const Values& data);
    void SetUpObject(Ref<Node> node, const std::string& templateName, int firstId, int owner, const Values& data);
    void DestroyLocally(int id);
    void PoolOrDestroyNode(NetworkView& view);
    void OnViewDestroyed(NetworkView& view);
    void RecreateLostObjects();
    void HandleHeldMessages();
    void HoldMessage(const std::string& bytes);
    void DispatchCall(Ref<NetworkView> view, const std::string& name, const Values& arguments, int senderActor,
                      bool byOwner);
    void DispatchOwnCall(Ref<NetworkView> view, const std::string& name, const Values& arguments);
    void LogBufferedCall(const NetworkView& view, const std::string& name, const Values& arguments, bool runsHere);
    void SendStreams();
    void SendState(int id, NetworkView& view);
    void ReadStreams(RoomStream::Kind kind, roomwire::Reader& in);
    void ApplyState(Ref<NetworkView> view, const std::vector<Values>& lists);
    int ReserveObjectIds(int count);
    void LogOnce(const std::string& line);
    void LogErrorOnce(const std::string& line);
    void ForgetRoom();  // also destroys its objects
    void OnConnectionClosed();
    void Flush() {
        if (transport) transport->Flush();
    }
    template <class... A, class... B>
    void NotifyReceivers(void (RoomEventReceiver::*event)(A...), B&&... arguments);

    std::string server, version, playerNameProof;
    RoomTransportMaker transportMaker = MakeUdpTransport;
    std::unique_ptr<RoomTransport> transport;
    State state = State::Disconnected;
    bool offline = false, isHoldingMessages = false, isHandlingHeldMessages = false, hasRoomList = false,
         disconnectPending = false;
    bool helloSent = false, welcomeReceived = false;
    int mtu = 0;
    int pollsUntilOnLobbyJoined = 0;  // polls left until receivers are told OnLobbyJoined; 0: nothing to tell
    std::vector<RoomEntry> roomList;
    Room room;
    RoomPlayer local;
    std::vector<RoomPlayer> players;
    int master = 0, lastObjectId = 0, actorOfRunningCall = 0;
    std::map<int, Ref<NetworkView>> views;
    RoomLog log;
    std::set<int> idsLostWithScene;  // these objects were destroyed with a scene, and are made again in the next one
    std::map<int, RoomStream> sentStreams, receivedStreams;  // by view id; sent: own objects, received: other players'
    // By prop name: how many own changes the service has not sent back yet.
    std::map<std::string, int> unconfirmedChangesByProp;
    std::deque<std::string> heldMessages;  // received while `isHoldingMessages`
    std::vector<Receiver> receivers;
    std::shared_ptr<RoomObjectPool> pool;
    std::set<std::string> loggedLines;  // by `LogOnce` and `LogErrorOnce`
    double lastPollTime = 0, nextStreamTime = 0, nextHeartbeatTime = 0, lastHeardTime = 0;  // seconds on the real clock
    double lastSilentTime = 0;  // when `IsSilent` was last true, on the same clock
    double lastHeartbeatTime = 0, roundTripSeconds = 0;
    int heartbeatNumber = 0;  // of the last one: the service sends it back
};

}  // namespace engine
