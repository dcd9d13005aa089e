// What is known about companions: the details of a kind, and where each kind is found.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/growth/CollectionScreen.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/items/sources/RequirementNavScreen.h"

FIELDS(DictionaryCompanionScreen, Component, petSpawner, petNameLabel, skillNameLabel, skillDescriptionLabel,
       dropDescriptionLabel, skillIconSprite, petGradeIconList, statNames, statValues)

// --- The details of a kind

std::string DictionaryCompanionScreen::DropDescription(const DictionaryCompanionInfo& companion) {
    constexpr int perMap = 15, withStones = 5;
    int kind = companion.Companion_ID;
    std::string stages, text;
    for (auto& drop : GameDictionary::stageDropCompInfoList)
        if (drop.Equipment_ID == kind)
            stages += (stages.empty() ? "" : ", ") +
                      Format("{0}-{1}", (drop.Stage_Number - 1) / perMap + 1, (drop.Stage_Number - 1) % perMap + 1);
    if (!stages.empty()) text = Localization::Localize("Obtain stage") + " : " + stages + "\n";
    for (auto& step : GameDictionary::companionEvolveInfoList) {
        if (step.Pet_Evolve_ID != kind) continue;
        for (auto& from : GameDictionary::companionInfoList)
            if (from.Companion_ID == step.Pet_Evolve_ReqPetID)
                text += Localization::Localize("Material for evolution") + " : " +
                        Localization::Localize("Max strengthen") + " " + Localization::Localize(from.Companion_Name) +
                        " x 2";
        if (step.Pet_Evolve_ReqItem_Count && companion.Companion_Grade_ID >= withStones)
            text += ", " + Localization::Localize(step.Pet_Evolve_ReqItem_Name) + " x " +
                    std::to_string(step.Pet_Evolve_ReqItem_Count);
        text += "\n";
        break;
    }
    constexpr int fromEvents = 2, leastOfStore = 3;
    if (companion.Companion_KindID != fromEvents && companion.Companion_Grade_ID < leastOfStore)
        return text.substr(0, text.find_last_not_of('\n') + 1);
    return text + "<color=#FAAA4B>" +
           Localization::Localize(companion.Companion_KindID == fromEvents
                                      ? "It can be obtained through events."
                                      : "Can be obtained through a companion purchase at the store.") +
           "</color>";
}

void DictionaryCompanionScreen::ShowInfo(const std::string& name) {
    auto* info = GameDictionary::FindCompanion(name);
    if (!info) return;
    ShowInPicture(*petSpawner, name);
    petNameLabel->text = Localization::Localize(name);
    CompanionFigure::ShowStars(petGradeIconList, info->Companion_Grade_ID);
    skillNameLabel->text = Localization::Localize(info->Skill_Name);
    skillDescriptionLabel->text = Localization::Localize(info->Skill_Desc);
    Sprite skill = Sprites::Find("petskill1bundle", info->Skill_Name);
    skillIconSprite->sprite = skill ? skill : Sprites::Find("petskill1bundle", "Razor Claw");
    dropDescriptionLabel->text = DropDescription(*info);

    constexpr float least = .8f;
    auto range = [](double from, double to) {
        return GameFormulas::DetailWindowDamageViewType(from, true) + " ~ " +
               GameFormulas::DetailWindowDamageViewType(to, true);
    };
    List<std::pair<const char*, std::string>> lines;
    bool fights = CompanionBookEntry::Fights(info->Companion_Type_ID);
    if (fights) lines.Add({"Damage", range(info->Attack_Min_Min * least, info->Attack_Min_Max)});
    lines.Add({"HP", range(info->HP_Min, info->HP_Max)});
    lines.Add({"Defense", range(info->DEF_Min, info->DEF_Max)});
    if (fights) lines.Add({"Critical rate", Format("{0:0.00}% ~ {1:0.00}%", info->CRIT_Rate_Min, info->CRIT_Rate_Max)});
    if (name.starts_with("Dina")) {
        const char* more = name == "Dina" ? "10%" : "50%";
        lines.Add({"Bonus Exp Up", more});
        lines.Add({"Gold Drop Count UP", more});
    }
    for (int i = 0; i < statNames.Count(); i++) {
        statNames[i]->node->Parent()->SetActive(i < lines.Count());
        statNames[i]->text = i < lines.Count() ? Localization::Localize(lines[i].first) : "";
        statValues[i]->text = i < lines.Count() ? lines[i].second : "";
    }
}

// --- Where companions are found, for RequirementNavScreen

static List<RequirementNavScreen::CompanionSource> CompanionSources() {
    List<RequirementNavScreen::CompanionSource> all;
    for (auto& info : GameDictionary::companionInfoList) {
        std::string types, stages;
        for (auto& drop : GameDictionary::stageDropCompInfoList)
            if (drop.Equipment_ID == info.Companion_ID)
                stages += (stages.empty() ? "" : ",") + std::to_string(drop.Stage_Number);
        if (!stages.empty()) types = std::to_string(Source::Stage);
        auto add = [&](int type) { types += (types.empty() ? "" : ".") + std::to_string(type); };
        if (info.Navigation_ID == CompanionBookEntry::FromStore) add(Source::ItemMall);
        for (auto& step : GameDictionary::companionEvolveInfoList)
            if (step.Pet_Evolve_ID == info.Companion_ID) {
                add(Source::Companions);
                break;
            }
        all.Add({.name = info.Companion_Name,
                 .types = types,
                 .stages = stages.empty() ? "-1" : stages,
                 .stars = info.Companion_Grade_ID});
    }
    return all;
}
static const bool known = [] {
    RequirementNavScreen::companionSources = CompanionSources;
    return true;
}();
