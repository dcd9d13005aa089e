// The captain's menu, beside the bag: achievements and collections.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"

class CaptainScreen : public BenchScreen {
public:
    enum CaptainPage { Main, Collection, Achievements };
    Ref<Text> header;
    List<Ref<Node>> menuPanel;  // the buttons of each CaptainPage
    List<Ref<Button>> achievementButtons;
    Ref<Node> achievementAlarmObj;  // blinks while an achievement can be claimed
    Ref<Node> firstPageButton;      // leads back to the first page, where it is hidden
    Ref<Node> CloseButton;          // takes its place there

    void OnMenuButtonClick(int page);
    void OnSelectAchieveType(int type);              // an AchievementType
    void OnTierCollectionButtonClick(int category);  // a TierCollectionDataManager::CategoryType
    // The bag shows all tabs but that of the costumes, as no collection takes costumes.
    int Tabs() const override;
    void Show() override;
    void Redraw() override;
    void OnBack() override;

private:
    void ChageMenuButtons(int page);
    Task CheckCompleteAchieveAlarm();
    int category = 0;  // category of the collection that was opened last
};
