// Finds active objects for `Node::FindActive` and `Input::Tap`: by a name; by a path from a root,
// "/UiRoot/Panel/Button"; or by names of which each lies anywhere below the one before, "Row2/Accept".
#pragma once
#include "engine/core/Node.h"

namespace engine {

// Calls `callback` for each match in the tree of `start` until it returns true. Returns whether it did.
template <class Found>
bool ForEachNodeMatchingPath(Node& start, std::string_view path, Found callback) {
    if (!start.Active()) return false;
    if (start.name == path && callback(start)) return true;
    std::string_view name = start.name;
    if (path.size() > name.size() && !name.empty() && path[name.size()] == '/' && path.starts_with(name))
        for (Node* child : start.Children())
            if (ForEachNodeMatchingPath(*child, path.substr(name.size() + 1), callback)) return true;
    for (Node* child : start.Children())
        if (ForEachNodeMatchingPath(*child, path, callback)) return true;
    return false;
}

template <class Found>
void ForEachActiveNodeMatchingPath(std::string_view wanted, Found callback) {
    for (auto& root : Scenes::Roots()) {
        if (!root) continue;
        if (!wanted.starts_with('/')) {
            if (ForEachNodeMatchingPath(*root.operator->(), wanted, callback)) return;
            continue;
        }
        std::string_view path = wanted.substr(1);
        if (!path.starts_with(root->name)) continue;
        path.remove_prefix(root->name.size());
        if (!path.empty() && path[0] != '/') continue;  // the path's first name only begins like this root's
        Ref<Node> end = path.empty() ? root : root->Find(path.substr(1));
        if (end && end->Active() && callback(*end.operator->())) return;
    }
}

}  // namespace engine
