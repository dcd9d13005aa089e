#include "engine/core/Ref.h"

#include <deque>

namespace engine {

// Never destroyed, as statics elsewhere may outlive this file's.
static std::vector<Slot*>& FreeSlots() {
    static auto& free = *new std::vector<Slot*>;
    return free;
}

static Slot* TakeSlot() {
    static auto& all = *new std::deque<Slot>;
    auto& free = FreeSlots();
    if (free.empty()) return &all.emplace_back();
    Slot* slot = free.back();
    free.pop_back();
    return slot;
}

Object::Object() : slot(TakeSlot()) {
    slot->object = this;
    slot->generation++;
    slot->alive = true;
}

Object::~Object() {
    slot->object = nullptr;
    slot->generation++;
    slot->alive = false;
    FreeSlots().push_back(slot);
}

void FailNone(bool wasSet) {
    Fail(wasSet ? "an object was used that is gone"
                : "an object was used that was never set; is its field listed in FIELDS?");
}

}  // namespace engine
