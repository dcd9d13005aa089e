// Shots that hurt nobody: a companion shows its skill, in the book of companions or when it is tapped in the village.
#pragma once
#include "game/core/Game.h"

class Pet_CollectionBullet : public Component {
public:
    bool isAttack1DirectToPlayer = false, isAttack2DirectToPlayer = false, isSkillDirectToPlayer = false;
    float bulletSpeed = .2f;  // a fixed step
    std::string attackName;
    float origPosition = 0, distance = -7;

    // From a companion of this name; none if there is no such shot.
    static Ref<Pet_CollectionBullet> Fire(Node& companion, const std::string& name, const std::string& motion,
                                          bool right);
    void CheckDirectAttack();  // then it starts where others end
    void OnFixed() override;

private:
    Task End(float after);
    bool isDestroying = false;
};

class Pet_Collection : public Component {  // on the companion that is shown
public:
    struct Attack {
        float shots = 1;
        List<float> waits;       // seconds before each
        bool different = false;  // each after the first has a motion of its own
    };
    bool useSpineEventSound = false;
    std::array<Attack, 3> attacks;

    void Attack1(const std::string& attackName) { StartTask(SetAttack(attackName, 0)); }
    void Attack2(const std::string& attackName) { StartTask(SetAttack(attackName, 1)); }
    void Skill() { StartTask(SetAttack("Skill", 2)); }

private:
    Task SetAttack(std::string motion, int attack);
};
