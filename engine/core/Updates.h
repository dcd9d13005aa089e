// Which component gets which callback in each frame, and what the scene's view must look at again. Only for the engine.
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
    static void RunFirstFrameCallbacks();
    static void RunDelayedCalls();
    static void DestroyQueuedObjects();  // what was destroyed in this frame
    static void Free(Node* node);        // frees it with the next `DestroyQueuedObjects`
    static void ForEachComponent(void (*callback)(Component&));
    static void QueueForDestruction(Ref<Node> node, Ref<Component> component);

    // For the scene's view. A part is a root or a separately drawn node, with all below it except other such nodes.
    struct Change {
        const Node* part;  // may be freed already if `gone`
        // True: the part left its place in the tree. False: something visible in it was added, removed or reordered.
        bool gone;
    };
    static void MarkDrawingChanged(const Node& node);
    static void OnNodeJoinedTree(Node& node);  // called after a node came into the tree or changed its place there
    static void Left(const Node& node);        // called before a node leaves its place
    static bool IsDrawnSeparately(const Node& node) { return node.apart || !node.parent; }
    static unsigned DrawOrder(const Node& part) { return part.joined; }
    static inline std::vector<Change> changes;
    static inline bool allDrawingChanged = true;
    static inline bool (*affectsDrawing)(const ClassInfo& info) = [](const ClassInfo&) { return false; };
};

// The component's class and its object's name, for the log.
std::string DescribeComponent(const Component& component);
template <class Work>
void Guard(const Component& component, Work&& work) {  // describes the component only if it fails
    try {
        work();
    } catch (const std::exception& failure) {
        LogError(DescribeComponent(component) + ": " + failure.what());
    }
}

}  // namespace engine
