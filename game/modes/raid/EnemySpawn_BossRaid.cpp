// The raid and the tower: one great boss in the middle. Who he is, and how strong, his room tells.
#include "game/battle/bosses/BossNumbers.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/state/RaidTeam.h"

using namespace GameInformation;

class EnemySpawn_BossRaid : public EnemySpawn_Base {
public:
    void SpawnMonster(int) override {
        auto* room = Here::Alone() ? nullptr : RoomClient::Game().GetRoom();
        auto* boss = room ? FindProp(room->props, "Boss") : nullptr;
        if (SharedBoss::Fallen()) return;
        boss ? Make(Convert<std::string>(*boss), Numbers(PropAs<std::string>(room->props, "Numbers")), 0)
             : Make("Demon_Kid", {60, 5e6, 5000., 6000., 800., 10, 2, .03f, 1.f, 1.f, 0, 0, 0}, 0);  // a bare field
    }

protected:
    void Place(Ref<Node> monster, int) override { monster->SetPosition({}); }

private:
    static Values Numbers(const std::string& told) {
        JSONNode boss = JSONNode::Parse(told);
        Values data = BossNumbers(boss);
        for (const char* ratio : {"AOE_Ratio", "Skill1_Ratio", "Skill2_Ratio"}) data.push_back(boss[ratio].AsFloat());
        if (bossRaidPVPType != pvpType::Impossible) data.push_back(boss["Skill3_Ratio"].AsFloat());
        data.push_back(std::vector<int>()), data.push_back(std::vector<std::string>());
        return data;
    }
};
FIELDS(EnemySpawn_BossRaid, EnemySpawn_Base)
