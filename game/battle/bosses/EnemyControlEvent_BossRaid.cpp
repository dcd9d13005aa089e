#include "game/battle/bosses/EnemyControlEvent_BossRaid.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"

FIELDS(EnemyControlEvent_BossRaid, EnemyControlEvent_BattleTower, deadly)

static int ViewIdOf(const Combatant& player) {
    auto view = player.root->Get<NetworkView>();
    return view ? view->id : 0;
}

void EnemyControlEvent_BossRaid::RememberNewPlayers() {
    for (auto& player : BattleField::Of(Combatant::Character)) firstSeenTimes.try_emplace(ViewIdOf(player), Time::now);
}

bool EnemyControlEvent_BossRaid::HasNewPlayer() const {
    constexpr double newFor = 20;
    return std::ranges::any_of(BattleField::Of(Combatant::Character),
                               [&](auto& player) { return Time::now - firstSeenTimes.at(ViewIdOf(player)) < newFor; });
}

int EnemyControlEvent_BossRaid::NextSkill() {
    constexpr int none = -1;
    RememberNewPlayers();
    const bool strikes = !Chance::RandomInt(0, 1);
    if (strikes) return none;
    const int count = SkillCount();
    const int forbidden = HasNewPlayer() ? deadly : none;
    int skill = count == 2 ? 1 : Chance::RandomInt(0, count - 1);  // of two skills it prefers the second
    while (skill >= 0 && (skills[std::size_t(skill)].cooldown > 0 || skill == forbidden)) skill--;
    constexpr float usual = .5f, toRun = 1.5f;
    skillWindUpSeconds = skill == deadly ? toRun : usual;
    return skill;
}

std::string EnemyControlEvent_BossRaid::SkillMotion(int skill) const {
    static constexpr const char* motions[] = {"Skill", "AOE", "Skill2", "Skill3"};
    return motions[std::clamp(skill, 0, 3)];
}

std::string EnemyControlEvent_BossRaid::SoundName(std::string_view what) const {
    // the motion "Skill3" has the sounds of "Skill2"
    return EnemyControlEvent_BattleTower::SoundName(what == "Skill3" ? "Skill2" : what);
}
