// A companion that fights beside its player. It sits on the root; the body below it is tagged "PetObject".
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;
class Pet_Info;

class Pet_ControlEvent : public Component {
public:
    std::string OriginalName, petTypeName;
    int petEquippedIndex = 0, petPositionIndex = 0;      // its slot in the team; its place beside the player
    int randomAttack = 0;                                // what it strikes with now; 3: its skill
    float petSkillDamageMultiplier = 0;                  // 0: its skill hurts nobody
    bool willIgnoreBounce = false, skillDebuff = false;  // its skill holds monsters; its hits weaken them
    double drainDamage = 0;
    float returnedShare = 0;  // of what it suffers, lent by other companions
    Ref<Pet_Info> thisPetInfo;
    Ref<SkeletonAnimation> pet;

    virtual void PetTakeDamage(Ref<EnemyControlEvent> enemy, double totalEnemyDamage, const std::string& enemyName = "",
                               const std::string& enemyAnimation = "");
    virtual void SetStun(float duration);
    virtual void CheckDebuff(EnemyControlEvent& monsterDebuffed);
    virtual void InstantiateDamageText(double totalEnemyDamage);
    void ResetDrainDamage() { drainDamage = 0; }
};

class PetDamage : public Component {  // on each box and shot that strikes for a companion: whose it is
public:
    Ref<Node> parentCompanion;  // the root
};
