// The day's missions, a bar that shows the player's points, and the reward boxes that these points open.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/quests/Quest.h"

class QuestScreen : public ListScreen {
public:
    Ref<Image> dailyQuestSlider;
    Ref<Text> scoreText;
    List<Ref<Button>> treasureBox;

    void GetReward(int box);  // `box`: its index
    void OnGoButtonClick(int mission);
    void Redraw() override;

protected:
    TaskOf<bool> Load(int) override;

private:
    Task GetScore(int mission);
    Task SinkClaimed();
    Task Open(int box);
    void DrawMission(ListRow& row, const Quest::Mission& mission);
    void DrawBoxes();
    void DrawScore();
    Task SliderAnim();  // fills the bar up to the day's points
    int myScore = -1;   // points that the bar shows; -1: not loaded yet
    bool isScoreBarAnimating = false;
    TaskHandle sinking;
    double lastMoveTime = -1;  // when claimed missions last moved to the end of the list
};
