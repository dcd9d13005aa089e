// A pointer to a plain record that several owners share: what one of them changes, all see. Using an empty pointer
// throws.
#pragma once
#include <memory>

#include "engine/core/Base.h"

namespace engine {

template <class T>
class Shared : public std::shared_ptr<T> {
public:
    using std::shared_ptr<T>::shared_ptr;
    Shared(std::shared_ptr<T> record) : std::shared_ptr<T>(std::move(record)) {}
    template <class... A>
    static Shared New(A&&... arguments) {
        return std::make_shared<T>(std::forward<A>(arguments)...);
    }
    T& operator*() const {
        if (!*this) Fail("a record was used that is not there");
        return *this->get();
    }
    T* operator->() const { return &**this; }

    // Returns a copy that can be changed without changing this record. If a record itself holds shared records, its
    // `DeepCopy` copies those, too.
    Shared Clone() const {
        if constexpr (requires(const T& record) { record.DeepCopy(); })
            return New((**this).DeepCopy());
        else
            return New(**this);
    }
};

}  // namespace engine
