#include "game/battle/bosses/EnemyControlEvent_BossRaid.h"

#include "game/battle/rules/Chance.h"

FIELDS(EnemyControlEvent_BossRaid, EnemyControlEvent_BattleTower, known, deadly)

void EnemyControlEvent_BossRaid::OnEnabled() {
    EnemyControlEvent_BattleTower::OnEnabled();
    for (int i = 0; i < int(skills.size()); i++) skills[std::size_t(i)].ready = i < known;
}

EnemyControlEvent::Choice EnemyControlEvent_BossRaid::Choose() {
    if (!Chance::Whole(0, 1)) return {false, 0};
    int slot = known == 2 ? 1 : Chance::Whole(0, known - 1);
    while (slot > 0 && !skills[std::size_t(slot)].ready) slot--;
    constexpr float usual = .5f, toRun = 1.5f;
    beforeSkill = slot == deadly ? toRun : usual;
    return {true, slot};
}

std::string EnemyControlEvent_BossRaid::SkillMotion(int skill) const {
    static constexpr const char* motions[] = {"Skill", "AOE", "Skill2", "Skill3"};
    return motions[std::clamp(skill, 0, 3)];
}

std::string EnemyControlEvent_BossRaid::SoundName(std::string_view what) const {
    return EnemyControlEvent_BattleTower::SoundName(what == "Skill3" ? "Skill2" : what);  // the third sounds likewise
}
