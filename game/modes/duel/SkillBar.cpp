#include "game/modes/duel/Duel.h"

void PVP_SkillControlEvent::SetSkills(List<Skill> skills) {
    skillTimer = std::move(skills);
    skillQueue.clear();
    placedSkills = {};
    for (auto& skill : skillTimer) skillQueue.Add(skill.name);
    AdvanceCooldowns(0);  // only moves the first skills from the queue to their places
}

void PVP_SkillControlEvent::SkillCooldownStart(const std::string& name) {
    auto place = std::find(placedSkills.begin(), placedSkills.end(), name);
    if (place == placedSkills.end() || name.empty()) return;
    place->clear();
    for (auto& skill : skillTimer)
        if (skill.name == name) skill.left = skill.cooldown;
}

void PVP_SkillControlEvent::AdvanceCooldowns(float seconds) {
    for (auto& skill : skillTimer) {
        if (skill.left <= 0) continue;
        skill.left = std::max(0.f, skill.left - seconds);
        if (skill.left == 0) skillQueue.Add(skill.name);
    }
    for (auto& place : placedSkills)
        if (place.empty() && !skillQueue.empty()) {
            place = skillQueue[0];
            skillQueue.erase(skillQueue.begin());
        }
}

float PVP_SkillControlEvent::Shade(int place) const {
    if (!placedSkills[std::size_t(place)].empty()) return 0;
    // Empty places before this one are filled first, so it gets the skill behind as many others.
    const auto next = std::size_t(std::count(placedSkills.begin(), placedSkills.begin() + place, ""));
    std::vector<const Skill*> cooling;
    for (auto& skill : skillTimer)
        if (skill.left > 0) cooling.push_back(&skill);
    std::stable_sort(cooling.begin(), cooling.end(), [](auto* a, auto* b) { return a->left < b->left; });
    return next < cooling.size() ? cooling[next]->left / cooling[next]->cooldown : 0;
}
