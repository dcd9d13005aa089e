// Skipping the guide.
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/guide/Guide.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using namespace GameInformation;

static Task Skip() {
    if (Tutorialing) {  // only this lesson
        Guide::Leave();
        bool isInArena = Scenes::Active() == "ArenaLobby" || Scenes::Active() == "ArenaField";
        co_return isInArena ? ArenaHandler::ToLobby() : Guide::EnterVillage();
    }
    co_await ServerFunction::ClearAllTutorial({});
    if (!TutorialDone()) co_return Question::goOn();  // the player knows why, and the hand goes on
    Guide::Leave();
    if (UIScreenManager::Instance()->IsVisible("ForestHUDPanel") && Question::leaveStage) Question::leaveStage();
    Guide::EnterVillage();
}

static const bool answered =
    Question::Yes(&Question::isTutorial, [](Question&) { CoroutineHandler::Instance()->RunCoroutine(Skip()); });
// A later lesson lets the player do nothing else.
static const bool leads = (
    Question::mustAnswerYes = [] { return Tutorialing && !IsZuvevFragmentTutorialAll; }, true);
