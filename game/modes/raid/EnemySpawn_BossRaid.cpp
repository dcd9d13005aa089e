// The raid and the tower: one great boss in the middle, whom no stage's table describes.
#include "game/battle/spawn/EnemySpawn.h"

class EnemySpawn_BossRaid : public EnemySpawn_Base {
public:
    void SpawnMonster(int) override {
        constexpr int level = 60;
        constexpr double health = 5e6, attack = 5000, defence = 800;
        Make("Demon_Kid", {level, health, attack, attack * 1.2, defence, 10, 2, .03f, 1.f, 1.f, 0, 0, 0}, 0);
    }

protected:
    void Place(Ref<Node> monster, int) override { monster->SetPosition({}); }
};
FIELDS(EnemySpawn_BossRaid, EnemySpawn_Base)
