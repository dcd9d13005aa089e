// The state of a shared object, which is sent some ten times a second. Most messages hold only the values that differ
// from an earlier state, the base, and may get lost. The base itself is sent reliably. When the same differences have
// been sent again and again, the present state becomes the new base.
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
    void WriteWholeState(const std::vector<Values>& lists, roomwire::Writer& out);
    struct Differences {
        roomwire::Writer data;        // the values that differ from the base, each behind its place among all values
        std::uint8_t count = 0;       // how many there are
        std::size_t resentBytes = 0;  // of those that were already sent with the state before
    };
    Differences FindDifferences(const std::vector<Values>& lists) const;
    void Apply(roomwire::Reader& in);
    std::vector<Values> base, now;
    std::size_t resentDifferenceBytes = 0;  // bytes spent on differences that were sent before
    std::uint8_t number;
};

}  // namespace engine
