// Hits between fighters and companions of different sides, whoever moves them. The game that owns the struck one works
// out the hit, also when the striker is a copy of another player's fighter.
#include "engine/net/rooms/RoomClient.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/world/Shape.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/companions/Pet_Info.h"
#include "game/battle/effects/DamageTexts.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/formulas/GameFormulas.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/state/Stats.h"

namespace {

// `Player`: a character that a player moves by stick or auto play, in any player's game. `Computer`: a character that
// the computer moves.
enum Who { Player, Computer, Companion, KindCount };

struct Rule {
    float height;              // greatest difference in height at which a hit counts
    float moreCriticalDamage;  // added to the damage of critical attacks, as a share
    enum { MultipliesDamage, AddsCriticalBlow, IsLikeOthers } criticalSkill;
};
constexpr float anyHeight = 1e9f;
constexpr Rule hitRules[KindCount][KindCount] = {  // [striker][struck]
    {{.8f, 0, Rule::MultipliesDamage}, {.8f, .25f, Rule::AddsCriticalBlow}, {1, 0, Rule::MultipliesDamage}},
    {{.8f, 0, Rule::MultipliesDamage}, {.8f, 0, Rule::IsLikeOthers}, {1, 0, Rule::MultipliesDamage}},
    {{anyHeight, 0, Rule::MultipliesDamage}, {.8f, 0, Rule::MultipliesDamage}, {1, 0, Rule::MultipliesDamage}}};

struct Body {  // one of the two in a hit: a fighter or a companion
    Ref<PhotonControl> fighter;
    Ref<Pet_ControlEvent> companion;

    explicit operator bool() const { return fighter || companion; }
    const Component& Part() const { return fighter ? static_cast<const Component&>(*fighter) : *companion; }
    Who Kind() const {
        if (companion) return Companion;
        return fighter->node->Get<PlayerController>() ? Player : Computer;
    }
    int Side() const { return companion ? companion->side : fighter->side; }
    double Hp() const { return companion ? companion->thisPetInfo->tempPetHp : fighter->Hp(); }
    Vec3 At() const { return companion ? companion->node->Position() : fighter->node->Parent()->Position(); }

    Numbers CombatStats() const {  // the stats that count against players and their companions
        if (fighter) return fighter->CombatStats();
        const Pet_Info& info = *companion->thisPetInfo;
        Numbers numbers = info.CombatStats();
        numbers.attackMin = info.m_PVPpetAtkMin;
        numbers.attackMax = info.m_PVPpetAtkMax;
        numbers.defence = info.Defence;
        numbers.reflectedDamageShare += companion->reflectedDamageShare;
        return numbers;
    }
    void ShowMiss() const {
        constexpr double missed = 0;
        if (fighter) return fighter->TakeDamage(missed);
        constexpr int textSize = 30;
        auto& place = companion->spawnPointMonsterText;
        DamageTexts::Show(place ? place->DrawnPosition() : companion->node->Position(), "Miss", White, textSize);
        Here::SendCall(*companion, "PetMissDamage", {companion->ViewId()});
    }
};

struct Hit {
    Body by;
    bool skill = false;
    int cast = 0;                       // id of the fighter's skill
    void (*end)(Shape& box) = nullptr;  // ends the shot
};

Hit ReadHit(Shape& box) {
    const std::string& tag = box.node->Tag();
    if (tag == "sword" || tag == "skill") {
        auto weaponOwner = box.node->Get<MultiPlayerInfo>();
        if (weaponOwner && weaponOwner->player)
            return {.by = {.fighter = weaponOwner->player->Get<PhotonControl>()},
                    .skill = tag == "skill",
                    .cast = weaponOwner->skill};
    }
    auto companionsWeapon = tag == "DamagePet" ? PetDamage::Of(box) : Ref<PetDamage>();
    auto companion = companionsWeapon ? companionsWeapon->Companion() : Ref<Pet_ControlEvent>();
    if (!companion || companion->kind == PetKind::SupportBuff || !companion->pet) return {};
    CompanionAttack how = Hits::companionAttackOf ? Hits::companionAttackOf(*companionsWeapon) : CompanionAttack();
    bool casts = companion->pet->AnimationName().find("Skill") != std::string::npos;
    return {.by = {.companion = companion}, .skill = how.shot ? how.skill : casts, .end = how.end};
}

double RollAttack(const Numbers& numbers) {
    return numbers.attackMin + Chance::RandomFloat() * (numbers.attackMax - numbers.attackMin);
}

bool IsFightRunning() {
    auto& stage = GeneratorParent::forestGenerator;
    return stage && stage->entranceComplete && !stage->IsFightOver();
}

// Returns the character of the companion's owner. Other players' games have no `player` for it, so they look for the
// copy of that character.
Ref<PhotonControl> OwnerCharacter(const Pet_ControlEvent& companion) {
    if (companion.player) return companion.player;
    for (auto& one : BattleField::Of(Combatant::Character))
        if (auto view = one.root->Get<NetworkView>(); view && view->owner == companion.OwnerNumber())
            return one.body->Get<PhotonControl>();
    return {};
}

struct Damage {
    double points = 0;  // 0: a miss
    bool critical = false;
};

// A companion's critical skill ignores defence. If its skill hits a player, the attack of the companion's owner counts,
// not its own.
Damage CompanionDamage(const Hit& hit, const Body& struck, Numbers striker, const Numbers& target) {
    auto owner = hit.skill && struck.Kind() == Player ? OwnerCharacter(*hit.by.companion) : Ref<PhotonControl>();
    if (owner) {
        striker.attackMin = owner->CombatStats().attackMin;
        striker.attackMax = owner->CombatStats().attackMax;
    }
    double attack = RollAttack(striker) * (hit.skill && struck.companion ? 1 + striker.skillDamageBonus : 1);
    bool critical = Chance::Roll() < striker.critical;
    double points = critical && hit.skill ? attack : GameFormulas::PetTotalDamage(attack, target.defence);
    if (critical) points *= 1 + striker.criticalDamage;
    if (critical && hit.skill) points = Round(points);
    return {std::max(points, 1.), critical};
}

// What gear adds to a companion's defence always counts. Its own defence only counts against skills of other players.
double DefenceAgainst(const Hit& hit, const Body& struck, const Numbers& target) {
    const bool isOthersSkill = hit.skill && !Here::IsMine(*hit.by.fighter);
    if (isOthersSkill && struck.companion) return target.defence + struck.companion->thisPetInfo->petDef;
    return target.defence;
}

double SkillDamage(const Hit& hit, double blowDamage, const Numbers& striker) {
    const auto skill = hit.by.fighter->Data().Skill(hit.cast);
    const double points = GameFormulas::SkillDamage(blowDamage, skill.SkillMultiplierUsed, skill.SkillAttackMethod);
    return points + points * striker.skillDamageBonus;
}

Damage FighterDamage(const Hit& hit, const Body& struck, const Numbers& striker, const Numbers& target) {
    const double blowDamage = GameFormulas::ArenaPvPDamage(RollAttack(striker), DefenceAgainst(hit, struck, target));
    double points = hit.skill ? SkillDamage(hit, blowDamage, striker) : blowDamage;
    const bool isCritical = Chance::Roll() < striker.critical;
    const bool isCriticalBlow = isCritical && !hit.skill, isCriticalSkill = isCritical && hit.skill;
    const Rule& rule = hitRules[hit.by.Kind()][struck.Kind()];
    const float criticalFactor = 1 + striker.criticalDamage;
    if (isCriticalBlow) points *= criticalFactor + rule.moreCriticalDamage;
    if (isCriticalSkill && rule.criticalSkill == Rule::MultipliesDamage) points *= criticalFactor;
    if (isCriticalSkill && rule.criticalSkill == Rule::AddsCriticalBlow) points += blowDamage * criticalFactor;

    const bool isOwnHit = hit.by.fighter == PlayerController::playerController();
    const bool isOwnHitOnComputer = isOwnHit && struck.Kind() == Computer;
    // a character that the computer moves counts as a boss
    if (isOwnHitOnComputer && hit.skill) points += points * GameInformation::AddBossDamage;
    if (isOwnHitOnComputer && isCritical) GeneratorParent::forestGenerator->CriticalAnimation();
    return {std::max(points, 1.), isCritical};
}

Damage DamageOf(const Hit& hit, const Body& struck) {
    Numbers striker = hit.by.CombatStats(), target = struck.CombatStats();
    bool isDodged = !hit.skill && target.dodge > striker.hit + Chance::Roll();
    if (isDodged) return {};
    return hit.by.companion ? CompanionDamage(hit, struck, striker, target)
                            : FighterDamage(hit, struck, striker, target);
}

void TakeReflectedDamage(const Body& striker, double points) {
    if (!std::isfinite(points) || points <= 0) return;  // another player's game may have sent it
    if (!Here::IsMine(striker.Part()) || striker.Hp() < 1 || !IsFightRunning()) return;
    if (striker.fighter) return striker.fighter->TakeDamage(points);
    striker.companion->PetTakeDamage({}, points);
}

// The struck one reflects a share of the damage. The game that owns the striker takes it off the striker's health.
void ReflectDamage(const Body& struck, const Body& striker, double points) {
    constexpr const char* calls[KindCount] = {"Player_RDamage", "AI_RDamage", "Pet_RDamage"};
    float share = struck.CombatStats().reflectedDamageShare;
    if (share <= 0) return;
    double reflected = std::max(points * share, 1.);
    if (Here::IsMine(striker.Part())) return TakeReflectedDamage(striker, reflected);
    auto view = striker.Part().node->GetInParents<NetworkView>();
    Here::SendCall(struck.Part(), calls[striker.Kind()], {reflected, view ? view->id : 0});
}

// A companion's shield takes the hit for the fighter.
void HurtFighter(PhotonControl& fighter, const Hit& hit, const Damage& damage) {
    auto shield = fighter.absorbDamageCompanion;
    if (auto companion = shield ? shield->Get<Pet_ControlEvent>() : Ref<Pet_ControlEvent>()) {
        fighter.ShowShieldHit();
        return companion->PetTakeDamage({}, damage.points * fighter.absorbedDamageShare);
    }
    auto striker = hit.by.fighter;
    bool faceEachOther =
        striker && striker->player && fighter.player && fighter.player->flipX != striker->player->flipX;
    bool isHitFront = hit.skill && faceEachOther;
    fighter.TakeDamage(damage.points, isHitFront, damage.critical);
}

void HitBy(Shape& box, const Body& struck) {
    Hit hit = ReadHit(box);
    if (!hit.by || hit.by.Side() == struck.Side() || struck.Hp() < 1) return;
    const Body& striker = hit.by;
    float apart = std::abs(striker.At().y - struck.At().y), height = hitRules[striker.Kind()][struck.Kind()].height;
    bool isInReach = apart < height || (apart == height && struck.companion);
    if (!isInReach) return;
    if (hit.end) hit.end(box);  // a shot ends in every player's game where it touches somebody
    if (!Here::IsMine(struck.Part()) || !IsFightRunning()) return;
    Damage damage = DamageOf(hit, struck);
    if (damage.points == 0) return struck.ShowMiss();
    ReflectDamage(struck, striker, damage.points);
    if (struck.companion)
        struck.companion->PetTakeDamage({}, damage.points);
    else
        HurtFighter(*struck.fighter, hit, damage);
}

}  // namespace

void Hits::RivalHitsFighter(PhotonControl& fighter, Shape& box) { HitBy(box, {.fighter = &fighter}); }
void Hits::RivalHitsCompanion(Pet_ControlEvent& companion, Shape& box) { HitBy(box, {.companion = &companion}); }

void Hits::Returned(int viewId, double damage) {
    if (!Mode::Now().side || !Mode::Now().side()) return;  // players do not fight each other here
    auto striker = RoomClient::Game().FindView(viewId);
    if (!striker) return;
    Body body{.fighter = striker->node->GetInChildren<PhotonControl>(),
              .companion = striker->node->Get<Pet_ControlEvent>()};
    if (body) TakeReflectedDamage(body, damage);
}
