#include "game/battle/rules/BattleField.h"

#include "engine/core/Time.h"

std::span<const Stander> BattleField::Of(Stander::Kind kind) {
    struct Gathered {
        std::vector<Stander> all;
        std::int64_t step = -1;
        double scene = -1;
    };
    static std::array<Gathered, Stander::KindCount> field;
    Gathered& own = field.at(kind);
    if (own.step != Time::fixedSteps || own.scene != Time::sceneStart) {
        own.step = Time::fixedSteps, own.scene = Time::sceneStart;
        own.all.clear();
        if (gather[kind]) gather[kind](own.all);
    }
    return own.all;
}

bool BattleField::SomePlayerAlive() {
    auto players = Of(Stander::Character);
    return std::any_of(players.begin(), players.end(), [](auto& player) { return player.root && player.hp > 0; });
}
