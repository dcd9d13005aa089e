// A companion shows its attacks in the book of companions, or when it is tapped in the village. Its shots hurt nobody.
#pragma once
#include "game/core/Game.h"

class Pet_CollectionBullet : public Component {
public:
    bool isAttack1DirectToPlayer = false, isAttack2DirectToPlayer = false, isSkillDirectToPlayer = false;
    float bulletSpeed = .2f;  // units in each fixed step
    std::string attackName;
    float origPosition = 0, distance = -7;

    // Fires a shot of the companion `name`. Returns null if there is no template for this shot. In a panel the shot
    // flies over `field`.
    static Ref<Pet_CollectionBullet> Fire(Node& companion, const std::string& name, const std::string& motion,
                                          bool toTheRight, Ref<Node> field = {});
    void CheckDirectAttack();  // moves the shot to its end at once if it does not fly, but falls on its target
    void OnFixedStep() override;

private:
    Task End(float after);
    bool isDestroying = false;
};

class Pet_Collection : public Component {  // on the companion that is shown
public:
    struct Attack {
        float shots = 1;
        List<float> waits;       // seconds before each shot
        bool different = false;  // each shot after the first has a motion of its own
    };
    bool useSpineEventSound = false;
    std::array<Attack, 3> attacks;
    Ref<Node> field;  // in a panel: the node over which its shots fly, scaled to units of the world

    void Shoot(const std::string& motion);  // "Attack1", "Attack2" or "Skill"
    void OnFirstFrame() override;

private:
    Task SetAttack(std::string motion, int attack);
};
