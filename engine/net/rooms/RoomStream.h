// The state of a shared object on its way: whole now and then, sent so that it surely arrives; in between only what
// differs from that, some ten times a second.
#pragma once
#include "engine/net/rooms/RoomWire.h"

namespace engine {

class RoomStream {
public:
    explicit RoomStream(int sender = 0) : number(std::uint8_t(sender * 29)) {}

    enum class Kind { Whole, Changes };
    Kind Write(const std::vector<Values>& lists, roomwire::Writer& out);  // one list a component
    void StartAnew() { base.clear(); }  // somebody has come who does not know the whole

    // The lists as they are now; none if what they build on has not come.
    const std::vector<Values>* Read(Kind kind, roomwire::Reader& in);

private:
    bool FitsBase(const std::vector<Values>& lists) const;
    std::vector<Values> base, now;
    std::size_t baseSize = 0;
    int ticks = 0;  // since the whole was sent
    std::uint8_t number;
};

}  // namespace engine
