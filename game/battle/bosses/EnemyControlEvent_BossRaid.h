// A boss of the raids. It has up to four skills, whose motions are "Skill", "AOE", "Skill2" and "Skill3": it draws one
// of them, and uses the next lower one that is ready. What they do to players stands in RaidSkills.cpp.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_BattleTower.h"

class EnemyControlEvent_BossRaid : public EnemyControlEvent_BattleTower {
public:
    // the skill that kills, -1: none. It has a longer wind-up, and is not used for 20 s after a player has come.
    int deadly = -1;
    bool lastShotHasBurst = false;  // the Lich's shot has burst, so it takes another share of health

protected:
    int NextSkill() override;
    std::string SkillMotion(int skill) const override;
    std::string SoundName(std::string_view what) const override;

private:
    bool PlayerJustJoined();
    std::map<int, double> firstSeenTimes;  // when each player was first seen, by the view id of his figure
};
