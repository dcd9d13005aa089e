// The player's blows: four on the ground that follow each other, three in the air.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stage.h"

using namespace GameInformation;
using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;
using Combo = PhotonControl::PlayerAttackCombo;

// --- On the ground

namespace {
struct ComboStep {
    const char* motion;
    float seconds[2];  // until the next blow can follow: for a man, for a woman
    float rest;        // seconds after that until the character stands again
    int firstSoundNumber, lastSoundNumber;
    float reach;  // how far the sword's hit box reaches
};
constexpr ComboStep blows[] = {{"[Attack] Basic Combo 1", {.57f, .6f}, .175f, 1, 6, .55f},
                               {"[Attack] Basic Combo 2", {.48f, .48f}, .475f, 1, 6, .45f},
                               {"[Attack] Basic Combo 3", {.54f, .45f}, 0, 7, 9, .45f},
                               {"[Attack] Basic Combo 4", {1.05f, 1.05f}, 0, 10, 12, .45f}};
constexpr int lastComboStep = 4;
}  // namespace

void PlayerController::AttackPressGround() {
    StopAllTasks();
    Swing(std::clamp(groundAttackCount, 1, lastComboStep));
}

void PlayerController::Swing(int comboStep) {
    const ComboStep& blow = blows[comboStep - 1];
    float seconds = blow.seconds[CharacterPlayer == 0 || Mode::Now().sameAttackSpeedForAll ? 0 : 1];
    SetPlayerAttackSFX(comboStep);
    playerAttackCombo = Combo(comboStep - 1);
    groundAttackCount = comboStep % lastComboStep + 1;
    groundAttactResetTimer = comboStep == lastComboStep ? seconds : seconds * player->Duration(blow.motion) * 1.5f;
    if (auto box = NormalAttackObj ? NormalAttackObj->Get<Shape>() : Ref<Shape>()) box->radius = blow.reach;
    SkeletonChange(blow.motion, false, 1);
    if (comboStep == lastComboStep) StartTask(ShakeCameraLater());
    StartTask(ComboTimer(seconds, isAutoPlay() ? 0 : blow.rest));
}

void PlayerController::SetPlayerAttackSFX(int comboStep) {
    const ComboStep& blow = blows[comboStep - 1];
    std::string name = std::to_string(CharacterPlayer) + "_Attack_";
    auto sounds = MemoryPool_Sound::Instance();
    for (int i = 1; comboStep != lastComboStep && i <= 9; i++) sounds->StopItem(name + std::to_string(i));
    sounds->NewItem(name + std::to_string(Random(blow.firstSoundNumber, blow.lastSoundNumber)));
}

// A tap on the attack button in the last quarter of a blow starts the next one at its end.
Task PlayerController::ComboTimer(float firstTime, float secondTime) {
    PlayerAction holds;
    ControllerScreen& buttons = *controllerScreen;
    bool last = playerAttackCombo == Combo::FourthdAttack;
    bool floor = Mode::Now().walksOnTwoAxes;
    if (!last && !floor) Press((player->flipX ? 2.f : -2.f) * RunSpeed());
    if (!last && floor && !isAutoPlay()) Walk(player->flipX ? 1 : -1, 0);
    // parts of the blow's time: when it is heard to hit, and when a tap counts for the next blow
    constexpr float meets = .4f, opens = .75f;
    co_await Seconds(firstTime * meets);
    auto sounds = MemoryPool_Sound::Instance();
    if (FindClosestEnemyHitSlashEffect()) sounds->NewItem("SlashHitEffect");
    sounds->NewItem("SlashMiss");
    co_await Seconds(firstTime * (opens - meets));
    if (!last) buttons.isCanAttack = buttons.isUseCombo = false;
    co_await Seconds(firstTime * (1 - opens));
    if (last) buttons.isUseCombo = false;
    buttons.isCanAttack = true;
    if (buttons.isUseCombo) {
        BeginAttack();
        AttackPressGround();
        co_return;
    }
    co_await Seconds(secondTime);
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Idle;
}

Task PlayerController::ShakeCameraLater() {
    co_await Seconds(.4);
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount() > 0) co_return;
    if (auto camera = Camera::Main()) camera->node->GetOrAdd<CameraShake>()->Shake(.12f, .25f);
}

// --- In the air

void PlayerController::AttackPressAir() {
    constexpr float speeds[] = {1.1306f, 1.1334f, 1.1334f};
    int step = std::clamp(airAttackCount, 1, 3);
    SetPlayerAttackSFX(step);
    airAttackCount = step % 3 + 1;
    controllerScreen->isAerialAttack = true;
    controllerScreen->AirAttackPlaying |= step == 3;
    StartTask(AerialTimer());
    SkeletonChange("[Attack] Aerial Attack " + std::to_string(step), false, speeds[step - 1], .2f);
}

Task PlayerController::AerialTimer() {
    PlayerAction holds;
    co_await Seconds(.5);
    controllerScreen->isAerialAttack = false;
    Play("[Battle] Falling Down", false);
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Idle;
}

// --- Monsters in view: a blow may hurt them, and they stand still for a skill

void PlayerController::BeginAttack() {
    // without a stick the player cannot turn the character
    if (!Mode::Now().walks) {
        TargetNearestEnemy();
        PlayerFaceToEnemy();
    }
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Attack;
    FindAllEnemySeenInCameraWhenAttack();
    if (!Here::IsRoomMaster()) Here::SendCall(*this, "FindAllEnemySeenInCameraWhenAttack");
}

void PlayerController::FindAllEnemySeenInCameraWhenAttack() {
    for (auto& monster : BattleField::Of(Combatant::Monster))
        if (monster.seen && monster.body)  // the room's master may have removed it since this step began
            monster.body->Get<EnemyControlEvent>()->isSwordWillDamage = true;
}

static void FreezeCompanions(int side, bool on) {
    for (auto* companion : Pet_ControlEvent::AllOnField())
        if (companion->side == side && companion->pet &&
            companion->petBehaviourEvent != Pet_ControlEvent::PetBehaviourEvent::Dying)
            companion->pet->timeScale = on ? 0.f : 1.f;
}
void PlayerController::FindAllEnemySeenInCameraForSkill() {
    FreezeCompanions(side, true);
    for (auto& stander : BattleField::Of(Combatant::Monster)) {
        if (!stander.seen || !stander.body) continue;
        auto monster = stander.body->Get<EnemyControlEvent>();
        monster->enemy->timeScale = 0;
        monster->isSkillUsed = true;
        monstersStoppedBySkill.Add(monster);
    }
}

void PlayerController::ResumeStoppedMonsters() {
    for (auto& monster : monstersStoppedBySkill)
        if (monster) {
            monster->isSkillUsed = false;
            monster->enemy->timeScale = monster->isFreezeFragment ? 0.f : 1.f;
        }
    monstersStoppedBySkill.clear();
    FreezeCompanions(side, false);
}

bool PlayerController::FindClosestEnemyHitSlashEffect() {
    constexpr float earshot = 5.9f;
    float x = parent->Position().x;
    for (auto& monster : BattleField::Of(Combatant::Monster)) {
        float ahead = (monster.at.x - x) * (player->flipX ? 1.f : -1.f);
        if (monster.seen && ahead >= 0 && ahead <= earshot) return true;
    }
    return false;
}
