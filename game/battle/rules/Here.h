// Tells which player's game decides about an object, and makes objects and calls in the games of all players in the
// room. For a player alone the same functions work, and nothing is sent.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

namespace Here {

inline std::string room;  // name of the fight's room, set before the scene loads; "" for a player alone

bool IsSolo();
bool Waiting();       // true until the room is joined; the stage stands still meanwhile
bool IsPartyFight();  // whether the fight is that of the player's party
bool IsRoomMaster();  // this game decides about monsters; also true for a player alone
// Whether this player's game decides about the object. It searches for the object's network view: in each step use
// `IsRoomMaster` or `Told::Mine` instead.
bool IsMine(const Component& body);

// An argument that becomes a `Value` only if the call is sent: the many calls of a player alone cost nothing.
class LazyValue {
public:
    template <class T>
    LazyValue(const T& thing) : thing(&thing), make(Make<T>) {}
    operator Value() const { return make(thing); }

private:
    template <class T>
    static Value Make(const void* thing) {
        if constexpr (std::same_as<T, std::string_view>)
            return std::string(*static_cast<const T*>(thing));
        else
            return *static_cast<const T*>(thing);
    }
    const void* thing;
    Value (*make)(const void* thing);
};

// Calls a function of the object on its copies in the other players' games, or in all games. The function must be
// listed in the PEER_CALLS or OWNER_CALLS of its class (engine/core/ClassInfo.h).
void SendCall(const Component& object, std::string_view call, std::initializer_list<LazyValue> arguments = {},
              RoomTarget receivers = RoomTarget::Others);

// Makes an object in the games of all players, with its place and, in its view's `data`, all else that it starts with.
// Monsters are `ownedByRoom`: only the room's master makes them, and they stay when he leaves.
Ref<Node> Make(const std::string& name, Values data = {}, bool ownedByRoom = false, Vec3 at = {});
void Remove(Ref<Node> root);  // from all games

}  // namespace Here
