// Shared by the room client and the room service: how a message begins, and which ids objects get.
#pragma once
#include "engine/net/rooms/RoomWire.h"

namespace engine {

// The ids of the objects that a player makes begin at his actor number * idsPerActor. Ids up to 999 belong to objects
// that are placed in a scene.
constexpr int idsPerActor = 100000, maxSceneObjectId = 999;

template <class Kind>
roomwire::Writer Message(Kind kind) {
    roomwire::Writer message;
    message.Byte(std::uint8_t(kind));
    return message;
}

}  // namespace engine
