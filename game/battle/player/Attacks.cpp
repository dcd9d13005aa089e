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
    float secondsOfMan, secondsOfWoman;  // until the next blow can follow
    float rest;                          // seconds after that until the character stands again
    int firstSoundNumber, lastSoundNumber;
    float reach;  // how far the sword's hit box reaches
};
constexpr ComboStep blows[] = {{"[Attack] Basic Combo 1", .57f, .6f, .175f, 1, 6, .55f},
                               {"[Attack] Basic Combo 2", .48f, .48f, .475f, 1, 6, .45f},
                               {"[Attack] Basic Combo 3", .54f, .45f, 0, 7, 9, .45f},
                               {"[Attack] Basic Combo 4", 1.05f, 1.05f, 0, 10, 12, .45f}};
constexpr int lastComboStep = 4;
}  // namespace

void PlayerController::AttackPressGround() {
    StopAllTasks();
    Swing(std::clamp(groundAttackCount, 1, lastComboStep));
}

void PlayerController::Swing(int comboStep) {
    const ComboStep& blow = blows[comboStep - 1];
    bool isLast = comboStep == lastComboStep;
    bool isAsFastAsMen = CharacterPlayer == 0 || Mode::Now().sameAttackSpeedForAll;
    float seconds = isAsFastAsMen ? blow.secondsOfMan : blow.secondsOfWoman;
    SetPlayerAttackSFX(comboStep);
    playerAttackCombo = Combo(comboStep - 1);
    groundAttackCount = isLast ? 1 : comboStep + 1;
    // a tap within this time goes on with the next blow, a later one begins with the first again
    groundAttactResetTimer = isLast ? seconds : seconds * player->Duration(blow.motion) * 1.5f;
    Ref<Shape> swordBox = NormalAttackObj ? NormalAttackObj->Get<Shape>() : Ref<Shape>();
    if (swordBox) swordBox->radius = blow.reach;
    SkeletonChange(blow.motion, once);
    if (isLast) StartTask(ShakeCameraLater());
    StartTask(ComboTimer(seconds, isAutoPlay() ? 0 : blow.rest));  // auto play strikes again without a rest
}

void PlayerController::SetPlayerAttackSFX(int comboStep) {
    const ComboStep& blow = blows[comboStep - 1];
    std::string name = std::to_string(CharacterPlayer) + "_Attack_";
    auto sounds = MemoryPool_Sound::Instance();
    constexpr int soundsBeforeLastBlow = 9;
    if (comboStep != lastComboStep)  // the last blow lets the sound of the one before end
        for (int number = 1; number <= soundsBeforeLastBlow; number++) sounds->StopItem(name + std::to_string(number));
    sounds->NewItem(name + std::to_string(Random(blow.firstSoundNumber, blow.lastSoundNumber)));
}

// From now on, a tap orders the next blow: it sets `isUseCombo`.
static void AllowTapForNextBlow(ControllerScreen& buttons) {
    buttons.isCanAttack = false;
    buttons.isUseCombo = false;
}

// Times a blow. A tap on the attack button in its last quarter starts the next one at its end.
Task PlayerController::ComboTimer(float blowSeconds, float restSeconds) {
    PlayerAction busyMeanwhile;
    ControllerScreen& buttons = *controllerScreen;
    const bool canBlowFollow = playerAttackCombo != Combo::FourthdAttack;  // the fourth ends the combo
    if (canBlowFollow) StepForward();

    constexpr float soundAt = .4f, tapCountsFrom = .75f;  // parts of the blow's time
    co_await Seconds(blowSeconds * soundAt);
    PlayBlowSound();
    co_await Seconds(blowSeconds * (tapCountsFrom - soundAt));
    if (canBlowFollow) AllowTapForNextBlow(buttons);
    co_await Seconds(blowSeconds * (1 - tapCountsFrom));

    buttons.isCanAttack = true;
    const bool beginsNextBlow = canBlowFollow && buttons.IsNextBlowOrdered();
    if (beginsNextBlow) {
        BeginAttack();
        co_return AttackPressGround();
    }
    buttons.isUseCombo = false;
    co_await Seconds(restSeconds);
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Idle;
}

// The sword is always heard, and also its hit if a monster stands in front of it.
void PlayerController::PlayBlowSound() {
    auto sounds = MemoryPool_Sound::Instance();
    if (FindClosestEnemyHitSlashEffect()) sounds->NewItem("SlashHitEffect");
    sounds->NewItem("SlashMiss");
}

// The character moves a little forward with its blow.
void PlayerController::StepForward() {
    int ahead = player->flipX ? 1 : -1;
    if (!Mode::Now().walksOnTwoAxes)
        MoveSideways(float(ahead) * 2 * RunSpeed());
    else if (!isAutoPlay())
        Walk(ahead, 0);
}

Task PlayerController::ShakeCameraLater() {
    co_await Seconds(.4);
    auto stage = GeneratorParent::forestGenerator;
    if (stage && stage->petCutSceneCanvas && stage->petCutSceneCanvas->ChildCount() > 0) co_return;
    if (auto camera = Camera::Main()) camera->node->GetOrAdd<CameraShake>()->Shake(.12f, .25f);
}

// --- In the air

void PlayerController::AttackPressAir() {
    constexpr float motionSpeeds[] = {1.1306f, 1.1334f, 1.1334f};
    constexpr int lastStep = 3;
    constexpr float mix = .2f;  // seconds in which the motion before passes over into this one
    int step = std::clamp(airAttackCount, 1, lastStep);
    SetPlayerAttackSFX(step);
    airAttackCount = step == lastStep ? 1 : step + 1;
    controllerScreen->isAerialAttack = true;
    if (step == lastStep) controllerScreen->AirAttackPlaying = true;  // no further blow before it lands
    StartTask(AerialTimer());
    SkeletonChange("[Attack] Aerial Attack " + std::to_string(step), once, motionSpeeds[step - 1], mix);
}

Task PlayerController::AerialTimer() {
    PlayerAction busyMeanwhile;
    co_await Seconds(.5);
    controllerScreen->isAerialAttack = false;
    Play("[Battle] Falling Down", once);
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

// Lets the sword hurt each monster in view once more.
void PlayerController::FindAllEnemySeenInCameraWhenAttack() {
    for (auto& monster : BattleField::Of(Combatant::Monster))
        if (monster.seen && monster.body)  // the room's master may have removed it since this step began
            monster.body->Get<EnemyControlEvent>()->isSwordWillDamage = true;
}

static void SetSpeedOfCompanions(int side, float timeScale) {
    for (auto* companion : Pet_ControlEvent::AllOnField())
        if (companion->side == side && companion->pet &&
            companion->petBehaviourEvent != Pet_ControlEvent::PetBehaviourEvent::Dying)
            companion->pet->timeScale = timeScale;
}
// Stops the companions and all monsters in view, until `ResumeStoppedMonsters`.
void PlayerController::FindAllEnemySeenInCameraForSkill() {
    SetSpeedOfCompanions(side, 0);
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
            monster->enemy->timeScale = monster->isFreezeFragment ? 0.f : 1.f;  // a frozen one stays still
        }
    monstersStoppedBySkill.clear();
    SetSpeedOfCompanions(side, 1);
}

// Returns whether a monster stands so near ahead that a blow sounds as if it hit.
bool PlayerController::FindClosestEnemyHitSlashEffect() {
    constexpr float farthest = 5.9f;
    float x = parent->Position().x;
    for (auto& monster : BattleField::Of(Combatant::Monster)) {
        float ahead = player->flipX ? monster.at.x - x : x - monster.at.x;
        if (monster.seen && ahead >= 0 && ahead <= farthest) return true;
    }
    return false;
}
