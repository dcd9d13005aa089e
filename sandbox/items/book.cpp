// The collection book: a category for each grade of equipment, a group for each set.
#include <map>

#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int attackOption = 1, goldOption = 12;

static Json Options(int type, double value) {
    Json option, list;
    option["optionType"] = type, option["optionValue"] = value;
    list.Add(std::move(option));
    return list;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    std::map<int, std::map<int, Json>> groups;  // items by grade and set
    for (auto& kind : Catalogue::Pieces()) {
        if (!kind.isFound) continue;
        Json item;
        item["collectionId"] = kind.id, item["equipmentId"] = kind.id, item["equipmentName"] = kind.name;
        item["upgradeLevel"] = 0, item["equipmentLevel"] = kind.level, item["gender"] = -1;
        item["itemType"] = kind.place == 1 ? 1 : 2, item["inventoryType"] = kind.place == 1 ? 1 : 2;
        item["isInserted"] = counters["book/" + std::to_string(kind.id)] ? 1 : 0;
        groups[kind.grade][kind.id / 10].Add(std::move(item));
    }
    call.answer["collectionUserInfo"] = Json::Array();
    for (auto& [grade, sets] : groups) {
        Json category;
        category["categoryId"] = grade, category["groupCount"] = int(sets.size());
        category["categoryOptions"] = Options(attackOption, .02 * grade);
        for (auto& [set, items] : sets) {
            Json group;
            group["groupId"] = set, group["groupOptions"] = Options(goldOption, .01 * grade);
            group["itemList"] = std::move(items);
            category["groups"].Add(std::move(group));
        }
        call.answer["collectionUserInfo"].Add(std::move(category));
    }
}

}  // namespace sandbox
