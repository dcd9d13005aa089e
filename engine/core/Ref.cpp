#include "engine/core/Ref.h"

#include <cxxabi.h>

#include <deque>

namespace engine {

// Never destroyed, because objects in static variables of other files may be destroyed after this file's own.
static std::vector<Slot*>& UnusedSlots() {
    static auto& free = *new std::vector<Slot*>;
    return free;
}

static Slot* TakeSlot() {
    static auto& all = *new std::deque<Slot>;
    auto& free = UnusedSlots();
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
    UnusedSlots().push_back(slot);
}

void FailEmptyRef(bool wasSet, const std::type_info& type) {
    std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr),
                                                     std::free);
    std::string what = name ? name.get() : type.name();
    Fail(what + (wasSet ? ": one was used that is gone"
                        : ": one was used that was never set; is its field listed in FIELDS, and a widget named "
                          "like it?"));
}

}  // namespace engine
