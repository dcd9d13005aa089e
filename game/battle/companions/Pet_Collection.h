// Shots that hurt nobody: a companion shows its skill, in the book of companions or when it is tapped in the village.
#pragma once
#include "game/core/Game.h"

class Pet_CollectionBullet : public Component {
public:
    bool isAttack1DirectToPlayer = false, isAttack2DirectToPlayer = false, isSkillDirectToPlayer = false;
    float bulletSpeed = .2f;  // a fixed step
    std::string attackName;
    float origPosition = 0, distance = -7;

    // From a companion of this name; none if there is no such shot. In a panel it flies over a node of its own.
    static Ref<Pet_CollectionBullet> Fire(Node& companion, const std::string& name, const std::string& motion,
                                          bool toTheRight, Ref<Node> field = {});
    void CheckDirectAttack();  // then it starts where others end
    void OnFixedStep() override;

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
    Ref<Node> field;  // over which its shots fly, in units of the world

    void Shoot(const std::string& motion);  // "Attack1", "Attack2" or "Skill"
    void OnFirstFrame() override;

private:
    Task SetAttack(std::string motion, int attack);
};
