// Who hurts whom. Each is called by the trigger that met the box, and does the whole hit: whether it counts in this
// game, whether it misses, what it shows, how much it costs, and who is told.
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

struct Numbers {  // all that formulas ask; `EnemyInfo`, `Pet_Info`... answer `AsNumbers()`
    double attackMin = 0, attackMax = 0, defence = 0;
    int level = 0;
    float critical = 0, criticalDamage = 0, hit = 0, dodge = 0, skillDamageBonus = 0, reflectedShare = 0;
};

struct Strike {  // on a monster
    enum Kind { Sword = 1, Skill, Companion, CompanionSkill };
    int kind = Sword;   // as on the wire
    Ref<Node> from;     // the root of who strikes
    std::string box;    // name of the shape: tells skill, last blow, companion
    float at = 0;       // where it is
    std::string skill;  // of the player
};

struct Blow {  // of a monster
    enum Box { Melee, Staying, FigureShot, SheetShot, Snow } box = Melee;
    Ref<EnemyControlEvent> from;
    std::string motion;  // that struck, where a shot remembers it; else what the monster plays now
};

struct CompanionAttack {  // how a companion's box strikes
    bool shot = false, skill = false;
    void (*end)(Shape& box) = nullptr;  // of a shot, unless it flies on
};

namespace Hits {
void PlayerHitsMonster(EnemyControlEvent& monster, Shape& box);     // tags "sword", "skill"
void CompanionHitsMonster(EnemyControlEvent& monster, Shape& box);  // "DamagePet"
void MonsterHitsPlayer(const Blow& blow, PlayerControlEvent& player);
void MonsterHitsCompanion(const Blow& blow, Pet_ControlEvent& companion);
void PlayerHitsRival(PlayerControlEvent& rival, Shape& box);  // in the raid, where players may fight each other
void RivalHitsFighter(PhotonControl& fighter, Shape& box);    // by whoever is on another side
void RivalHitsCompanion(Pet_ControlEvent& companion, Shape& box);
void Returned(int viewId,
              double damage);  // what a struck one gives back to whom that view is, as its owner's game told

void ShowSpark(EnemyControlEvent& monster);                             // on the side from which it was struck
inline CompanionAttack (*companionAttackOf)(PetDamage& box) = nullptr;  // the shots' room tells
}  // namespace Hits
