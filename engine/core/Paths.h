// Active objects by what people call them, behind `Node::FindActive` and `Input::Tap`: a name; a path from a root,
// "/UiRoot/Panel/Button"; or names of which each lies anywhere below the one before, "Row2/Accept".
#pragma once
#include "engine/core/Node.h"

namespace engine {

// Tells `found` of each, until that says it is enough.
template <class Found>
bool EachNamed(Node& at, std::string_view path, Found found) {
    if (!at.Active()) return false;
    if (at.name == path && found(at)) return true;
    std::string_view name = at.name;
    if (path.size() > name.size() && !name.empty() && path[name.size()] == '/' && path.starts_with(name))
        for (Node* child : at.Children())
            if (EachNamed(*child, path.substr(name.size() + 1), found)) return true;
    for (Node* child : at.Children())
        if (EachNamed(*child, path, found)) return true;
    return false;
}

template <class Found>
void EachActive(std::string_view wanted, Found found) {
    for (auto& root : Scenes::Roots()) {
        if (!root) continue;
        if (!wanted.starts_with('/')) {
            if (EachNamed(*root.operator->(), wanted, found)) return;
            continue;
        }
        std::string_view path = wanted.substr(1);
        if (!path.starts_with(root->name)) continue;
        path.remove_prefix(root->name.size());
        Ref<Node> end = path.empty() ? root : path[0] == '/' ? root->Find(path.substr(1)) : Ref<Node>();
        if (end && end->Active() && found(*end.operator->())) return;
    }
}

}  // namespace engine
