#include "engine/net/rooms/RoomStream.h"

#include "engine/core/Base.h"

namespace engine {

using namespace roomwire;

constexpr std::size_t maxStreamValues = 255;

bool RoomStream::HasSameShapeAsBase(const std::vector<Values>& lists) const {
    std::size_t all = 0;
    for (auto& list : lists) all += list.size();
    return lists.size() == base.size() && all <= maxStreamValues &&
           std::equal(lists.begin(), lists.end(), base.begin(), [](auto& a, auto& b) { return a.size() == b.size(); });
}

// A message is one of these:
// - a new base:                       its number, how many lists it has, and the lists
// - a new base with few differences:  its number, 0,             how many values differ from the base before, and these
// - changes:                          the base's number,         how many values differ from that base, and these
constexpr std::uint8_t onlyDifferences = 0;  // in place of the number of lists

void RoomStream::WriteWholeState(const std::vector<Values>& lists, Writer& out) {
    base = now = lists;
    resentDifferenceBytes = 0;
    number++;
    out.Byte(number);
    out.Byte(std::uint8_t(lists.size()));
    for (auto& list : lists) out.Put(list);
}

RoomStream::Differences RoomStream::FindDifferences(const std::vector<Values>& lists) const {
    Differences found;
    std::uint8_t place = 0;
    for (std::size_t i = 0; i < lists.size(); i++)
        for (std::size_t k = 0; k < lists[i].size(); k++, place++) {
            if (lists[i][k] == base[i][k]) continue;
            const std::size_t bytesBefore = found.data.bytes.size();
            found.data.Byte(place);
            found.data.Put(lists[i][k]);
            found.count++;
            const bool wasSentBefore = lists[i][k] == now[i][k];  // `now` still is the state that was sent last
            if (wasSentBefore) found.resentBytes += found.data.bytes.size() - bytesBefore;
        }
    return found;
}

RoomStream::Kind RoomStream::Write(const std::vector<Values>& lists, Writer& out) {
    if (!HasSameShapeAsBase(lists)) {
        WriteWholeState(lists, out);
        return Kind::Base;
    }
    const Differences differences = FindDifferences(lists);
    now = lists;  // the state that was sent last
    // `resentBytes` are those of values that the message before had, too, as they still differ from the old base. Once
    // they add up to much, the present state becomes the new base.
    resentDifferenceBytes += differences.resentBytes;
    const bool becomesBase = resentDifferenceBytes > differences.data.bytes.size();
    if (becomesBase) {
        base = lists;
        resentDifferenceBytes = 0;
        number++;  // the base's
    }
    out.Byte(number);
    if (becomesBase) out.Byte(onlyDifferences);  // the receiver makes the new base from the old one and these
    out.Byte(differences.count);
    out.bytes += differences.data.bytes;
    return becomesBase ? Kind::Base : Kind::Changes;
}

const std::vector<Values>* RoomStream::Read(Kind kind, Reader& in) {
    const bool isNewBase = kind == Kind::Base;
    const std::uint8_t baseNumber = in.Byte(), listCount = isNewBase ? in.Byte() : onlyDifferences;
    if (listCount == onlyDifferences) {
        // The changes that make a new base belong to the one before it.
        const std::uint8_t neededNumber = isNewBase ? std::uint8_t(baseNumber - 1) : baseNumber;
        if (base.empty() || neededNumber != number) return nullptr;
        now = base;
        Apply(in);
    } else {
        std::vector<Values> whole(listCount);
        for (auto& list : whole) list = in.ValueList();
        now = std::move(whole);
    }
    if (isNewBase) {
        base = now;
        number = baseNumber;
    }
    return &now;
}

void RoomStream::Apply(Reader& in) {
    for (int count = in.Byte(); count > 0; count--) {
        std::size_t place = in.Byte();  // among all values; the loop below makes it the place in its own list
        auto list = now.begin();
        for (; list != now.end() && place >= list->size(); ++list) place -= list->size();
        if (list == now.end()) Fail("a state from another player does not fit its object");
        (*list)[place] = in.OneValue();
    }
}

}  // namespace engine
