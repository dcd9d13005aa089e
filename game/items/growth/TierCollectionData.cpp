#include "game/items/growth/TierCollectionData.h"

#include "game/core/records/AnswerFields.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/text/Localization.h"
#include "game/net/CharacterData.h"

bool TierCollectionData::IsCompleteInserted() const {
    return std::all_of(collectionItems.begin(), collectionItems.end(), [](auto& item) { return item.isInserted; });
}

TierCollectionDataManager& TierCollectionDataManager::Instance() {
    static auto& instance = *new TierCollectionDataManager;
    return instance;
}

bool TierCollectionDataManager::IsCompleteInserted(CategoryType type) const {
    auto* category = categories.Find(int(type));
    return category && category->groups.Count() >= category->groupCount &&
           std::all_of(category->groups.begin(), category->groups.end(),
                       [](auto& group) { return group.IsCompleteInserted(); });
}

std::string TierCollectionDataManager::GetOptionTypeString(int type) {
    static const Dict<int, const char*> names{{1, "ATK"}, {9, "CRIT DMG"}, {12, "GoldBonus"}, {13, "ExperienceBonus"}};
    auto* name = names.Find(type);
    return name ? Localization::Localize(*name) : "";
}

static void ReadOptions(const JSONNode& options, List<int>& types, List<float>& values) {
    for (int i = 0; i < options.Count(); i++) {
        types.Add(options[i]["optionType"].AsInt());
        values.Add(options[i]["optionValue"].AsFloat());
    }
}

static TierCollectionData ReadGroup(const JSONNode& node) {
    using Item = TierCollectionData::TierEquipmentItem;
    static constexpr AnswerField<Item> fields[] = {
        {"collectionId", &Item::collectionId},   {"equipmentId", &Item::equipmentId},
        {"equipmentName", &Item::equipmentName}, {"upgradeLevel", &Item::upgradeLevel},
        {"equipmentLevel", &Item::itemLevel},    {"gender", &Item::gender},
        {"itemType", &Item::displayType},        {"inventoryType", &Item::inventoryType},
        {"isInserted", &Item::isInserted}};
    TierCollectionData group{.groupId = node["groupId"].AsInt()};
    ReadOptions(node["groupOptions"], group.optionTypes, group.optionValues);
    JSONNode items = node["itemList"];
    for (int i = 0; i < items.Count(); i++) ReadFields(group.collectionItems.emplace_back(), items[i], fields);
    return group;
}

static TierCollectionDataManager::Category ReadCategory(const JSONNode& node) {
    TierCollectionDataManager::Category category{.groupCount = node["groupCount"].AsInt()};
    ReadOptions(node["categoryOptions"], category.optionTypes, category.optionValues);
    JSONNode groups = node["groups"];
    for (int i = 0; i < groups.Count(); i++) category.groups.Add(ReadGroup(groups[i]));
    return category;
}

void TierCollectionDataManager::Read(const JSONNode& answer) {
    for (int i = 0; i < answer.Count(); i++) categories.Set(answer[i]["categoryId"].AsInt(), ReadCategory(answer[i]));
}

static const bool collectionResetRegistered =
    ResetOnCharacterChange([] { TierCollectionDataManager::Instance().DataClear(); });

CHARACTER_SECTION(collectionUserInfo) {
    TierCollectionDataManager::Instance().DataClear();
    TierCollectionDataManager::Instance().Read(section);
}
