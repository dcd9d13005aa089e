#include "game/items/older/CostumeDataManager.h"

#include "engine/data/Json.h"
#include "game/assets/AssetBundleLoader.h"

CostumeDataManager& CostumeDataManager::Instance() {
    static CostumeDataManager manager;
    return manager;
}

static JSONNode ListOf(const std::string& asset) {
    return JSONNode::Parse(AssetBundleLoader::Text("jsonbundle", asset).value_or("{}"))["list"];
}

void CostumeDataManager::Init() {
    if (std::exchange(isLoaded, true)) return;
    static constexpr const char* endings[] = {"_Shirts", "_Gloves", "_Pants", "_Boots", "_Weapon", "_Hair", "_Etc"};
    JSONNode names = ListOf("CostumeList");
    for (int i = 0; i < names.Count(); i++) {
        std::string name = names[i]["name"].AsText();
        CostumeData costume;
        for (int type = 0; type < CostumeData::END; type++) {
            JSONNode rows = ListOf(name + endings[type]);
            for (int k = 0; k < rows.Count(); k++)
                costume.parts[std::size_t(type)].Add({rows[k]["slotIndex"].AsInt(), rows[k]["keyName"].AsText()});
        }
        costumes.Add(name, costume);
    }
}
