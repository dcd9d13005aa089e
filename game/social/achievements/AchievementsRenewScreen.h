// A character's achievements and their rewards, in one list each for stages, raids and the temple.
#pragma once
#include "game/items/ListScreen.h"
#include "game/items/rewards/Reward.h"

class AchievementsRenewScreen : public ListScreen {
public:
    enum AchievementType { Stage = 1, Raid = 11, Cooperative = 12 };
    struct AchievementData {
        std::string name;
        int id = 0, navigationId = 0;  // `navigationId`: an AchievementType
        int curCount = 0, needCount = 0;
        bool isComplete = false;  // its reward is claimed
        List<Reward> rewards;
    };
    static inline List<AchievementData> AchievementDatas;

    Ref<Node> rewardPopup;
    Ref<Text> header, rewardPopUpText;
    List<Ref<ItemSlot>> popupRewardSlots;

    void OnCheckPopup();  // claims the reward that the pop-up shows
    void Redraw() override;
    void OnBack() override;

protected:
    TaskOf<bool> Load(int type) override;  // `type`: an AchievementType, chosen in the captain's menu

private:
    void DrawRow(ListRow& row, const AchievementData& achievement);
    void AskToClaim(const AchievementData& achievement);
    void Go(int type);
    Task GetReward();
    int curAchievementId = -1;
};
