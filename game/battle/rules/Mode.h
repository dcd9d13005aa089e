// A way to fight: what an ordinary stage, the temple, the tower... do differently. Each is one line in its own file:
//   static const bool here = Mode::Add({.type = ForestType::TEMPLE, .core = Mode::New<ForestGenerator_Temple>, ...});
#pragma once
#include <memory>

#include "game/core/Game.h"
#include "game/core/state/Scenes.h"

class ForestGenerator;
class ForestGenerator_Base;

struct Mode {
    GameInformation::ForestType type = GameInformation::ForestType::FOREST;
    std::unique_ptr<ForestGenerator_Base> (*core)(ForestGenerator& driver) = nullptr;
    const char* spawner = "";                          // the class that `EnemySpawn` adds
    bool twoAxes = false;                              // up and down too; depth follows height
    bool throws = true, sickens = true, flees = true;  // its monsters are thrown, fall ill, run off now and then
    bool speedButtons = true, reusesMonsters = false;
    float rangedDistance = 0;  // of shooting monsters; 0: by their reach
    Vec2 walk{-1e9f, 1e9f};    // where the character may go on its tile

    static const Mode& Now();  // the ordinary stage if none is chosen: scenes are drawn alone, too
    static bool Add(Mode mode);

    template <class Core>
    static std::unique_ptr<ForestGenerator_Base> New(ForestGenerator& driver) {
        return std::make_unique<Core>(driver);
    }
};
