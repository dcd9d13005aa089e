// Twenty waves with every kind of monster, fought on auto play: each monster must appear, fall and be counted once.
#include "engine/template/Templates.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/tables/Dungeons.h"
#include "game/flow/Ways.h"
#include "tests/Playing.h"

using namespace Hands;
using namespace GameInformation;

struct Waves : Playing {
    static constexpr int waves = 20, atOnce = 3;

    // Sets the stage's monsters as the server would: three kinds in each wave, all as strong as the stage's first
    // monster. Returns their number.
    static int Prepare(const List<std::string>& names) {
        List<MonsterKind> kinds(names.size(), monsterKinds[0]);
        monsterCountsByWave.assign(waves, List<int>(names.size(), 0));
        for (int i = 0; i < names.Count(); i++) {
            kinds[i].name = names[i];
            kinds[i].places.clear();
            for (int wave = 0; wave < waves; wave++) {
                int turn = (i - wave * atOnce % names.Count() + names.Count()) % names.Count();
                monsterCountsByWave[wave][i] = turn < atOnce;
                kinds[i].places.Add({8 + 2 * turn});
            }
        }
        monsterKinds = kinds;
        return waves * atOnce;
    }
};

TEST_F(Waves, TwentyOfThemWithEveryKindAreWonOnAutoPlay) {
    PlayAs("newcomer");
    StageAvailable = 0;
    Ways::To("Forest", ForestType::FOREST);
    WaitForScene("Forest");
    auto alive = [] { return GeneratorParent::forestGenerator->AllEnemyPool.Count(); };
    WaitFor("the first wave", [&] { return GeneratorParent::forestGenerator && alive(); });

    List<std::string> kinds;
    for (auto& name : MonsterNames::NewMonsterList)
        if (Templates::Find(name)) kinds.Add(name);
    ASSERT_GE(kinds.Count(), 44);
    int first = alive(), all = Prepare(kinds);
    monsterNeedTokill = first + all;
    GeneratorParent::forestGenerator->m_wavePositionCount = 0;
    SetisAutoPlay(true);

    int left = monsterNeedTokill, sinceOneFell = 0;
    double lowest = 1;
    constexpr int longest = 60;  // seconds without a kill, after which the test gives up
    while (monsterNeedTokill > 0 && sinceOneFell < longest * 60) {
        Loop::Run(6);
        sinceOneFell = monsterNeedTokill == left ? sinceOneFell + 6 : 0;
        EXPECT_GE(monsterNeedTokill, left - atOnce);
        left = monsterNeedTokill;
        lowest = std::min(lowest, double(CurHp / MaxHp));
        CurHp = MaxHp;
        CurMp = MaxMp;
    }
    EXPECT_EQ(monsterNeedTokill, 0) << "the rest stands idle, or was not counted";
    EXPECT_LT(lowest, 1) << "they strike back";
    Loop::Run(300);
    EXPECT_EQ(alive(), 0);
    EXPECT_FALSE(Node::FindTagged("EnemyParent")) << "nobody lies about";
}
