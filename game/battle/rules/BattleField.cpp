#include "game/battle/rules/BattleField.h"

#include <map>

#include "engine/core/Time.h"
#include "engine/ui/Camera.h"
#include "game/battle/rules/Mode.h"

namespace {
struct CachedCombatants {
    std::vector<Combatant> all;
    std::int64_t step = -1;
    double scene = -1;

    bool ClearIfOutdated() {  // true: the caller must fill it again
        if (step == Time::fixedStepCount && scene == Time::sceneStartTime) return false;
        step = Time::fixedStepCount;
        scene = Time::sceneStartTime;
        all.clear();
        return true;
    }
};
}  // namespace

std::span<const Combatant> BattleField::Of(Combatant::Kind kind) {
    static std::array<CachedCombatants, Combatant::KindCount> field;
    CachedCombatants& own = field.at(kind);
    if (own.ClearIfOutdated() && addCombatants[kind]) addCombatants[kind](own.all);
    return own.all;
}

std::span<const Combatant> BattleField::OpponentsOf(int side) {
    static std::map<int, CachedCombatants> sides;
    CachedCombatants& foes = sides[side];
    if (foes.ClearIfOutdated())
        for (int kind = 0; kind < Combatant::KindCount; kind++)
            for (auto& stander : Of(Combatant::Kind(kind)))
                if (stander.side != side) foes.all.push_back(stander);
    return foes.all;
}

bool BattleField::IsOnScreen(float x) {
    static Box view;
    static std::int64_t step = -1;
    if (step != Time::fixedStepCount) {
        step = Time::fixedStepCount;
        Ref<Camera> camera = Camera::Main();
        view = camera ? camera->VisibleArea() : Box{-1e9f, -1e9f, 1e9f, 1e9f};
        // The camera looks past the player by half this width, so that he is in the middle of what the buttons leave.
        const float widthOfButtons = 2 * Mode::Now().eye.x;
        view.right -= widthOfButtons;
    }
    return x > view.left && x < view.right;
}

bool BattleField::SomePlayerAlive() {
    auto players = Of(Combatant::Character);
    return std::any_of(players.begin(), players.end(), [](auto& player) { return player.root && player.hp >= 1; });
}
