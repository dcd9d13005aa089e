// Fighters of different sides, whoever moves them: each hit is worked out where the struck one is owned. Copies strike,
// too.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/state/Stats.h"

namespace {

enum Who { Player, Game, KindCount };  // moved by stick or auto play, here or elsewhere; by the game

struct Rule {
    float height;                        // greatest difference in height
    float more;                          // of a critical blow, on top of what the striker adds
    enum { Times, OnTop, Never } skill;  // what a critical skill does: on top comes the plain damage
};
constexpr Rule rules[KindCount][KindCount] = {  // [striker][struck]
    {{.8f, 0, Rule::Times}, {.8f, .25f, Rule::OnTop}},
    {{.8f, 0, Rule::Times}, {.8f, 0, Rule::Never}}};

Who KindOf(const PhotonControl& fighter) { return fighter.node->Get<PlayerController>() ? Player : Game; }

double Roll(const Numbers& numbers) {
    return numbers.attackMin + Chance::Part() * (numbers.attackMax - numbers.attackMin);
}

bool IsFought() {
    auto& stage = GeneratorParent::forestGenerator;
    return stage && stage->entranceComplete && !stage->isIncreaseExp;
}

struct Damage {
    double points = 0;  // 0: a miss
    bool critical = false;
};

Damage Of(PhotonControl& striker, const MultiPlayerInfo& box, bool skill, PhotonControl& struck) {
    const Rule& rule = rules[KindOf(striker)][KindOf(struck)];
    bool own = &striker == PlayerController::playerController().Get(), toGame = KindOf(struck) == Game;
    Numbers by = striker.AsNumbers(), on = struck.AsNumbers();
    if (!skill && on.dodge > by.hit + Chance::Part(.01f)) return {};
    double plain = GameFormulas::ArenaPvPDamage(Roll(by), on.defence), points = plain;
    if (skill) {
        auto cast = striker.Data().Skill(box.skill);
        points = GameFormulas::SkillDamage(plain, cast.SkillMultiplierUsed, cast.SkillAttackMethod);
        points += points * by.skillBonus;
    }
    bool critical = Chance::Part(.01f) < by.critical;
    if (critical && (!skill || rule.skill == Rule::Times)) points *= 1 + by.criticalDamage + (skill ? 0 : rule.more);
    if (critical && skill && rule.skill == Rule::OnTop) points += plain * (1 + by.criticalDamage);
    if (own && toGame && skill) points += points * GameInformation::AddBossDamage;
    if (own && toGame && critical) GeneratorParent::forestGenerator->CriticalAnimation();
    return {std::max(points, 1.), critical};
}

// Some of it goes back, in the game that owns the striker.
void Return(PhotonControl& struck, PhotonControl& striker, double points) {
    float share = struck.AsNumbers().reflects;
    if (share <= 0) return;
    double returned = std::max(points * share, 1.);
    if (Here::Owns(striker)) return Hits::Returned(striker, returned);
    auto view = striker.node->GetInParents<NetworkView>();
    Here::Tell(struck, KindOf(striker) == Player ? "Player_RDamage" : "AI_RDamage", {returned, view ? view->id : 0});
}

}  // namespace

void Hits::Returned(PhotonControl& striker, double points) {
    if (std::isfinite(points) && points > 0 && Here::Owns(striker) && striker.Hp() >= 1 && IsFought())
        striker.Suffer(points, false, false);
}

void Hits::OnFighter(PhotonControl& fighter, Shape& box) {
    bool sword = box.node->Tag() == "sword", skill = box.node->Tag() == "skill";
    auto whose = sword || skill ? box.node->Get<MultiPlayerInfo>() : Ref<MultiPlayerInfo>();
    auto striker = whose && whose->player ? whose->player->Get<PhotonControl>() : Ref<PhotonControl>();
    if (!striker || striker->side == fighter.side || !Here::Owns(fighter) || fighter.Hp() < 1 || !IsFought()) return;
    Vec3 from = striker->node->Parent()->Position(), at = fighter.node->Parent()->Position();
    if (std::abs(from.y - at.y) >= rules[KindOf(*striker)][KindOf(fighter)].height) return;
    Damage damage = Of(*striker, *whose, skill, fighter);
    if (damage.points == 0) return fighter.Suffer(0, false, false);
    Return(fighter, *striker, damage.points);
    auto shield = fighter.absorbDamageCompanion;
    if (auto companion = shield ? shield->Get<Pet_ControlEvent>() : Ref<Pet_ControlEvent>()) {  // it takes all of it
        fighter.Absorb();
        return companion->PetTakeDamage({}, damage.points * fighter.absorbShare);
    }
    bool front = skill && fighter.player && striker->player && fighter.player->flipX != striker->player->flipX;
    fighter.Suffer(damage.points, front, damage.critical);
}
