#include "engine/net/rooms/RoomLog.h"

namespace engine {

const RoomLog::Entry* RoomLog::FindObject(int id) const {
    for (auto& entry : entries)
        if (entry.isObject && entry.ContainsId(id)) return &entry;
    return nullptr;
}

void RoomLog::RemoveObject(int root) {
    const Entry* found = FindObject(root);
    if (!found || found->view != root) return;
    const Entry object{.view = found->view, .idCount = found->idCount};  // a copy, as the entry itself is removed, too
    std::erase_if(entries, [&](auto& entry) { return object.ContainsId(entry.view); });
}

std::vector<int> RoomLog::Objects(int actor) const {
    std::vector<int> roots;
    for (auto& entry : entries)
        if (entry.isObject && (!actor || (!entry.belongsToRoom && entry.actor == actor))) roots.push_back(entry.view);
    return roots;
}

void RoomLog::RemovePlayer(int actor) {
    for (int root : Objects(actor)) RemoveObject(root);
}

void RoomLog::RemoveBufferedCalls(int view, const std::string& name, int actor) {
    std::erase_if(entries, [&](auto& entry) {
        return !entry.isObject && (!view || entry.view == view) && (name.empty() || entry.call == name) &&
               (!actor || entry.actor == actor);
    });
}

}  // namespace engine
