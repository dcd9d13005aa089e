// Older panels for achievements: ten on a page, each with a button that leads to where it is done. Nothing opens them;
// their list comes from an older script.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/items/rewards/Reward.h"

struct Achievement {
    enum State { Running, Reached, Claimed };
    int achievementID = 0;
    std::string achievementName, achievementDescription;
    int achievementCurProgress = 0, achievementTotalProgress = 0, achievementMaxProgress = 0;
    int achievementState = Running, achievementType = 0;  // achievementType: tells where it is done
    List<Reward> rewards;
};

struct AchievementsManager {
    static TaskOf<bool> LoadData(int category = 1, bool unachievedOnly = false);
    static List<Achievement> Read(const std::string& answer, bool unachievedOnly);
    static inline List<Achievement> achievements;
};

class AchievementsStartScreen : public ListScreen {  // a plain list, filtered by state
public:
    enum View { All, Unachieved, Reached, Claimed };
    Ref<Image> TopBar, BottomBar;
    Ref<Node> AchievementSelectWindow, AchievementView, CaptainAnim;
    float animTime = 2;  // seconds until the menu can be used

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

// Shows the names of reached achievements one after another; each fades by itself.
class AchievementListener : public Component {
public:
    Ref<Node> achievementPopUp;
    Ref<Text> achievementText;
    List<std::string> CodeFromDB;  // names that are still to be shown
    std::string testString;        // names to begin with, separated by ","
    // Asks an older server which achievements were reached. Newer servers tell this when a character enters play.
    static Task OLD_Notify();
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Task SetAchievement(List<std::string> names);
    TaskHandle showing;
};
