#include "game/battle/rules/Here.h"

#include "game/core/records/PartyState.h"

namespace Here {

// A player alone has a room without a server, so that objects get view ids and data as in any other room.
static RoomClient& Room() {
    static RoomClient& solo = *[] {
        auto* made = new RoomClient;
        made->make = [](const std::string& name) { return RoomClient::Game().make(name); };
        made->SetOffline(true);
        made->Create("", {});
        return made;
    }();
    return IsSolo() ? solo : RoomClient::Game();
}

bool IsSolo() { return room.empty(); }

bool Waiting() {
    if (IsSolo()) return false;
    auto* joined = RoomClient::Game().GetRoom();
    return !joined || joined->name != room;
}

bool IsPartyFight() { return !IsSolo() && room == PartyLink::room; }

bool IsRoomMaster() { return IsSolo() || (!Waiting() && RoomClient::Game().IsMaster()); }

bool IsMine(const Component& body) {
    if (IsSolo()) return true;
    Ref<NetworkView> view = body.node->GetInParents<NetworkView>();
    return !view || (view->owner ? view->IsMine() : IsRoomMaster());
}

void SendCall(const Component& object, std::string_view call, std::initializer_list<LazyValue> arguments,
              RoomTarget receivers) {
    if (IsSolo() && receivers == RoomTarget::Others) return;
    Room().Call(object.node->GetInParents<NetworkView>(), std::string(call), receivers,
                Values(arguments.begin(), arguments.end()));
}

Ref<Node> Make(const std::string& name, Values data, bool ownedByRoom, Vec3 at) {
    if (Waiting()) return {};
    return ownedByRoom ? Room().InstantiateRoomObject(name, at, {}, std::move(data))
                       : Room().Instantiate(name, at, {}, std::move(data));
}

void Remove(Ref<Node> root) { Room().Destroy(root); }

}  // namespace Here
