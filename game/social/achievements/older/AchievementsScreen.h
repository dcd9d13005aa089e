// Achievements as an older panel shows them: ten a page, with a way to each. Nothing opens it; its list comes from an
// older script.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/items/rewards/Reward.h"

struct Achievement {
    enum State { Running, Reached, Claimed };
    int achievementID = 0;
    std::string achievementName, achievementDescription;
    int achievementCurProgress = 0, achievementTotalProgress = 0, achievementMaxProgress = 0;
    int achievementState = Running, achievementType = 0;  // where it is done
    List<Reward> rewards;
};

struct AchievementsManager {
    static TaskOf<bool> LoadData(int category = 1, bool unachievedOnly = false);
    static List<Achievement> Read(const std::string& answer, bool unachievedOnly);
    static inline List<Achievement> achievements;
};

class AchievementsStartScreen : public ListScreen {  // the plain list, by how far they are
public:
    enum View { All, Unachieved, Reached, Claimed };
    Ref<Image> TopBar, BottomBar;
    Ref<Node> AchievementSelectWindow, AchievementView, CaptainAnim;
    float animTime = 2;  // seconds until one can choose

    void OpenAchievementWindow(int view);
    void OnQuitView_OnBack();
    void OnFirstFrame() override;
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    Task BarAnim();
    TaskHandle barAnimation;
};

class AchievementsScreen : public ListScreen {
public:
    enum Filter { All, Unachieved };
    static constexpr int page = 10;
    Ref<Text> navigationLabel;
    Ref<Node> captainAnim;

    void onPrevButtonClick() { Turn(-1); }
    void onNextButtonClick() { Turn(1); }
    void OnFriendButtonClick();
    void ShowCaptain() { captainAnim->SetActive(true); }
    void HideCaptain() { captainAnim->SetActive(false); }
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    void Turn(int pageStep);
    Task ShowFriends();
    void Go(int type);
    Task Claim(Achievement one);
    int currentChunk = 0, shown = All;
};

// Names of achievements, one after the other, that fade by themselves.
class AchievementListener : public Component {
public:
    Ref<Node> achievementPopUp;
    Ref<Text> achievementText;
    List<std::string> CodeFromDB;  // wait to be shown
    std::string testString;        // some to begin with, between ","
    static Task OLD_Notify();      // asks which were reached; newer games learn it as they begin
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Task SetAchievement(List<std::string> names);
    TaskHandle showing;
};
