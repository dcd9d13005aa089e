// What all implementations of an area share.
#include "game/net/ServerAreas.h"

#include "engine/data/Format.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/battle/skills/SkillsItem.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/Endings.h"
#include "game/core/text/Localization.h"
#include "game/flow/title/AssetManager.h"
#include "game/ui/UIScreenManager.h"

std::string Guild_Instance::DateCalculation(const std::string& Date) {
    TimeSpan ago = DateTime::Now() - DateTime::Parse(Date);
    int days = ago.Days(), number = ago.Minutes();
    const char* key = "{0} minutes ago";
    if (days > 30)
        key = "{0} months ago", number = days / 30;
    else if (days > 7)
        key = "{0} weeks ago", number = days / 7;
    else if (days > 0)
        key = "{0} days ago", number = days;
    else if (ago.Hours() > 0)
        key = "{0} hours ago", number = ago.Hours();
    return Localization::Localize("LastLogin") + " : " + Format(Localization::Localize(key), number);
}

static const bool packagesEnd = EndsWithCharacter(IAP_Instance::g_firstLoad, IAP_Instance::g_firstLoad2);
Task IAP_Instance::Item(bool reload) {
    if (reload) g_firstLoad = g_firstLoad2 = false;
    if (g_firstLoad) co_return;
    Ref<ActiveScreen> window = UIScreenManager::Instance()->Show("LoadingWindowPanel2");
    auto runner = CoroutineHandler::Instance();
    co_await runner->RunCoroutine(LoadPackage());
    co_await runner->RunCoroutine(LoadPackage2());
    if (window) window->OnBack();
}

void Skill_Instance::SetSkill(const JSONNode& JsonData, SkillsItem& skill, const std::string& SkillKey) {
    using Status = SkillsItem::SkillStatus;
    static const std::map<std::string, Status, std::less<>> states{{"LOCKED", Status::LOCKED},
                                                                   {"AVAILABLE", Status::AVAILABLE},
                                                                   {"PASSIVE", Status::PASSIVE},
                                                                   {"UNEQUIPPED", Status::UNEQUIPPED},
                                                                   {"EQUIPPED", Status::EQUIPPED}};
    JSONNode learnt = JsonData["skillBaseData"][SkillKey];
    auto state = states.find(learnt[SkillKey == "Mine" ? "Mine_Product_Count" : SkillKey + "_Status"].AsText());
    if (state != states.end()) skill.skillStatus = state->second;
    skill.skillLevel = learnt[SkillKey + "_Level"].AsInt();
    skill.skillRequiredSP = learnt[SkillKey + "_SP"].AsInt();
}

Task Skill_Instance::ProductionSkillData() {
    if (auto json = AssetBundleLoader::Text("jsonbundle", "ProductionSkillData"))
        AssetManager::onProductionSkills(*json);
    co_await CoroutineHandler::Instance()->RunCoroutine(ProductionSkill());
}
