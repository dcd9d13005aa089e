// Component of the two buttons on an older panel that opens when the player has died: "back to the village" and
// "revive".
#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Localization.h"
#include "game/ui/TopNotification.h"

using namespace GameInformation;

class GameOver : public Component {
public:
    Ref<Node> BackToVillage, Revive;
    Ref<Text> numberGem;  // price of a revival

    void OnClick() {
        if (node == BackToVillage) {
            CurMap = "Lobby";
            LeaveStage::RemovePickedUpGold();
            Scenes::Load("Lobby");
        } else if (node == Revive && playerGem < ParseInt(numberGem->text))
            TopNotificationManager::ShowText(Localization::Localize("Not enough gems for revive."));
        else if (node == Revive)
            StartTask(Rise());
    }

private:
    static Task Rise() {
        Answer paid = co_await renewForest::Revive();
        if (!paid || !GeneratorParent::forestGenerator) co_return;
        SoundManager::PlaySFX("Revive");
        GeneratorParent::forestGenerator->Revive();
    }
};
FIELDS(GameOver, Component, BackToVillage, Revive, numberGem)
CALLS(GameOver, OnClick)
