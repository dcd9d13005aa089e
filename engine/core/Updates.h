// Calls the components' callbacks in each frame, and notes what SceneView must check again before it draws the scene.
// Only for the engine.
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
    static void CloseGaps(Kind kind);  // in the list of components that `Run` calls
    static void RunFirstFrameCallbacks();
    static void RunDelayedCalls();
    static void DestroyQueuedObjects();  // destroys the objects whose `Destroy` was called in this frame
    static void Free(Node* node);        // lets the next `DestroyQueuedObjects` free the node
    static void ForEachComponent(void (*callback)(Component&));
    static void QueueForDestruction(Ref<Node> node, Ref<Component> component);

    // For SceneView, which draws the scene. A part is a root or a separately drawn node, with all below it except other
    // such nodes.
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
void Guard(const Component& component, Work&& work) {  // the description is made only if `work` throws
    try {
        work();
    } catch (const std::exception& failure) {
        LogError(DescribeComponent(component) + ": " + failure.what());
    }
}

}  // namespace engine
