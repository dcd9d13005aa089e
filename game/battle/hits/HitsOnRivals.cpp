// Players hit players, in raids where they may fight each other: the attacker's game works out the damage, and the
// struck player's game takes it off.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/hud/ControllerScreen.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"

using namespace GameInformation;

// Returns the value of a player's property; an empty value if there is none of this type.
template <class T>
static T Property(const RoomPlayer& player, std::string_view name) {
    const Value* value = FindProp(player.props, name);
    return value && std::holds_alternative<T>(*value) ? std::get<T>(*value) : T();
}

// Returns this player's character if the box belongs to his sword or to one of his skills; else null.
static Ref<PlayerControlEvent> OwnStriker(const Shape& box) {
    const bool isWeapon = box.node->Tag() == "sword" || box.node->Tag() == "skill";
    auto weaponOwner = box.node->Get<MultiPlayerInfo>();
    if (!isWeapon || !weaponOwner || !weaponOwner->player) return {};
    auto striker = weaponOwner->player->Get<PlayerControlEvent>();
    return striker && Here::IsMine(*striker) ? striker : Ref<PlayerControlEvent>();
}

static double SkillDamage(const ControllerScreen& buttons, double blowDamage) {
    const double damage = GameFormulas::SkillDamage(blowDamage, buttons.skillMultiplierUsed, buttons.skillAttackMethod);
    return damage + (damage * PetAdditionalSkillBonusDamageToPlayer + damage * skillDamageBonus);
}

static void CountSkillHit(ForestGenerator& stage) {
    stage.CountComboHit();
    stage.MpSliderChange();     // the skill has cost mana
    stage.doesUseSkill = true;  // for the stage's missions
}

static bool IsHitFront(const PlayerControlEvent& rival, const PlayerControlEvent& striker, bool strikerLooksRight) {
    const bool comesFromRight = rival.node->Parent()->Position().x < striker.node->Parent()->Position().x;
    return comesFromRight != strikerLooksRight;
}

struct DamageToRival {
    double points;
    bool isCritical;
};
static DamageToRival RollDamage(const ControllerScreen& buttons, bool isSkill, double defence) {
    constexpr bool asCriticalBlow = false;
    const double attack = AttackMin + Chance::RandomFloat() * (AttackMax - AttackMin);
    const double blowDamage = GameFormulas::PlayerTotalDamage(attack, defence, asCriticalBlow);
    const double points = isSkill ? SkillDamage(buttons, blowDamage) : blowDamage;
    const bool isCritical = Chance::Critical(CriticalRate + PetAdditionalCritRateToPlayer);
    return {isCritical ? points + blowDamage * CriticalDamage : points, isCritical};
}

void Hits::PlayerHitsRival(PlayerControlEvent& rival, Shape& box) {
    auto striker = OwnStriker(box);  // this player's character, if the box is its weapon; else null
    auto ownCharacter = PlayerController::playerController();  // the same character's controller
    if (!striker || !ownCharacter || !ownCharacter->controllerScreen) return;
    const bool isOtherPlayer = !Here::IsSolo() && !Here::IsMine(rival);
    const bool isAlive = rival.controller && rival.controller->playerHp >= 1;
    if (!isOtherPlayer || !isAlive || rival.controller->side == ownCharacter->side) return;
    // `rival` is the character that was hit, `rivalsPlayer` the member of the room who plays it
    auto* rivalsPlayer = rival.m_photonview ? RoomClient::Game().FindPlayer(rival.m_photonview->owner) : nullptr;
    if (!rivalsPlayer) return;

    const bool isSkill = box.node->Tag() == "skill";
    const double defence = Property<double>(*rivalsPlayer, "Def");
    const DamageToRival damage = RollDamage(*ownCharacter->controllerScreen, isSkill, defence);
    auto stage = GeneratorParent::forestGenerator;
    if (isSkill && stage) CountSkillHit(*stage);
    if (damage.isCritical && stage) stage->CriticalAnimation();
    const bool canHurtRivals = Mode::Now().rivals;  // elsewhere this player only sees his hit
    if (!canHurtRivals) return;
    const bool isHitFront = IsHitFront(rival, *striker, ownCharacter->player->flipX);
    const bool fallsDown = isSkill;
    // the rival's own game takes the damage off
    RoomClient::Game().Call(
        rival.m_photonview, "PlayerTakeDamage", *rivalsPlayer,
        {std::max(damage.points, 1.), isHitFront, "Player:" + FinalUsername, fallsDown, damage.isCritical});
}

void PlayerControlEvent::TakeRivalDamage(double damage, bool isHitFront, const std::string& attacker, bool fallDown,
                                         bool critical) {
    bool allowed = Mode::Now().rivals && bossRaidPVPType != pvpType::Impossible;
    if (!allowed || !Here::IsMine(*this) || !std::isfinite(damage) || damage < 1) return;
    FallDownCount = fallDown;
    PlayerTakeDamage(damage, isHitFront, attacker, "", {}, critical);
}
