// The end of a stage, and the revival of the player.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "engine/world/Mover.h"
#include "game/battle/hud/ForestHUDScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/PlayerController_CameraManager.h"
#include "game/battle/player/PlayerSpawner_Photon.h"
#include "game/battle/results/ForestStageClear.h"
#include "game/battle/results/GameOverScreen.h"
#include "game/battle/results/StageResult.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/shots/EnemyBullet.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/battle/stage/LeaveStage.h"
#include "game/battle/stage/StageCalls.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;

void ForestGenerator::End(bool won) {
    if (IsFightOver()) return;
    isIncreaseExp = true;  // the fight is over
    // A fight with other players goes on while "Pause" is open, so that panel may still be open now.
    if (auto screens = UIScreenManager::Instance(); screens->IsVisible("PausePanel")) {
        for (auto panel : {"DynamicYesNoConfirmationPanel", "PausePanel"}) screens->ForceHide(panel);
        SetPaused(false);
    }
    ShowBattleHud(false);
    if (autoPlayButtonOff) autoPlayButtonOff->SetActive(false);
    if (miniMap) miniMap->SetActive(false);
    if (petCutSceneCanvas)  // ends a companion's cut scene, as the task that would end it is stopped
        for (Node* scene : petCutSceneCanvas->Children()) scene->SetActive(false);
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Clear;
    StopFightTasks();
    m_pCore->OnFightEnded(won);
}

void ForestGenerator::Reward() {
    if (hasGivenReward) return;
    hasGivenReward = true;
    ClearTime[StageAvailable] = ToInt(clearTime);
    StageResult::Keep();
    StageResult::Now().asking = CoroutineHandler::Instance()->RunCoroutine(renewForest::DropZone());
}

// Tells a party's member why he wins nothing. If the party has no tries left, he also leaves it.
static void RefuseReward(bool isDead) {
    if (isDead) {
        DynamicErrorScreen::Say("You can't get compensation because you're dead.");
        PartyLink::isDiePartyMember = true;
    } else {
        DynamicErrorScreen::Say("The internet connection is lost and cannot be rewarded.");
        PartyLink::notReachableStageClear = true;
    }
    if (PartyLink::DestroyParty) PartyLink::DestroyParty();
}

// In a party a member who is dead or has lost the connection wins nothing.
void ForestGenerator::ShowResult() {
    if (StageNameLabel) StageNameLabel->text.clear();  // the result panels show it themselves
    // a player who is just paying for his revival counts as alive
    if (GameOverScreen::IsRevivalPending()) CurHp = MaxHp;
    // a player is also alone if his party waits in the village
    const bool isWithParty = PartyLink::partyState != PartyState::NONE && !Here::IsSolo();
    const bool isDead = CurHp < 1, hasLostConnection = PartyLink::notReachable;
    const bool winsNothing = isWithParty && (isDead || hasLostConnection);
    if (winsNothing) return RefuseReward(isDead);
    Reward();
    UIScreenManager::Instance()->Show("StageClearPanel");
}

void ForestGenerator::HidePhotonViewObj() {
    for (auto& view : Node::FindComponents<NetworkView>()) view->node->SetActive(false);
    // else shots would hang in the air
    for (auto& shot : Node::FindComponents<EnemyBullet>()) shot->node->SetActive(false);
}

// --- Revival

// Puts the character where it fell, or in the temple where it started, and tells the other players' games.
static void PlaceRevived(PlayerController& player) {
    Ref<Node> root = player.parent;
    const Vec3 fell = player.node->Position();
    root->SetPosition(Mode::Now().hasMonsterAreas ? PlayerSpawner_Photon::templeSpawnPosition
                                                  : Vec3(fell.x, fell.y, root->Position().z));
    player.node->SetLocalPosition({});
    Here::SendCall(player, "PlayerResetPosition", {root->Position(), player.parentPhotonView->id});
    const Vec3 scale = root->LocalScale();
    const bool isMirrored = scale.x < 0;
    if (!isMirrored) return;
    root->SetLocalScale({-scale.x, scale.y, scale.z});
    Here::SendCall(player, "PlayerLocalScale", {root->LocalScale(), player.parentPhotonView->id});
    player.player->flipX = !player.player->flipX;  // so that it still looks to the same side
}

// The character gets up with full health and mana.
static void GetUp(PlayerController& player, PlayerControlEvent& body) {
    constexpr const char* rising = "[Battle] Revive";
    player.SkeletonChange(rising, PlayerController::once);
    body.StartTask(body.CompleteHitAnim(rising));  // it is free again when the whole motion is over
    body.StartTask(body.CompleteReviveAnim(rising));
    CurHp = MaxHp;
    CurMp = MaxMp;
    player.playerHp = CurHp;
}

void ForestGenerator::Revive() {
    auto hud = UIScreenManager::Instance()->GetLoadedScreens("ForestHUDPanel").As<ForestHUDScreen>();
    auto player = PlayerController::playerController();
    auto body = PlayerControlEvent::playerControlEvent();
    if (!player || !body || !player->controllerScreen) return void(StartTask(ReviveLater()));
    if (hud) hud->node->SetActive(true);
    PlaceRevived(*player);
    GetUp(*player, *body);
    HpSliderChange();
    MpSliderChange();
    if (hud) hud->ShowMoney();
    UIScreenManager::Instance()->ForceHide("GameOverPanel");
    StartTask(FinishRevival());
}

// Waits for the character: there is none while the connection is lost.
Task ForestGenerator::ReviveLater() {
    co_await Until([] {
        auto player = PlayerController::playerController();
        return player && player->controllerScreen;
    });
    Revive();
}

Task ForestGenerator::FinishRevival() {
    co_await Seconds(1);
    isDelayReviveDone = true;
    if (auto player = PlayerController::playerController())
        if (player->m_pCameraManager) player->m_pCameraManager->m_pCamera->Reset(*player);
}

// --- "Advance forward!" after a defeat: the run goes on with the previous stage, as long as there is stamina

static bool HasBetterGearInBag() {
    for (int kind : {ItemSlot::Weapon, ItemSlot::Armor})
        for (auto& thing : InventoryDataHandler::Instance().Things(kind))
            if (RequiredLevelOf(thing) <= PlayerLevel && Compared(thing) > 0) return true;
    return false;
}

// If better equipment lies in the bag the run ends, as the player would be defeated again and again without it.
Task ForestGenerator::StageRestart() {
    constexpr int noStamina = 1, betterGear = 7;  // the village tells the player why the run has ended
    co_await Connecting::CoverIfSlow(InventoryDataHandler::Instance().LoadInventoryData());
    if (HasBetterGearInBag()) {
        ChargingEnd = betterGear;
        co_return LeaveStage::Now();
    }
    co_await CoroutineHandler::Instance()->RunCoroutine(renewForest::SetRequiredStamina());
    if (PlayerStamina >= PlayerRequiredStamina) {
        isAutoRepeat = true;
        SetisAutoPlay(true);
        co_return renewForest::enterChosenStage();
    }
    ChargingEnd = noStamina;
    LeaveStage::Now();
}

// --- Ways out

void ForestGenerator::OnReplayAction() { m_pForestStageClear->OnReplayAction(); }
void ForestGenerator::OnClickReturnVillageAction(int type) { m_pForestStageClear->OnClickReturnVillageAction(type); }
void ForestGenerator::OnClickReturnWorldMapAction() { m_pForestStageClear->OnClickReturnWorldMapAction(); }
void ForestGenerator::OnClickNextStageAction() { m_pForestStageClear->OnClickNextStageAction(); }
