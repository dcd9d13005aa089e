// Skipping the guide.
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

using Question = DynamicYesNoConfirmationScreen;
using namespace GameInformation;

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

static void SkipGuide(Question&) {
    ChangeToScene(EToScene::LOBBY);
    Tutorial_ID = guideDone;
    Manager().BackLoadingScreen(2);
    bool hub = Manager().IsVisible("LobbyHUDPanel"), stage = Manager().IsVisible("ForestHUDPanel");
    if (!hub && stage && Question::leaveStage) Question::leaveStage();
    if (hub || stage) Scenes::Load("LoadingScreen");
}

static const bool answered = Question::Yes(&Question::isTutorial, SkipGuide);
// A later lesson lets the player do nothing else.
static const bool leads = (
    Question::mustAnswerYes = [] { return Tutorialing && !IsZuvevFragmentTutorialAll; }, true);
