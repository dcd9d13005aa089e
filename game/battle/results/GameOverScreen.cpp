#include "game/battle/results/GameOverScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/results/ForestStageClear.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Party.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/net/OlderRequest.h"
#include "game/ui/DynamicYesPopUpScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(GameOverScreen, ActiveScreen, reviveAmount, partyGameover, Revive, Note)
CALLS(GameOverScreen, OnReviveClick, OnBackToVillageClick)

static void OrderControls(bool fallen) {
    auto stage = GeneratorParent::forestGenerator;
    auto panel = stage ? stage->panelController : Ref<Node>();
    if (auto controls = panel ? panel->Get<ControllerScreen>() : Ref<ControllerScreen>())
        controls->SetDrawingOrder(fallen);
}

void GameOverScreen::Show() {
    ActiveScreen::Show();
    OrderControls(true);
    isReviveClicked = false;
    partyGameover->node->SetActive(PartyLink::partyState != PartyState::NONE && Mode::Now().type == ForestType::FOREST);
}

void GameOverScreen::OnDestroyed() {
    ActiveScreen::OnDestroyed();
    OrderControls(false);
}

static bool IsFightOver() {
    return GeneratorParent::forestGenerator && GeneratorParent::forestGenerator->IsFightDecided();
}

void GameOverScreen::OnFrame() {
    if (IsFightOver() && !reviveForFree) {  // the fight is over, so nobody needs to revive
        Revive->SetActive(false);
        Note->SetActive(false);
    }
}

void GameOverScreen::OnReviveClick() {
    if (isReviveClicked) return;
    if (reviveForFree) {
        isReviveClicked = true;
        SoundManager::PlaySFX("Revive");
        return reviveForFree();
    }
    if (IsFightOver()) return;
    if (playerGem < ToIntOr0(reviveAmount->text)) return DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Diamond);
    isReviveClicked = true;
    StartTask(Rise());
}

bool GameOverScreen::IsRevivalPending() {
    auto screen = UIScreenManager::Instance()->GetLoadedScreens("GameOverPanel").As<GameOverScreen>();
    return screen && screen->isReviveClicked;
}

// The server takes the diamonds first: a player who cannot pay stays dead.
Task GameOverScreen::Rise() {
    Answer paid = co_await renewForest::Revive();
    isReviveClicked = false;
    auto stage = GeneratorParent::forestGenerator;
    if (!paid || !stage || stage->IsFightOver()) co_return;  // the party has won meanwhile, and the results are shown
    SoundManager::PlaySFX("Revive");
    stage->Revive();
}

// Puts the player back into the queue for the next raid.
static Task QueueReady() {
    constexpr const char* add = "1";
    std::string playerEntry = Format("{0}:{1}:{2}:{3}+", playerViewID, FinalUsername, PlayerLevel, CharacterPlayer);
    return OlderRequest::Post("BossRaid/BossRaidReadyToMatch", {{"uniqueValue", playerEntry}, {"addOrDelete", add}},
                              [](auto&) {});
}

void GameOverScreen::OnBackToVillageClick() {
    SoundManager::PlayButtonTapSFX();
    if (SceneName == "ForestBoss" && PartyLink::partyState == PartyState::NONE)
        CoroutineHandler::Instance()->RunCoroutine(QueueReady());
    LeaveStage::ReturnToVillage();
}
