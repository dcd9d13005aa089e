#include "game/battle/results/GameOverScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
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

using namespace GameInformation;

FIELDS(GameOverScreen, ActiveScreen, reviveAmount, partyGameover)
CALLS(GameOverScreen, OnReviveClick, OnBackToVillageClick)

void GameOverScreen::Show() {
    ActiveScreen::Show();
    isReviveClicked = false;
    partyGameover->node->SetActive(PartyLink::partyState != PartyState::NONE && Mode::Now().type == ForestType::FOREST);
}

void GameOverScreen::OnReviveClick() {
    if (isReviveClicked) return;
    if (elsewhere) {  // the arena's players get up for nothing
        isReviveClicked = true;
        SoundManager::PlaySFX("Revive");
        return elsewhere();
    }
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->isIncreaseExp) return;  // won without this player: there is nothing to get up for
    if (playerGem < ToIntOr0(reviveAmount->text)) return DynamicYesPopUpScreen::Open(DynamicYesPopUpScreen::Diamond);
    isReviveClicked = true;
    StartTask(Rise());
}

// Paid first: whoever cannot pay stays down.
Task GameOverScreen::Rise() {
    Answer paid = co_await renewForest::Revive();
    isReviveClicked = false;
    auto stage = GeneratorParent::forestGenerator;
    if (!paid || !stage) co_return;
    SoundManager::PlaySFX("Revive");
    stage->Revive();
}

// Back into the queue for the next raid.
static Task QueueReady() {
    std::string own = Format("{0}:{1}:{2}:{3}+", playerViewID, FinalUsername, PlayerLevel, CharacterPlayer);
    return OlderRequest::Post("BossRaid/BossRaidReadyToMatch", {{"uniqueValue", own}, {"addOrDelete", "1"}},
                              [](auto&) {});
}

void GameOverScreen::OnBackToVillageClick() {
    SoundManager::PlayButtonTapSFX();
    if (SceneName == "ForestBoss" && PartyLink::partyState == PartyState::NONE)
        CoroutineHandler::Instance()->RunCoroutine(QueueReady());
    LeaveStage::ToVillage();
}
