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

void TierCollectionDataManager::Read(const JSONNode& answer) {
    using Item = TierCollectionData::TierEquipmentItem;
    static constexpr AnswerField<Item> fields[] = {
        {"collectionId", &Item::collectionId},   {"equipmentId", &Item::equipmentId},
        {"equipmentName", &Item::equipmentName}, {"upgradeLevel", &Item::upgradeLevel},
        {"equipmentLevel", &Item::itemLevel},    {"gender", &Item::gender},
        {"itemType", &Item::displayType},        {"inventoryType", &Item::inventoryType},
        {"isInserted", &Item::isInserted}};
    for (int i = 0; i < answer.Count(); i++) {
        Category category{.groupCount = answer[i]["groupCount"].AsInt()};
        ReadOptions(answer[i]["categoryOptions"], category.optionTypes, category.optionValues);
        JSONNode groups = answer[i]["groups"];
        for (int j = 0; j < groups.Count(); j++) {
            TierCollectionData group{.groupId = groups[j]["groupId"].AsInt()};
            ReadOptions(groups[j]["groupOptions"], group.optionTypes, group.optionValues);
            JSONNode items = groups[j]["itemList"];
            for (int k = 0; k < items.Count(); k++) ReadFields(group.collectionItems.emplace_back(), items[k], fields);
            category.groups.Add(std::move(group));
        }
        categories.Set(answer[i]["categoryId"].AsInt(), std::move(category));
    }
}

static const bool collectionResetRegistered =
    ResetOnCharacterChange([] { TierCollectionDataManager::Instance().DataClear(); });

CHARACTER_SECTION(collectionUserInfo) {
    TierCollectionDataManager::Instance().DataClear();
    TierCollectionDataManager::Instance().Read(section);
}
