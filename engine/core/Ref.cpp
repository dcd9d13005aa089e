#include "engine/core/Ref.h"

#include <cxxabi.h>

#include <deque>
#include <memory_resource>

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

static std::pmr::memory_resource& Memory() {
#if defined(SANITIZE) || !defined(__GLIBCXX__)
    // The checks watch each object only if `new` made it. The pool of phones' standard library searches through all
    // nodes to free one, as their alignment is larger than usual.
    return *std::pmr::new_delete_resource();
#else
    static auto& memory = *new std::pmr::unsynchronized_pool_resource({256, 4096});
    return memory;
#endif
}
void* Object::operator new(std::size_t size, std::align_val_t alignment) {
    return Memory().allocate(size, std::size_t(alignment));
}
void Object::operator delete(void* memory, std::size_t size, std::align_val_t alignment) {
    Memory().deallocate(memory, size, std::size_t(alignment));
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
