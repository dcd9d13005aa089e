// What the client's files and the room service share: how a message begins, and the numbers of objects.
#pragma once
#include "engine/net/rooms/RoomWire.h"

namespace engine {

constexpr int idsPerActor = 100000, maxSceneObjectId = 999;  // those placed in a scene come first

template <class Kind>
roomwire::Writer Message(Kind kind) {
    roomwire::Writer message;
    message.Byte(std::uint8_t(kind));
    return message;
}

}  // namespace engine
