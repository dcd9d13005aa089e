// Shared by the room client and the room service: how a message begins, and which ids objects get.
#pragma once
#include "engine/net/rooms/RoomWire.h"

namespace engine {

constexpr int idsPerActor = 100000, maxSceneObjectId = 999;  // ids up to 999: objects of a scene

template <class Kind>
roomwire::Writer Message(Kind kind) {
    roomwire::Writer message;
    message.Byte(std::uint8_t(kind));
    return message;
}

}  // namespace engine
