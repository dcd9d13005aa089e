// One stage, fought by hand: in, struck, won.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Input.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/spawn/EnemyInfo.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

struct FirstFight : Playing {
    void Enter(int stage) {
        Play();
        StageAvailable = stage;
        ChangeToScene(EToScene::FOREST);
        Scenes::Load("LoadingScreen");
        WaitForScene("Forest");
        WaitFor("the first wave", [] {
            auto driver = GeneratorParent::forestGenerator;
            return driver && !driver->AllEnemyPool.empty();
        });
    }
    static ForestGenerator& Driver() { return *GeneratorParent::forestGenerator; }
};

TEST_F(FirstFight, AStageIsWonByStickAndButton) {
    Enter(0);
    int all = monsterNeedTokill;
    EXPECT_GT(all, 1);
    auto player = PlayerController::playerController();
    ASSERT_TRUE(player);
    Ref<Node> monster = Driver().AllEnemyPool[0];
    auto gap = [&] { return std::abs(monster->Position().x - player->parent->Position().x); };
    float before = gap();
    Input::Press("Right", 30);
    EXPECT_LT(gap(), before - 1) << "the stick moves the character";
    CurHp = MaxHp = 1e6;  // this is about striking
    for (int i = 0; i < 4000 && monsterNeedTokill > 0; i++) {
        if (Driver().AllEnemyPool.empty()) {
            Loop::Run(5);
            continue;
        }
        float way = Driver().AllEnemyPool[0]->Position().x - player->parent->Position().x;
        if (std::abs(way) > 2.5f || (way > 0) != player->player->flipX)
            Input::Press(way > 0 ? "Right" : "Left", 5);
        else
            Tap("Attack"), Loop::Run(10);
    }
    EXPECT_EQ(monsterNeedTokill, 0);
    WaitFor("the clear", [] { return Driver().isIncreaseExp; });
    EXPECT_GT(ClearTime[0], 0);
}
