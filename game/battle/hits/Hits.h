// Hits between all kinds of fighters. The trigger that touches a striking box calls one of these functions. It does the
// whole hit: whether this game decides it, whether it misses, what is seen, the damage, and what other games are told.
#pragma once
#include "game/core/Game.h"

namespace engine {
class Shape;
}
class EnemyControlEvent;
class PhotonControl;
class PlayerControlEvent;
class Pet_ControlEvent;
class PetDamage;

struct Numbers {  // what the damage formulas need; fighters give it by `CombatStats()`
    double attackMin = 0, attackMax = 0, defence = 0;
    int level = 0;
    float critical = 0, criticalDamage = 0, hit = 0, dodge = 0, skillDamageBonus = 0, reflectedDamageShare = 0;
};

struct Strike {  // a hit on a monster
    enum Kind { Sword = 1, Skill, Companion, CompanionSkill };
    int kind = Sword;   // a `Kind`, as other games are told
    Ref<Node> from;     // the attacker's root
    std::string box;    // name of the box: tells the skill, the last blow of a combo, or the companion
    float at = 0;       // x of the box
    std::string skill;  // the player's skill
};

struct Blow {  // a monster's hit on a player or companion
    enum Box { Melee, Staying, FigureShot, SheetShot, Snow } box = Melee;
    Ref<EnemyControlEvent> from;
    std::string motion;  // the attack's motion, if a shot remembers it; else the one that the monster plays now
};

struct CompanionAttack {  // how a companion's box strikes
    bool shot = false, skill = false;
    void (*end)(Shape& box) = nullptr;  // ends a shot that has hit; none: the shot flies on
};

namespace Hits {
void PlayerHitsMonster(EnemyControlEvent& monster, Shape& box);     // box with the tag "sword" or "skill"
void CompanionHitsMonster(EnemyControlEvent& monster, Shape& box);  // box with the tag "DamagePet"
void MonsterHitsPlayer(const Blow& blow, PlayerControlEvent& player);
void MonsterHitsCompanion(const Blow& blow, Pet_ControlEvent& companion);
void PlayerHitsRival(PlayerControlEvent& rival, Shape& box);  // in raids where players may fight each other
void RivalHitsFighter(PhotonControl& fighter, Shape& box);    // `box` is that of a fighter of another side
void RivalHitsCompanion(Pet_ControlEvent& companion, Shape& box);
// damage that the fighter with this view gets back, as the struck one's game told
void Returned(int viewId, double damage);

void ShowHitSpark(EnemyControlEvent& monster);  // in front of the monster
// how a companion's box strikes; set by shots/Launch.cpp
inline CompanionAttack (*companionAttackOf)(PetDamage& box) = nullptr;
}  // namespace Hits
