#include "game/battle/bosses/EnemyControlEvent_BossRaid.h"

#include "engine/core/Time.h"
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Chance.h"

FIELDS(EnemyControlEvent_BossRaid, EnemyControlEvent_BattleTower, deadly)

bool EnemyControlEvent_BossRaid::PlayerJustJoined() {
    constexpr double warned = 20;
    bool meets = false;
    for (auto& player : BattleField::Of(Combatant::Character)) {
        auto view = player.root->Get<NetworkView>();
        double since = firstSeenTimes.try_emplace(view ? view->id : 0, Time::now).first->second;
        meets |= Time::now - since < warned;
    }
    return meets;
}

int EnemyControlEvent_BossRaid::NextSkill() {
    bool spares = PlayerJustJoined();
    if (!Chance::Whole(0, 1)) return -1;
    int all = SkillCount(), slot = all == 2 ? 1 : Chance::Whole(0, all - 1);
    while (slot >= 0 && (skills[std::size_t(slot)].cooldown > 0 || (spares && slot == deadly))) slot--;
    constexpr float usual = .5f, toRun = 1.5f;
    skillWindUpSeconds = slot == deadly ? toRun : usual;
    return slot;
}

std::string EnemyControlEvent_BossRaid::SkillMotion(int skill) const {
    static constexpr const char* motions[] = {"Skill", "AOE", "Skill2", "Skill3"};
    return motions[std::clamp(skill, 0, 3)];
}

std::string EnemyControlEvent_BossRaid::SoundName(std::string_view what) const {
    // the motion "Skill3" has the sounds of "Skill2"
    return EnemyControlEvent_BattleTower::SoundName(what == "Skill3" ? "Skill2" : what);
}
