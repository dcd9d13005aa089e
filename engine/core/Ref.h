// Checked handles to objects that can be destroyed.
#pragma once
#include <concepts>
#include <cstdint>
#include <new>
#include <typeinfo>

#include "engine/core/Base.h"

namespace engine {

class Object;

// Where a Ref looks its object up. Slots are reused, never freed. The generation tells whether the slot still holds the
// object that the Ref was made for.
struct Slot {
    Object* object = nullptr;
    std::uint32_t generation = 0;
    bool alive = false;  // false from the destroy call on; the object itself stays to the end of the frame
};

// What a Ref can point at: nodes and components.
class Object {
public:
    Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object();
    // Objects lie close together in memory, so that the processor's cache holds more of those that a frame needs.
    static void* operator new(std::size_t size) { return operator new(size, std::align_val_t(16)); }
    static void* operator new(std::size_t size, std::align_val_t alignment);
    static void operator delete(void* memory, std::size_t size) { operator delete(memory, size, std::align_val_t(16)); }
    static void operator delete(void* memory, std::size_t size, std::align_val_t alignment);

    bool Alive() const { return alive; }

    Slot* const slot;
    Object* copy = nullptr;  // while a tree is copied: this object's copy; otherwise null

protected:
    friend class Node;
    void SetAlive(bool on) { slot->alive = alive = on; }

private:
    bool alive = true;  // the same as slot->alive, but quicker to read
};

[[noreturn]] void FailEmptyRef(bool wasSet, const std::type_info& type);

// A reference to a node or component. It tests false if it was never set or its object is destroyed. A destroyed object
// can still be used until the end of the frame; after that, using it throws.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) {
        if (object) {
            slot = object->slot;
            generation = slot->generation;
        }
    }
    template <class U>
    requires std::convertible_to<U*, T*> Ref(const Ref<U>& other) : slot(other.slot), generation(other.generation) {}

    explicit operator bool() const { return slot && slot->generation == generation && slot->alive; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!slot || slot->generation != generation) FailEmptyRef(slot, typeid(T));
        return *static_cast<T*>(slot->object);
    }
    // True also for an object that was destroyed in this frame.
    bool StillExists() const { return slot && slot->generation == generation; }
    T* Get() const { return *this ? static_cast<T*>(slot->object) : nullptr; }  // null if the reference tests false

    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b) {
        return (a && b) ? a.slot == b.slot : !a && !b;
    }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

    // Returns a Ref<U> to the same object. It is empty if the object is not a U, or is destroyed.
    template <class U>
    Ref<U> As() const {
        return Ref<U>(dynamic_cast<U*>(Get()));
    }

private:
    template <class>
    friend class Ref;
    Slot* slot = nullptr;
    std::uint32_t generation = 0;
};

// A pointer to an object that outlives the Holder, as a node outlives its components. Everywhere else use Ref.
template <class T>
class Holder {
public:
    Holder() = default;
    Holder(const Holder&) = delete;  // a copy might outlive the object
    void operator=(T* to) { object = to; }

    explicit operator bool() const { return object && object->Alive(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!object) FailEmptyRef(false, typeid(T));
        return *object;
    }
    bool StillExists() const { return object; }
    T* Get() const { return *this ? object : nullptr; }
    operator Ref<T>() const { return object; }
    friend bool operator==(const Holder& a, const Holder& b) { return Ref<T>(a) == Ref<T>(b); }
    friend bool operator==(const Holder& a, const Ref<T>& b) { return Ref<T>(a) == b; }

private:
    T* object = nullptr;
};

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
    std::size_t operator()(const engine::Ref<T>& ref) const { return std::hash<const void*>()(ref.Get()); }
};
