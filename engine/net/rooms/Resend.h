// For both ends of a connection to the room service.
#pragma once

struct _ENetPeer;

namespace engine {

// What is sent on one channel never waits for lost messages of the other.
enum RoomChannel { ReliableChannel, StateChannel, RoomChannelCount };

// ENet doubles its wait each time before it sends a lost message again. After some seconds without a line, all later
// messages would be held up for as long again. With this call before each `enet_host_service`, it never waits much
// longer than an answer takes.
void LimitResendWait(_ENetPeer& peer);

}  // namespace engine
