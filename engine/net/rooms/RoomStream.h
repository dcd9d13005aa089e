// The state of a shared object, as it is sent some ten times a second. Now and then it is sent as a base, which surely
// arrives. In between only the values that differ from the base are sent, and these may get lost. Values that stay
// different join the base.
#pragma once
#include "engine/net/rooms/RoomWire.h"

namespace engine {

class RoomStream {
public:
    explicit RoomStream(int sender = 0) : number(std::uint8_t(sender * 29)) {}

    enum class Kind { Base, Changes };
    Kind Write(const std::vector<Values>& lists, roomwire::Writer& out);  // one list for each component
    void ResendBase() { base.clear(); }  // for a new player, who does not know the base

    // Returns the object's current lists, or nullptr if the base that the changes belong to has not arrived.
    const std::vector<Values>* Read(Kind kind, roomwire::Reader& in);

private:
    bool HasSameShapeAsBase(const std::vector<Values>& lists) const;
    void Apply(roomwire::Reader& in);
    std::vector<Values> base, now;
    std::size_t resentDifferenceBytes = 0;  // size of the differences that were sent more than once
    std::uint8_t number;
};

}  // namespace engine
