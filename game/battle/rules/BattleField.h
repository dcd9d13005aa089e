// All fighters on the field. Whatever looks for a target asks here, so that the lists are made only once a step.
#pragma once
#include <span>

#include "game/core/Game.h"

struct Combatant {  // a fighter on the field, as it is in this fixed step
    enum Kind { Companion, Character, Monster, Castle, KindCount } kind;
    Ref<Node> root, body;  // the root moves; the body has the figure and the combat stats
    Vec3 at;               // of the root
    double hp = 0;
    int side = 0;       // 0 the players', 1 the monsters'; in the arena each team has its own
    bool seen = false;  // in the camera's view
};

class BattleField {
public:
    // Each list is made at the first call in a fixed step: do not keep it over a `co_await`.
    static std::span<const Combatant> Of(Combatant::Kind kind);  // in order of creation; monsters as in `AllEnemyPool`
    // All fighters of other sides, of every kind.
    static std::span<const Combatant> OpponentsOf(int side);
    static bool SomePlayerAlive();
    static bool IsOnScreen(float x);  // whether this x is in the camera's view and not behind the buttons

    // For each kind a function that adds all its fighters. The fighters' classes set these; a mode with other sides may
    // replace them.
    static inline void (*addCombatants[Combatant::KindCount])(std::vector<Combatant>& all) = {};
};
