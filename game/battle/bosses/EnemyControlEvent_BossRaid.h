// A boss of the raids. Its skills stand in four slots, "Skill", "AOE", "Skill2" and "Skill3": it draws one, and takes
// the next lower one that is ready. What they do to players stands in RaidSkills.cpp.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_BattleTower.h"

class EnemyControlEvent_BossRaid : public EnemyControlEvent_BattleTower {
public:
    int deadly = -1;                // this one kills: it leans back for longer, and never soon after somebody has come
    bool lastShotHasBurst = false;  // its last shot has burst

protected:
    int NextSkill() override;
    std::string SkillMotion(int skill) const override;
    std::string SoundName(std::string_view what) const override;

private:
    bool PlayerJustJoined();
    std::map<int, double> firstSeenTimes;  // players, by their figures' numbers: since when
};
