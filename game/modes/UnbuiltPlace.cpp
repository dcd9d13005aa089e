// A place that still stands empty lets the player go back to the village.
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Scenes.h"
#include "game/flow/loading/ReturnToLobbyHandler.h"

class UnbuiltPlace : public Component {
public:
    void OnBack() {
        SoundManager::PlaySFX("ButtonTap");
        ReturnToLobbyHandler::Run();
        Scenes::Load("LoadingScreen");
    }
};
FIELDS(UnbuiltPlace, Component)
CALLS(UnbuiltPlace, OnBack)
