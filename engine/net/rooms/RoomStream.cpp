#include "engine/net/rooms/RoomStream.h"

#include "engine/core/Base.h"

namespace engine {

using namespace roomwire;

constexpr std::size_t mostValues = 255, worthwhile = 48;
constexpr int leastTicks = 10;

bool RoomStream::FitsBase(const std::vector<Values>& lists) const {
    std::size_t all = 0;
    for (auto& list : lists) all += list.size();
    return lists.size() == base.size() && all <= mostValues &&
           std::equal(lists.begin(), lists.end(), base.begin(), [](auto& a, auto& b) { return a.size() == b.size(); });
}

RoomStream::Kind RoomStream::Write(const std::vector<Values>& lists, Writer& out) {
    if (FitsBase(lists)) {
        Writer changes;
        std::uint8_t place = 0, count = 0;
        for (std::size_t i = 0; i < lists.size(); i++)
            for (std::size_t k = 0; k < lists[i].size(); k++, place++)
                if (!(lists[i][k] == base[i][k])) changes.Byte(place), changes.Put(lists[i][k]), count++;
        bool much = changes.bytes.size() > worthwhile && changes.bytes.size() * 2 > baseSize;
        if (++ticks < leastTicks || !much) {
            out.Byte(number), out.Byte(count);
            out.bytes += changes.bytes;
            return Kind::Changes;
        }
    }
    base = lists, ticks = 0;
    out.Byte(++number);
    std::size_t before = out.bytes.size();
    out.Byte(std::uint8_t(lists.size()));
    for (auto& list : lists) out.Put(list);
    baseSize = out.bytes.size() - before;
    return Kind::Whole;
}

const std::vector<Values>* RoomStream::Read(Kind kind, Reader& in) {
    std::uint8_t of = in.Byte();
    if (kind == Kind::Whole) {
        std::vector<Values> lists(in.Byte());
        for (auto& list : lists) list = in.Many();
        base = now = std::move(lists), number = of;
        return &now;
    }
    if (base.empty() || of != number) return nullptr;
    now = base;
    for (int count = in.Byte(); count > 0; count--) {
        std::size_t place = in.Byte();
        auto list = now.begin();
        for (; list != now.end() && place >= list->size(); ++list) place -= list->size();
        if (list == now.end()) Fail("a state from another player does not fit its object");
        (*list)[place] = in.One();
    }
    return &now;
}

}  // namespace engine
