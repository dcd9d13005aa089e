// Hits that the player takes.
#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/ClipPlayer.h"
#include "engine/world/Mover.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"

using namespace GameInformation;

// Whether only the boss's skills move the character, for example in the raid. Hits by other players always move it.
static bool ResistsKnockback(const std::string& enemy) {
    const bool isRival = bossRaidPVPType != pvpType::Impossible && enemy.find("Player") != enemy.npos;
    return Mode::Now().characterResistsKnockback && !isRival;
}

// In modes without walking a heavy blow pushes the character away. Any other blow only shakes it, and interrupts
// nothing.
static bool IsHeavyBlow(const std::string& motion) { return !Mode::Now().walks && motion == "Attack2"; }
static bool IsLightBlow(const std::string& motion) { return !Mode::Now().walks && motion != "Attack2"; }
static Task ShakeCharacter(Ref<PlayerControlEvent> who) {
    constexpr float far = .15f, secondsBetweenShakes = .04f;
    constexpr int shakeCount = 7;
    for (int i = 0; i < shakeCount; i++) {
        who->node->SetLocalPosition({i % 2 ? -far : far, 0, 0});
        co_await Seconds(secondsBetweenShakes);
    }
    who->node->SetLocalPosition({});
}
static Task PushCharacter(Ref<PlayerController> who, bool isHitFront) {
    constexpr float seconds = .3f, far = 1.5f;
    const bool isHitFromRight = who->player->flipX == isHitFront;  // with `flipX` it looks to the right
    const float way = isHitFromRight ? -far : far;
    for (float left = seconds; left > 0; left -= Time::delta) {
        who->parent->SetPosition(who->parent->Position() + Vec3{way * Time::delta / seconds, 0, 0});
        co_await NextFrame();
    }
}

// Until the tutorial is finished a hit costs 1 health, or nothing once only a fifth of the health is left.
static double DamageTaken(double damage) {
    if (!TutorialDone()) return CurHp > MaxHp * .2 ? 1 : 0;
    return std::max(damage, 1.);
}

void PlayerControlEvent::PlayerTakeDamage(double totalEnemyDamage, bool isHitFront, const std::string& Enemy,
                                          const std::string& EnemyAnimName, Ref<EnemyControlEvent> boss, bool isCrit) {
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || !controller || !controller->controllerScreen || !std::isfinite(totalEnemyDamage)) return;
    ControllerScreen& buttons = *controller->controllerScreen;
    if (stage->IsFightOver() || buttons.isDying) return;
    showDamage = true;  // `TakeBossBlow` may change it
    const bool isSnowLady = Enemy == "SnowLady" || Enemy.find("Snowlady") != Enemy.npos;
    const bool freezes = isSnowLady && !isFreeze && EnemyAnimName.find("Skill") != EnemyAnimName.npos;
    if (freezes) return Freeze(totalEnemyDamage, isHitFront);

    const double damage = DamageTaken(totalEnemyDamage);
    const bool isGrounded = controller->IsGrounded();
    const bool resists = ResistsKnockback(Enemy), isLight = IsLightBlow(EnemyAnimName);
    const bool isCasting = buttons.isUseSkill || buttons.isUseSpecialCombo;
    const bool isInterrupted = !resists && !isLight && !isCasting;
    if (resists && !isFreeze && !controller->isDown && CurHp > 0) TakeBossBlow(boss, EnemyAnimName, isHitFront);
    if (isInterrupted && isGrounded) {
        playerBehaviourEvent = PlayerBehaviourEvent::Hit;
        controller->velocity = {};
        controller->isPressJump = false;
    }
    if (!isLight) {  // the character's combo begins anew
        buttons.isAerialAttack = false;
        controller->groundAttackCount = 1;
    }
    instantiateHitEffect("Attack Splash");
    Here::SendCall(*this, "PlayerInstantiateHitEffect", {"Attack Splash", m_photonview->id});
    LoseHealth(damage, isCrit);
    stage->isNoTakenDamage = false;  // for the missions
    stage->MissX5Count = 0;
    stage->HpSliderChange();

    if (CurHp < 1) {
        if (Mode::Now().rivals) ReportKiller(Enemy);
        Die(isHitFront, isGrounded);
    } else if (isInterrupted) {
        Flinch(isHitFront, isGrounded);
        if (IsHeavyBlow(EnemyAnimName)) StartTask(PushCharacter(controller, isHitFront));
    } else if (isLight) {
        StartTask(ShakeCharacter(this));
    }
}

// What a blow does to a character that resists knockback: a plain one lets it stagger, unless it casts or shows an
// emote, which would never be seen otherwise and ends as soon as it fights. Any other blow is a skill of the boss.
void PlayerControlEvent::TakeBossBlow(Ref<EnemyControlEvent> boss, const std::string& motion, bool isHitFront) {
    if (motion.find("Attack1") == motion.npos) {
        if (boss && onBossHit) onBossHit(*this, *boss, motion);
        return;
    }
    std::string playing = controller->player->AnimationName();
    bool isCasting = playing.find("Skill") != playing.npos;
    bool isShowingEmote = playing.starts_with("[Emotion]");
    if (isCasting || isShowingEmote || bossRaidPVPType != pvpType::Impossible) return;
    playerBehaviourEvent = PlayerBehaviourEvent::Hit;
    Stagger(isHitFront ? "[Battle] Hit 1 BACKUP" : "[Battle] Hit 2 BACKUP");
}

void PlayerControlEvent::LoseHealth(double damage, bool isCrit) {
    const char* kind = isCrit ? "CritDamage" : "TakeDamage";
    if (overDamage) {  // a boss's skill has just taken all health
        overDamage = false;
        kind = "OverDamage";
        InstantiateOverDamageText();
    } else if (showDamage) {  // else a boss's skill has taken a share of the health instead, and shown it
        CurHp -= damage;
        InstantiateDamageText(damage, isCrit && !Mode::Now().characterResistsKnockback);
    }
    if (showDamage) Here::SendCall(*this, "PlayerInstantiateDamageText", {m_photonview->id, kind, damage});
    controller->playerHp = CurHp;
}

// `enemy`: the monster's name, or "Player:" and the name of another player.
void PlayerControlEvent::ReportKiller(const std::string& enemy) {
    auto parts = Split(enemy, ':');
    const std::string name = parts.Count() > 1 ? parts[1] : "";
    const bool isPlayer = enemy.find("Player") != enemy.npos;
    if (isPlayer && !name.empty()) {
        JsonValue killer;
        killer["target"] = name;
        EventClient::Game().Emit("BOSSRAID_USERKILL", killer.Text());
    }
    DyingInPvpArea |= bossRaidPVPType != pvpType::Impossible;
    MemoryPool_Sound::Instance()->NewItem(std::to_string(CharacterPlayer) + "_Die");
}

void PlayerControlEvent::PlayerDodgeDamage() {
    if (playerTextPosition) DamageTexts::Show(playerTextPosition->DrawnPosition(), "Miss", White, 45);
    auto stage = GeneratorParent::forestGenerator;
    if (!stage || !Here::IsMine(*this)) return;
    stage->MissX5Count++;
    if (stage->MissX5Count == 5) {
        stage->MissX5Count = 0;
        stage->isMissX5Counter++;
    }
}
void PlayerControlEvent::PlayerAbsorbDamage() {
    if (playerTextPosition)
        DamageTexts::Show(playerTextPosition->DrawnPosition(), Localization::Localize("Absorbs"), White, 45);
}
void PlayerControlEvent::InstantiateDamageText(double totalEnemyDamage, bool isCrit) {
    if (playerTextPosition)
        DamageTexts::Show(playerTextPosition->DrawnPosition(), totalEnemyDamage, isCrit ? "CritDamage" : "TakeDamage");
}
void PlayerControlEvent::InstantiateOverDamageText() {
    if (playerTextPosition) DamageTexts::Show(playerTextPosition->DrawnPosition(), "9999999999", Color{1, 0, 0, 1}, 45);
}

void PlayerControlEvent::OnBattlingPlayer() {
    if (controller) controller->StartBattling();
}
