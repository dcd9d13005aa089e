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

RoomStream::Kind RoomStream::Write(const std::vector<Values>& lists, Writer& out) {
    if (HasSameShapeAsBase(lists)) {
        Writer changes;
        std::uint8_t place = 0, count = 0;
        for (std::size_t i = 0; i < lists.size(); i++)
            for (std::size_t k = 0; k < lists[i].size(); k++, place++) {
                if (lists[i][k] == base[i][k]) continue;
                std::size_t before = changes.bytes.size();
                changes.Byte(place);
                changes.Put(lists[i][k]);
                count++;
                if (lists[i][k] == now[i][k]) resentDifferenceBytes += changes.bytes.size() - before;
            }
        now = lists;
        bool settled = resentDifferenceBytes > changes.bytes.size();
        out.Byte(settled ? ++number : number);
        if (settled) {
            out.Byte(0);
            base = lists;
            resentDifferenceBytes = 0;
        }
        out.Byte(count);
        out.bytes += changes.bytes;
        return settled ? Kind::Base : Kind::Changes;
    }
    base = now = lists;
    resentDifferenceBytes = 0;
    out.Byte(++number);
    out.Byte(std::uint8_t(lists.size()));
    for (auto& list : lists) out.Put(list);
    return Kind::Base;
}

const std::vector<Values>* RoomStream::Read(Kind kind, Reader& in) {
    std::uint8_t of = in.Byte(), lists = kind == Kind::Base ? in.Byte() : 0;
    if (lists) {
        std::vector<Values> whole(lists);
        for (auto& list : whole) list = in.Many();
        now = std::move(whole);
    } else {
        std::uint8_t known = kind == Kind::Base ? std::uint8_t(of - 1) : of;
        if (base.empty() || known != number) return nullptr;
        now = base;
        Apply(in);
    }
    if (kind == Kind::Base) {
        base = now;
        number = of;
    }
    return &now;
}

void RoomStream::Apply(Reader& in) {
    for (int count = in.Byte(); count > 0; count--) {
        std::size_t place = in.Byte();
        auto list = now.begin();
        for (; list != now.end() && place >= list->size(); ++list) place -= list->size();
        if (list == now.end()) Fail("a state from another player does not fit its object");
        (*list)[place] = in.One();
    }
}

}  // namespace engine
