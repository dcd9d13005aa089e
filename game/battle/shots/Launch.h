// Starts a monster's shot, in the direction that the monster faces.
#pragma once
#include "game/core/Game.h"

class EnemyControlEvent;

struct ShotOptions {                    // how a monster's shots can differ
    Vec3 from;                          // where it starts
    float reach = 0;                    // how far it flies
    Vec3 scale{1, 1, 1};                // scale of its picture, multiplied by the template's own scale
    float speed = -1;                   // units per fixed step; below 0: the template's speed
    float radius = .35f, height = .7f;  // of its hit box
    bool endures = false;               // a hit does not end it
    bool loops = false;
    int order = 30;  // drawing order
};

namespace Shots {
Ref<Node> Launch(EnemyControlEvent& monster, const std::string& attack, Ref<Node> target, const ShotOptions& flight);
// Returns where a shot starts by default: at a height that meets a standing target.
Vec3 Chest(const EnemyControlEvent& monster);
// Returns where the monster's hand is now. Templates place hands for a monster that looks left; if it looks right, the
// place is mirrored.
Vec3 Hand(const EnemyControlEvent& monster, const Ref<Node>& hand);
}  // namespace Shots
