// A boss of the raids. It has up to four skills, whose motions are "Skill", "AOE", "Skill2" and "Skill3". It picks one
// at random; if that one is not ready, it uses the nearest one before it that is. What the skills do to players is in
// RaidSkills.cpp.
#pragma once
#include "game/battle/bosses/EnemyControlEvent_BattleTower.h"

class EnemyControlEvent_BossRaid : public EnemyControlEvent_BattleTower {
public:
    // Index of the skill that kills the player whom it hits; -1: the boss has none. The boss winds up longer for this
    // skill, and does not use it in the first 20 s after a player has come.
    int deadly = -1;
    // True once the shot of the Lich's first skill has burst: from then on it takes a different share of a player's
    // health.
    bool lastShotHasBurst = false;

protected:
    int NextSkill() override;
    std::string SkillMotion(int skill) const override;
    std::string SoundName(std::string_view what) const override;

private:
    void RememberNewPlayers();
    bool HasNewPlayer() const;             // somebody has come less than 20 s ago
    std::map<int, double> firstSeenTimes;  // when each player was first seen, by the view id of his figure
};
