// Who stands on the field. Everybody who looks for a target asks here, so that the searches are made once for all.
#pragma once
#include <span>

#include "game/core/Game.h"

struct Combatant {  // somebody on the field, as of this fixed step
    enum Kind { Companion, Character, Monster, Castle, KindCount } kind;
    Ref<Node> root, body;  // the root is chased and moved, the body carries figure and numbers
    Vec3 at;               // of the root
    double hp = 0;
    int side = 0;       // 0 the players', 1 the monsters'; an arena's teams
    bool seen = false;  // by the camera
};

class BattleField {
public:
    // Gathered at the first question of each fixed step; not to be kept over a wait.
    static std::span<const Combatant> Of(Combatant::Kind kind);  // in order of creation; monsters as in `AllEnemyPool`
    // All who may be struck from there, of every kind: whoever is on another side.
    static std::span<const Combatant> OpponentsOf(int side);
    static bool SomePlayerAlive();
    static bool IsOnScreen(float x);  // by the camera

    // Each room tells of its own kind, from a list that its class keeps; a mode with other sides brings its own.
    static inline void (*gatherers[Combatant::KindCount])(std::vector<Combatant>& all) = {};
};
