// What is known about companions: the details of a kind, and where each kind is found.
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/stage/GameManager.h"
#include "game/core/tables/Companions.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionFigure.h"
#include "game/items/growth/CollectionScreen.h"
#include "game/items/growth/CompanionPicture.h"
#include "game/items/sources/RequirementNavScreen.h"

FIELDS(DictionaryCompanionScreen, Component, petSpawner, petNameLabel, skillNameLabel, skillDescriptionLabel,
       dropDescriptionLabel, skillIconSprite, petGradeIconList, statNames, statValues)

// --- The details of a kind

// The stages where the companion is found, such as "2-14, 3-1": the map, and the stage on it.
static std::string StagesText(int companionId) {
    constexpr int stagesPerMap = GameManager::MAX_STAGE;
    std::string stages;
    for (auto& drop : GameDictionary::stageDropCompInfoList) {
        if (drop.Equipment_ID != companionId) continue;
        int index = drop.Stage_Number - 1;
        stages += (stages.empty() ? "" : ", ") + Format("{0}-{1}", index / stagesPerMap + 1, index % stagesPerMap + 1);
    }
    return stages;
}

static const DictionaryCompanionEvolveInfo* EvolutionInto(int companionId) {
    for (auto& step : GameDictionary::companionEvolveInfoList)
        if (step.Pet_Evolve_ID == companionId) return &step;
    return nullptr;
}

static std::string MaterialsText(const DictionaryCompanionEvolveInfo& step, int grade) {
    constexpr int firstGradeWithStones = 5;
    std::string text;
    for (auto& from : GameDictionary::companionInfoList)
        if (from.Companion_ID == step.Pet_Evolve_ReqPetID)
            text += Localization::Localize("Material for evolution") + " : " +
                    Localization::Localize("Max strengthen") + " " + Localization::Localize(from.Companion_Name) +
                    " x 2";
    if (step.Pet_Evolve_ReqItem_Count && grade >= firstGradeWithStones)
        text += ", " + Localization::Localize(step.Pet_Evolve_ReqItem_Name) + " x " +
                std::to_string(step.Pet_Evolve_ReqItem_Count);
    return text;
}

std::string DictionaryCompanionScreen::DropDescription(const DictionaryCompanionInfo& companion) {
    constexpr int eventKind = 2, lowestGradeInStore = 3;
    std::string text;
    if (std::string stages = StagesText(companion.Companion_ID); !stages.empty())
        text += Localization::Localize("Obtain stage") + " : " + stages + "\n";
    if (auto* step = EvolutionInto(companion.Companion_ID))
        text += MaterialsText(*step, companion.Companion_Grade_ID) + "\n";
    const char* elsewhere = nullptr;
    if (companion.Companion_KindID == eventKind)
        elsewhere = "It can be obtained through events.";
    else if (companion.Companion_Grade_ID >= lowestGradeInStore)
        elsewhere = "Can be obtained through a companion purchase at the store.";
    if (elsewhere) return text + "<color=#FAAA4B>" + Localization::Localize(elsewhere) + "</color>";
    return text.substr(0, text.find_last_not_of('\n') + 1);  // no line follows
}

static List<std::pair<const char*, std::string>> StatRanges(const DictionaryCompanionInfo& info) {
    constexpr float weakest = .8f;  // share of the lowest attack in the table that the weakest companion has
    constexpr bool isColored = true;
    auto range = [](double from, double to) {
        return GameFormulas::DetailWindowDamageViewType(from, isColored) + " ~ " +
               GameFormulas::DetailWindowDamageViewType(to, isColored);
    };
    List<std::pair<const char*, std::string>> lines;
    bool fights = CompanionBookEntry::Fights(info.Companion_Type_ID);
    if (fights) lines.Add({"Damage", range(info.Attack_Min_Min * weakest, info.Attack_Min_Max)});
    lines.Add({"HP", range(info.HP_Min, info.HP_Max)});
    lines.Add({"Defense", range(info.DEF_Min, info.DEF_Max)});
    if (fights) lines.Add({"Critical rate", Format("{0:0.00}% ~ {1:0.00}%", info.CRIT_Rate_Min, info.CRIT_Rate_Max)});
    if (info.Companion_Name.starts_with("Dina")) {
        const char* more = info.Companion_Name == "Dina" ? "10%" : "50%";
        lines.Add({"Bonus Exp Up", more});
        lines.Add({"Gold Drop Count UP", more});
    }
    return lines;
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
    auto lines = StatRanges(*info);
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
        auto add = [&](int type) { types += (types.empty() ? "" : ".") + std::to_string(type); };
        if (!stages.empty()) add(Source::Stage);
        if (info.Navigation_ID == CompanionBookEntry::FromStore) add(Source::ItemMall);
        if (EvolutionInto(info.Companion_ID)) add(Source::Companions);
        all.Add({.name = info.Companion_Name,
                 .types = types,
                 .stages = stages.empty() ? "-1" : stages,
                 .stars = info.Companion_Grade_ID});
    }
    return all;
}
static const bool companionSourcesRegistered = [] {
    RequirementNavScreen::companionSources = CompanionSources;
    return true;
}();
