// How a shot starts: one that is free, towards where the monster looks.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;

struct ShotOptions {                    // what sets one shot apart
    Vec3 from;                          // where it starts
    float reach = 0;                    // how far it flies
    Vec3 scale{1, 1, 1};                // of its picture, on top of the object's own
    float speed = -1;                   // as its object is made, if not told
    float radius = .35f, height = .7f;  // of the box that strikes
    bool endures = false;               // plays to its end, whomever it touches
    bool loops = false;
    int order = 30;  // what it is drawn before
};

namespace Shots {
Ref<Node> Launch(EnemyControlEvent& monster, const std::string& attack, Ref<Node> target, const ShotOptions& flight);
Vec3 Chest(const EnemyControlEvent& monster);  // where they fly, if nothing else is said: it meets who stands there
Vec3 Hand(const EnemyControlEvent& monster, const Ref<Node>& hand);  // where it really is: they are set looking left
}  // namespace Shots
