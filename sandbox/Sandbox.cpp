#include "sandbox/Sandbox.h"

#include "sandbox/economy/Goods.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/Villagers.h"

namespace sandbox {

Sandbox::Sandbox(const std::string& folder, int webPort, int roomPort)
    : store(folder.empty() ? ":memory:" : folder + "/world.db"), rooms(roomPort), web(webPort) {
    web.onRequest = [this](const WebRequest& request) {
        return request.path.starts_with("/Divevuv/") ? content.Answer(request) : game.Answer(request);
    };
    store.Together([&] {
        Villagers::CreateAll(store);
        Players::RestoreNameOwners(store);
    });
    Goods::Check();
    rooms.core.mayUseName = [this](const std::string& uuid, const std::string& name) {
        return !store.Get<NameOwner>(name) || Players::OwnsCharacter(store, uuid, name);
    };
    web.onConnected = [this](std::shared_ptr<WebConnection> link) { events.Open(std::move(link)); };
}

void Sandbox::Poll(int wait) {
    web.Poll(wait);
    rooms.Poll();
    events.Poll();
    store.Checkpoint();
}

}  // namespace sandbox
