#include "game/battle/rules/BattleField.h"

#include <map>

#include "engine/core/Time.h"
#include "engine/ui/Camera.h"

namespace {
struct Gathered {
    std::vector<Stander> all;
    std::int64_t step = -1;
    double scene = -1;

    bool IsOld() {  // then it is to be gathered anew
        if (step == Time::fixedSteps && scene == Time::sceneStart) return false;
        step = Time::fixedSteps, scene = Time::sceneStart;
        all.clear();
        return true;
    }
};
}  // namespace

std::span<const Stander> BattleField::Of(Stander::Kind kind) {
    static std::array<Gathered, Stander::KindCount> field;
    Gathered& own = field.at(kind);
    if (own.IsOld() && gather[kind]) gather[kind](own.all);
    return own.all;
}

std::span<const Stander> BattleField::Against(int side) {
    static std::map<int, Gathered> sides;
    Gathered& foes = sides[side];
    if (foes.IsOld())
        for (int kind = 0; kind < Stander::KindCount; kind++)
            for (auto& stander : Of(Stander::Kind(kind)))
                if (stander.side != side) foes.all.push_back(stander);
    return foes.all;
}

bool BattleField::Seen(float x) {
    static Box view;
    static std::int64_t step = -1;
    if (std::exchange(step, Time::fixedSteps) != Time::fixedSteps) {
        Ref<Camera> camera = Camera::Main();
        view = camera ? camera->Sees() : Box{-1e9f, -1e9f, 1e9f, 1e9f};
    }
    return x > view.left && x < view.right;
}

bool BattleField::SomePlayerAlive() {
    auto players = Of(Stander::Character);
    return std::any_of(players.begin(), players.end(), [](auto& player) { return player.root && player.hp >= 1; });
}
