// Every panel and scene of the game can be built: no name is misspelt, and each reference finds its target.
#include "engine/template/Templates.h"

#include <gtest/gtest.h>

#include "game/Start.h"
#include "game/core/Game.h"

TEST(Templates, EveryPanelAndSceneCanBeBuilt) {
    GameStart::Prepare();
    EXPECT_GT(Templates::Names("panel").Count(), 3);
    EXPECT_EQ(Templates::Check(), List<std::string>());
    Templates::Clear();
}
