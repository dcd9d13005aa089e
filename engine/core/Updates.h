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

    // For the scene's view: the roots below which something that is seen has changed, or all of them.
    static void SeenChanged(const Node& node);
    static void Moved(const Node& node);  // in the tree, or in or out of it
    static inline std::vector<const Node*> changedRoots;
    static inline bool allChanged = true, rootsMoved = true;
    static inline bool (*isSeen)(const ClassInfo& info) = [](const ClassInfo&) { return false; };
};

// One line about a component for the log.
std::string NameOf(const Component& component);
template <class Work>
void Guard(const Component& component, Work&& work) {  // puts its name together only for a failure
    try {
        work();
    } catch (const std::exception& failure) {
        LogError(NameOf(component) + ": " + failure.what());
    }
}

}  // namespace engine
