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

void Hits::PlayerHitsRival(PlayerControlEvent& rival, Shape& box) {
    bool sword = box.node->Tag() == "sword", skill = box.node->Tag() == "skill";
    auto whose = box.node->Get<MultiPlayerInfo>();
    auto striker = whose && whose->player ? whose->player->Get<PlayerControlEvent>() : Ref<PlayerControlEvent>();
    auto own = PlayerController::playerController();
    bool isOwnHit = (sword || skill) && striker && Here::IsMine(*striker) && own && own->controllerScreen;
    if (!isOwnHit || Here::IsSolo() || Here::IsMine(rival)) return;
    if (!rival.controller || rival.controller->playerHp < 1 || rival.controller->side == own->side) return;
    auto* owner = rival.m_photonview ? RoomClient::Game().FindPlayer(rival.m_photonview->owner) : nullptr;
    if (!owner) return;

    constexpr bool asCriticalBlow = false;
    double attack = AttackMin + Chance::Part() * (AttackMax - AttackMin), defence = Property<double>(*owner, "Def");
    double plain = GameFormulas::PlayerTotalDamage(attack, defence, asCriticalBlow), damage = plain;
    auto stage = GeneratorParent::forestGenerator;
    if (skill) {
        const ControllerScreen& buttons = *own->controllerScreen;
        damage = GameFormulas::SkillDamage(plain, buttons.skillMultiplierUsed, buttons.skillAttackMethod);
        damage += damage * PetAdditionalSkillBonusDamageToPlayer + damage * skillDamageBonus;
        if (stage) {
            stage->CountComboHit();
            stage->MpSliderChange();
            stage->doesUseSkill = true;
        }
    }
    bool critical = Chance::Critical(CriticalRate + PetAdditionalCritRateToPlayer);
    if (critical) damage += plain * CriticalDamage;
    if (critical && stage) stage->CriticalAnimation();
    if (!Mode::Now().rivals) return;
    bool comesFromRight = rival.node->Parent()->Position().x < striker->node->Parent()->Position().x;
    bool isHitFront = comesFromRight != own->player->flipX;
    bool fallsDown = skill;
    RoomClient::Game().Call(rival.m_photonview, "PlayerTakeDamage", *owner,
                            {std::max(damage, 1.), isHitFront, "Player:" + FinalUsername, fallsDown, critical});
}

void PlayerControlEvent::TakeRivalDamage(double damage, bool isHitFront, const std::string& attacker, bool fallDown,
                                         bool critical) {
    bool allowed = Mode::Now().rivals && bossRaidPVPType != pvpType::Impossible;
    if (!allowed || !Here::IsMine(*this) || !std::isfinite(damage) || damage < 1) return;
    FallDownCount = fallDown;
    PlayerTakeDamage(damage, isHitFront, attacker, "", {}, critical);
}
