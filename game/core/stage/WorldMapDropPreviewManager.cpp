#include "game/core/stage/WorldMapDropPreviewManager.h"

#include "game/core/stage/GameManager.h"
#include "game/core/state/Stage.h"

constexpr int stagesPerMap = GameManager::MAX_STAGE;

WorldMapDropPreviewManager& WorldMapDropPreviewManager::Instance() {
    static auto& instance = *new WorldMapDropPreviewManager;
    return instance;
}

void WorldMapDropPreviewManager::SetData(int MapNumber, const JSONNode& previewData) {
    Map map{previewData["MapDesc"].AsText(), previewData["Required_Sta"].AsInt(), {}};
    const JSONNode stages = previewData["StageList"];
    for (int i = 0; i < stages.Count(); i++) {
        auto& rewards = map.stages.emplace_back();
        for (int j = 0; j < stages[i].Count(); j++) {
            const JSONNode row = stages[i][j];
            rewards.Add({row["inventory_Type_ID"].AsInt(), row["Equipment_Name"].AsText(), row["Description"].AsText(),
                         row["StarGrade_ID"].AsInt(), row["Required_Level"].AsInt(), row["Equipment_Level"].AsInt()});
        }
    }
    maps.Set(MapNumber, std::move(map));
}

void WorldMapDropPreviewManager::TutorialSetData() {
    constexpr int weapon = 1, armor = 2;
    DropPreview sword{weapon, "Training Sword", "", 1, 1};  // the player uses the second one to strengthen the first
    List<DropPreview> rewards{sword, sword, {armor, "Training Shirt", "", 1, 1}};
    maps.Set(1, {"Once peaceful creatures used to inhabit the Forbidden Forest. Now, only vicious creatures are hidden "
                 "within.",
                 1,
                 {rewards}});
}

int WorldMapDropPreviewManager::GetRequireStamina() const {
    return maps.Get(GameInformation::StageAvailable / stagesPerMap + 1).stamina;
}

List<DropPreview> WorldMapDropPreviewManager::GetRewards(int stageIndex) const {
    auto* map = maps.Find(stageIndex / stagesPerMap + 1);
    int place = stageIndex % stagesPerMap;
    return map && place < map->stages.Count() ? map->stages[place] : List<DropPreview>();
}
