// Hits between all kinds of fighters. The trigger that touches a striking box calls one of these functions. It does the
// whole hit: it checks whether this player's game decides the hit and whether it misses, shows it, takes off the
// damage, and sends it to the other players' games.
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

struct Numbers {  // the stats that the damage formulas need; each fighter's `CombatStats()` returns them
    double attackMin = 0, attackMax = 0, defence = 0;
    int level = 0;
    float critical = 0, criticalDamage = 0, hit = 0, dodge = 0, skillDamageBonus = 0, reflectedDamageShare = 0;
};

struct Strike {  // a hit on a monster
    enum Kind { Sword = 1, Skill, Companion, CompanionSkill };
    int kind = Sword;   // a `Kind`, as a number that is also sent to the other players' games
    Ref<Node> from;     // the attacker's root
    std::string box;    // name of the striking box: it shows which skill, blow of a combo or companion this is
    float at = 0;       // x of the box
    std::string skill;  // the player's skill
};

struct Blow {  // a monster's hit on a player or companion
    // `Staying`: a box that hurts again whoever stays in it. `FigureShot`: a shot drawn as a figure. `SheetShot`: one
    // drawn from a sheet of pictures. `Snow`: the snow lady's skill.
    enum Box { Melee, Staying, FigureShot, SheetShot, Snow } box = Melee;
    Ref<EnemyControlEvent> from;
    std::string motion;  // the motion of the attack that fired a shot; if empty, the one that the monster plays now
};

struct CompanionAttack {  // how a companion's box strikes
    bool shot = false, skill = false;
    void (*end)(Shape& box) = nullptr;  // ends a shot that has hit; null: the shot flies on
};

namespace Hits {
void PlayerHitsMonster(EnemyControlEvent& monster, Shape& box);     // box with the tag "sword" or "skill"
void CompanionHitsMonster(EnemyControlEvent& monster, Shape& box);  // box with the tag "DamagePet"
void MonsterHitsPlayer(const Blow& blow, PlayerControlEvent& player);
void MonsterHitsCompanion(const Blow& blow, Pet_ControlEvent& companion);
void PlayerHitsRival(PlayerControlEvent& rival, Shape& box);  // in raids where players may fight each other
void RivalHitsFighter(PhotonControl& fighter, Shape& box);    // `box` is that of a fighter of another side
void RivalHitsCompanion(Pet_ControlEvent& companion, Shape& box);
// Takes reflected damage off the fighter with this view id. The game that owns the fighter whom he had struck sends
// this call.
void Returned(int viewId, double damage);

void ShowHitSpark(EnemyControlEvent& monster);  // in front of the monster
// Returns how a companion's box strikes. `shots/Launch.cpp` sets this function.
inline CompanionAttack (*companionAttackOf)(PetDamage& box) = nullptr;
}  // namespace Hits
