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
    static void DestroyQueued();   // what was destroyed in this frame
    static void Free(Node* node);  // with the next `DestroyQueued`
    static void ForEachComponent(void (*callback)(Component&));
    static void QueueDestroy(Ref<Node> node, Ref<Component> component);

    // For the scene's view. A part is a root, or a node set apart, with all below it but others set apart.
    struct Change {
        const Node* part;  // perhaps freed by now if it is gone
        bool gone;         // else something that is seen came, went or changed its place in it
    };
    static void MarkDrawingChanged(const Node& node);
    static void JoinedTree(Node& node);  // into the tree
    static void Left(const Node& node);  // is about to
    static bool IsDrawnSeparately(const Node& node) { return node.apart || !node.parent; }
    static unsigned DrawOrder(const Node& part) { return part.joined; }
    static inline std::vector<Change> changes;
    static inline bool allDrawingChanged = true;
    static inline bool (*affectsDrawing)(const ClassInfo& info) = [](const ClassInfo&) { return false; };
};

// One line about a component for the log.
std::string DescribeComponent(const Component& component);
template <class Work>
void Guard(const Component& component, Work&& work) {  // puts its name together only for a failure
    try {
        work();
    } catch (const std::exception& failure) {
        LogError(DescribeComponent(component) + ": " + failure.what());
    }
}

}  // namespace engine
