// A boss of the raids. Its skills stand in four slots: it draws one, and takes the next lower one that is ready. What
// they do to players stands in RaidSkills.cpp.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_BattleTower.h"

class EnemyControlEvent_BossRaid : public EnemyControlEvent_BattleTower {
public:
    int known = 2;          // slots that it uses: "Skill", "AOE", "Skill2", "Skill3"
    int deadly = -1;        // this one kills: it leans back for longer
    bool exploded = false;  // its last shot has burst

    void OnEnabled() override;

protected:
    Choice Choose() override;
    std::string SkillMotion(int skill) const override;
    std::string SoundName(std::string_view what) const override;
};
