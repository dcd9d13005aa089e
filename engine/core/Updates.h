// Who gets which callback each frame. Only the loop and the object model use this.
#pragma once
#include <cstdint>
#include <vector>

#include "engine/core/Node.h"

namespace engine {

struct Updates {
    enum Kind { Frame, Fixed, Late };
    static void Add(Component& component);
    static void Remove(Component& component);
    static void Run(Kind kind);
    static void RunFirstFrames();
    static void RunDelayedCalls();
    static void DestroyGone();     // what was destroyed in this frame
    static void Free(Node* node);  // with the next `DestroyGone`
    static void ForAll(void (*callback)(Component&));
    static void Bury(Ref<Node> node, Ref<Component> component);
};

// One line about a component for the log.
std::string NameOf(const Component& component);

}  // namespace engine
