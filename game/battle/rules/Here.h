// Whose game decides what happens on the field, and what all games in the room see. The same calls serve who plays
// alone: then nothing is sent.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

namespace Here {

inline std::string room;  // that is played in, set before the scene loads; none alone

bool IsSolo();
bool Waiting();                      // for the room: the stage stands still
bool IsRoomMaster();                 // thinks for the monsters: alone, or the room's master
bool IsMine(const Component& body);  // by the view on its root: a search, so steps ask `Leads` or `Told::Mine`

// What is told becomes a value only if somebody hears it: who fights alone tells a hundred things a second to nobody.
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

// Runs a listed operation of the object on its other copies, or on all.
void SendCall(const Component& object, std::string_view call, std::initializer_list<LazyValue> arguments = {},
              RoomTarget receivers = RoomTarget::Others);

// In all games, which are told at once where it stands and, in its view's `data`, what else it starts with. Monsters
// are the room's: only who leads makes them, and they outlive him.
Ref<Node> Make(const std::string& name, Values data = {}, bool ownedByRoom = false, Vec3 at = {});
void Remove(Ref<Node> root);  // from all games

}  // namespace Here
