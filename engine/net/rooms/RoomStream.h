// The state of a shared object on its way, some ten times a second. All know a base, which surely arrives; most of the
// time only what differs from it is sent, and may be lost. What stays different joins the base.
#pragma once
#include "engine/net/rooms/RoomWire.h"

namespace engine {

class RoomStream {
public:
    explicit RoomStream(int sender = 0) : number(std::uint8_t(sender * 29)) {}

    enum class Kind { Base, Changes };
    Kind Write(const std::vector<Values>& lists, roomwire::Writer& out);  // one list a component
    void ResendBase() { base.clear(); }  // somebody has come who does not know the base

    // The lists as they are now; none if what they build on has not come.
    const std::vector<Values>* Read(Kind kind, roomwire::Reader& in);

private:
    bool FitsBase(const std::vector<Values>& lists) const;
    void Apply(roomwire::Reader& in);
    std::vector<Values> base, now;
    std::size_t repeatedBytes = 0;  // bytes of differences that were said again
    std::uint8_t number;
};

}  // namespace engine
