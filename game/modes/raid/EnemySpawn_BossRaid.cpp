// The boss of a raid or of the battle tower: he stands in the middle. The room's properties say who he is, and how
// strong.
#include "engine/data/Json.h"
#include "game/battle/bosses/SharedBoss.h"
#include "game/battle/rules/Here.h"
#include "game/battle/spawn/EnemySpawn.h"
#include "game/core/records/MonsterKind.h"
#include "game/core/state/RaidTeam.h"

using namespace GameInformation;

static const MonsterKind fallbackBoss{.name = "Demon_Kid",
                                      .level = 60,
                                      .health = 5e6,
                                      .attackMin = 5000,
                                      .attackMax = 6000,
                                      .defence = 800,
                                      .criticalRate = 10,
                                      .criticalDamage = 2,
                                      .speed = .03f,
                                      .walkTimescale = 1,
                                      .attackTimescale = 1};

class EnemySpawn_BossRaid : public EnemySpawn_Base {
public:
    void SpawnMonster(int) override {
        auto* room = Here::IsSolo() ? nullptr : RoomClient::Game().GetRoom();
        auto* boss = room ? FindProp(room->props, "Boss") : nullptr;
        if (SharedBoss::IsDeadInRoomProperties()) return;
        if (boss)
            Make(Convert<std::string>(*boss), Numbers(GetPropAs<std::string>(room->props, "Numbers")), 0);
        else
            InstantiateMonster(fallbackBoss, 0);
    }

protected:
    void Place(Ref<Node> monster, int) override { monster->SetPosition({}); }

private:
    static Values Numbers(const std::string& json) {
        JSONNode boss = JSONNode::Parse(json);
        Values data = MonsterKind::Alone(boss).Data();
        for (const char* ratio : {"AOE_Ratio", "Skill1_Ratio", "Skill2_Ratio"}) data.push_back(boss[ratio].AsFloat());
        if (bossRaidPVPType != pvpType::Impossible) data.push_back(boss["Skill3_Ratio"].AsFloat());
        const std::vector<int> noBuffs;
        const std::vector<std::string> noBuffTexts;
        data.push_back(noBuffs);
        data.push_back(noBuffTexts);
        return data;
    }
};
FIELDS(EnemySpawn_BossRaid, EnemySpawn_Base)
