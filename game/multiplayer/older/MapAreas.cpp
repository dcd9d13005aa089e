// Stores in each character, companion and monster which area of the map it is in.
#include "game/battle/older/MapNumberObject.h"
#include "game/multiplayer/companions/PhotonNetworkPetController_Forest.h"
#include "game/multiplayer/monsters/PhotonNetworkEnemyController.h"
#include "game/multiplayer/players/PhotonNetworkMovement_Forest.h"

static const bool areaHandlerAdded = [] {
    MapNumberObject::onInsideArea = [](Node& who, int area) {
        if (auto monster = who.GetInParents<PhotonNetworkEnemyController>())
            monster->MapID = area;
        else if (auto player = who.GetInParents<PhotonNetworkMovement_Forest>())
            player->MapID = area;
        else if (auto companion = who.GetInParents<PhotonNetworkPetController_Forest>())
            companion->MapID = area;
    };
    return true;
}();
