#include "game/social/quests/QuestScreen.h"

#include "engine/core/Time.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/Landmarks.h"
#include "game/social/quests/Quest.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PartyOrders.h"
#include "game/ui/UIScreenManager.h"

FIELDS(QuestScreen, ListScreen, dailyQuestSlider, scoreText, treasureBox)
CALLS(QuestScreen, GetReward, OnGoButtonClick)

// Those with rewards come first, claimed ones last.
static void SortMissions() {
    std::ranges::stable_sort(Quest::missions, {}, [](auto& mission) {
        if (mission.isGet) return 2;
        return mission.isPossibility ? 0 : 1;
    });
}
TaskOf<bool> QuestScreen::Load(int) {
    bool isLoaded = bool(co_await Quest::GetQuests());
    SortMissions();
    co_return isLoaded;
}

// --- Drawing

void QuestScreen::Redraw() {
    rows->Show(Quest::missions, [this](ListRow& row, const Quest::Mission& mission) { DrawMission(row, mission); });
    DrawBoxes();
    if (!Quest::boxes.empty()) DrawScore();
}

void QuestScreen::DrawMission(ListRow& row, const Quest::Mission& mission) {
    const char* buttonLook = mission.isPossibility ? "button_BlueGreenWithShadow" : "button_Blue";
    row.Say("Content", Localization::Localize(mission.content));
    row.Say("Score", std::to_string(mission.score));
    row.Show("Done", mission.isGet);
    row.Show("Do", !mission.isGet);
    row.Show("Progress", !mission.isGet);
    row.Fill("Progress", mission.currCount, mission.maxCount);
    row.Say("Label", Localization::Localize(mission.isPossibility ? "Rewards" : "Go"));
    row.Picture("Do", Sprites::Find("renewuiresource", buttonLook));
    row.OnTap("Do", [this, mission] {
        constexpr double hasty = .4;  // within this time, the tap was meant for the reward that stood here before
        if (mission.isPossibility)
            StartTask(Work(GetScore(mission.index)));
        else if (Time::RealSecondsSinceStart() - lastMoveTime > hasty)
            OnGoButtonClick(mission.index);
    });
}

void QuestScreen::DrawBoxes() {
    const Node& bar = *dailyQuestSlider->node->Parent();
    for (int i = 0; i < treasureBox.Count(); i++) {
        auto& box = treasureBox[i]->node;
        box->SetActive(i < Quest::boxes.Count());
        if (i >= Quest::boxes.Count()) continue;
        const auto& state = Quest::boxes[i];
        // It stands where the bar ends once the player has enough points for it.
        const float share = float(state.needScore) / float(Quest::maxScore);
        box->SetAnchoredPosition({bar.AnchoredPosition().x + (share - .5f) * bar.Size().x, 0});
        box->Find("Glow")->SetActive(!state.isGet && Quest::points >= state.needScore);
        box->Find("Opened")->SetActive(state.isGet);
        box->Find("Need")->Get<Text>()->text = std::to_string(state.needScore);
    }
}

void QuestScreen::DrawScore() {
    const bool isOfThisDay = myScore >= 0 && myScore <= Quest::points;
    if (!isOfThisDay) myScore = Quest::points;
    dailyQuestSlider->SetFillAmount(float(std::min(myScore, Quest::maxScore)) / float(Quest::maxScore));
    scoreText->text = std::to_string(myScore);
    if (myScore < Quest::points && !isScoreBarAnimating) StartTask(SliderAnim());
}

Task QuestScreen::SliderAnim() {
    isScoreBarAnimating = true;
    SoundManager::PlaySFX("EXPBar");
    while (myScore < Quest::points) {
        myScore++;
        needsRedraw = true;
        co_await NextFrame();
    }
    isScoreBarAnimating = false;
}

// --- Claiming points and boxes. If the server refuses, the list is loaded again, because it may be yesterday's.

Task QuestScreen::GetScore(int mission) {
    sinking.Stop();
    if (!co_await Quest::UpdateDailyScore(mission)) co_return co_await Reload();
    sinking = StartTask(SinkClaimed());
}
// A claimed mission keeps its place for a moment, so that one tap too many hits no other button.
Task QuestScreen::SinkClaimed() {
    co_await RealSeconds(1);
    SortMissions();
    lastMoveTime = Time::RealSecondsSinceStart();
    needsRedraw = true;
}

void QuestScreen::GetReward(int box) {
    if (busy || box >= Quest::boxes.Count() || Quest::boxes[box].isGet) return;
    SoundManager::PlayButtonTapSFX();
    if (Quest::points < Quest::boxes[box].needScore)
        DynamicErrorScreen::Say("You don't have enough points.");
    else
        StartTask(Work(Open(Quest::boxes[box].rewardIndex)));
}
Task QuestScreen::Open(int box) {
    if (!co_await Quest::ClaimQuest(box)) co_return co_await Reload();
    SoundManager::PlaySFX("SuccessTing");
}

// --- Where a mission can be done

void QuestScreen::OnGoButtonClick(int mission) {
    constexpr int dungeon = 5, gate = 6;
    // Where the missions are done, by their numbers.
    static const std::map<int, Landmark> places{{2, Landmark::WorldMap},     {8, Landmark::WorldMap},
                                                {9, Landmark::WorldMap},     {11, Landmark::WorldMap},
                                                {12, Landmark::WorldMap},    {3, Landmark::Smith},
                                                {4, Landmark::Companions},   {dungeon, Landmark::DailyDungeon},
                                                {gate, Landmark::ChaosGate}, {10, Landmark::Mine},
                                                {20, Landmark::Mall}};
    SoundManager::PlayButtonTapSFX();
    auto place = places.find(mission);
    if (place == places.end() || busy) return;
    bool isForParties = place->second == Landmark::WorldMap || mission == dungeon;
    if (isForParties && !PartyOrders::MayChooseDestination()) return;
    if (mission == gate && !PartyOrders::MayOpenSoloPanel()) return;
    GoTo(place->second);
}
