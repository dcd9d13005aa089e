#include "game/events/EventNPC.h"

#include "engine/template/Templates.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/core/state/Scenes.h"
#include "game/events/EventManager.h"

FIELDS(EventNPC, Control)

static const bool spawnListenerRegistered = [] {
    PlayerSpawner_Photon::onCharacterSpawned.push_back([](Ref<Node>) {
        if (GameInformation::SceneName == "Lobby" && EventManager::Instance().OnEventNPC)
            Templates::Find("EventNPC")->Copy({});
    });
    return true;
}();
