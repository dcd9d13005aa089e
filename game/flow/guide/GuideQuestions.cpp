// The question whether to skip the tutorial, and what happens after a yes.
#include "game/battle/stage/LeaveStage.h"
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
    if (Tutorialing) {  // in a later lesson: only that one ends
        Guide::Leave();
        bool isInArena = Scenes::Active() == "ArenaLobby" || Scenes::Active() == "ArenaField";
        co_return isInArena ? ArenaHandler::ToLobby() : Guide::ReloadVillage();
    }
    co_await ServerFunction::ClearAllTutorial({});
    // If the server refuses, the player has read why, and the lesson goes on.
    if (!TutorialDone()) co_return Question::resumePausedStage();
    Guide::Leave();
    if (UIScreenManager::Instance()->IsVisible("ForestHUDPanel")) LeaveStage::RemovePickedUpGold();
    Guide::ReloadVillage();
}

static void ClosePanels() {
    auto& screens = *UIScreenManager::Instance();
    auto open = [&](const char* panel) { return screens.IsVisible(panel); };
    auto close = [&](std::initializer_list<const char*> panels) {
        for (auto panel : panels) screens.ForceHide(panel);
    };
    bool bag = open("InventorySystemPanel"), smith = open("BlacksmithPanel");
    if (bag && open("EquipmentPanel")) close({"InventorySystemPanel", "EquipmentPanel", "ItemDetailWindowPanel"});
    if (bag && smith) close({"BlacksmithPanel", "InventorySystemPanel", "BlacksmithUpgradeEquipmentPanel"});
    if (open("CompanionInventoryPanel"))
        close({"CompanionInventoryPanel", "CompanionPVEEquipPanel", "CompanionDetailPanel"});
    close({"SkillsPanel"});
}

void Guide::OfferToSkip(std::string_view question, std::string_view cost) {
    auto asked = Question::Ask("", [] {  // `InitializeMessage` sets its texts
        ClosePanels();
        CoroutineHandler::Instance()->RunCoroutine(Skip());
    });
    if (!asked) return;
    asked->interrupts = true;
    asked->InitializeMessage(question, cost);
}
// During a later lesson, questions can only be answered with yes.
static const bool mustAnswerYesRegistered = [] {
    Question::mustAnswerYes = [] { return Tutorialing && !IsZuvevFragmentTutorialAll; };
    return true;
}();
