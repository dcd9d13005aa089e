#include "game/social/achievements/older/AchievementsScreen.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Records.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/Landmarks.h"
#include "game/net/OlderRequest.h"
#include "game/net/ServerFunction.h"
#include "game/social/achievements/older/Achievement.h"
#include "game/social/achievements/older/AchievementReward.h"
#include "game/social/friends/older/FriendList.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(AchievementsStartScreen, ListScreen, TopBar, BottomBar, AchievementSelectWindow, AchievementView, CaptainAnim,
       animTime)
CALLS(AchievementsStartScreen, OpenAchievementWindow, OnQuitView_OnBack)
FIELDS(AchievementsScreen, ListScreen, navigationLabel, captainAnim)
CALLS(AchievementsScreen, onPrevButtonClick, onNextButtonClick, OnFriendButtonClick, ShowCaptain, HideCaptain)
FIELDS(AchievementListener, Component, achievementPopUp, achievementText, CodeFromDB, testString)

using Manager = AchievementsManager;
static const bool listResetRegistered = ResetOnCharacterChange(Manager::achievements);

// --- Reading the server's list. Its fields are separated by "|". Each field holds one value for every achievement,
// separated by ",".

List<Achievement> Manager::Read(const std::string& answer, bool unachievedOnly) {
    enum Field { Id, Name, Description, Now, Most, State, Type, FirstReward, Fields = 22 };
    constexpr int rewards = 3, each = 5;  // `each` reward has five fields: kind, name, count, stars, level
    List<List<std::string>> fields;
    for (auto& field : Split(answer, '|')) fields.Add(Split(field, ','));
    if (fields.Count() < Fields) Fail("the list of achievements is too short");
    List<Achievement> all;
    for (int i = 0; i < fields[Id].Count(); i++) {
        auto number = [&](int field) { return ParseInt(fields[field][i]); };
        int now = number(Now), most = number(Most), state = number(State);
        if (unachievedOnly && now >= most) continue;
        Achievement one{.achievementID = number(Id),
                        .achievementName = Localization::Localize(fields[Name][i]),
                        .achievementDescription = Localization::Localize(fields[Description][i]),
                        .achievementCurProgress = std::min(now, most),
                        .achievementTotalProgress = now,
                        .achievementMaxProgress = most,
                        .achievementState = state == Achievement::Running && now >= most ? Achievement::Reached : state,
                        .achievementType = number(Type)};
        for (int reward = 0; reward < rewards; reward++) {
            int first = FirstReward + reward * each;
            if (fields[first][i].empty()) continue;
            auto count = [&](int field) { return ToIntOr0(fields[first + field][i]); };
            one.rewards.Add(
                Reward::Of(Reward::AchievementNumbers, count(0), fields[first + 1][i], count(2), count(3), count(4)));
        }
        all.Add(std::move(one));
    }
    return all;
}

TaskOf<bool> Manager::LoadData(int category, bool unachievedOnly) {
    auto came = std::make_shared<bool>();
    co_await OlderRequest::Post("Achievement/Version3/Character_AchievementList", {{"cat", std::to_string(category)}},
                                [=](const std::string& answer) {
                                    *came = true;
                                    if (answer == "0") return;  // there are no achievements
                                    achievements = Read(answer, unachievedOnly);
                                });
    co_return *came;
}

// --- The plain list

void AchievementsStartScreen::OnFirstFrame() {
    ListScreen::OnFirstFrame();
    barAnimation = StartTask(BarAnim());
}
TaskOf<bool> AchievementsStartScreen::Load(int) {
    if (mustAskServer) co_return co_await Manager::LoadData();
    co_return true;
}
Task AchievementsStartScreen::BarAnim() {
    constexpr float half = .5f;
    for (float time = 0; time < animTime; time += Time::delta) {
        TopBar->SetFillAmount(time / animTime);
        BottomBar->SetFillAmount(half * time / animTime);
        co_await NextFrame();
    }
    TopBar->SetFillAmount(1);
    BottomBar->SetFillAmount(half);
}
void AchievementsStartScreen::OpenAchievementWindow(int view) {
    if (barAnimation.Running()) return;
    AchievementSelectWindow->SetActive(false);
    AchievementView->SetActive(true);
    CaptainAnim->SetActive(view == All);
    Choose(view);
}
void AchievementsStartScreen::OnQuitView_OnBack() {
    SoundManager::PlayButtonTapSFX();
    AchievementSelectWindow->SetActive(true);
    AchievementView->SetActive(false);
    CaptainAnim->SetActive(false);
}
void AchievementsStartScreen::Redraw() {
    List<Achievement> all;
    for (auto& one : Manager::achievements)
        if (tab == All || one.achievementState == tab - Unachieved) all.Add(one);
    rows->Show(all, [](ListRow& row, const Achievement& one) {
        row.Say("Name", one.achievementName);
        row.Say("Text", Format("{0} / {1}", one.achievementCurProgress, one.achievementMaxProgress));
    });
}

// --- The list with a button for each achievement that leads to where it is done

TaskOf<bool> AchievementsScreen::Load(int) { return Manager::LoadData(); }

void AchievementsScreen::Redraw() {
    if (shown != tab) currentChunk = 0;
    shown = tab;
    List<Achievement> all;
    for (auto& one : Manager::achievements)
        if (tab == All || one.achievementState == Achievement::Running) all.Add(one);
    int pages = std::max(1, (all.Count() + page - 1) / page), first = page * std::min(currentChunk, pages - 1);
    currentChunk = first / page;
    navigationLabel->text = std::to_string(currentChunk + 1) + " / " + std::to_string(pages);
    List<Achievement> now(all.begin() + first, all.begin() + std::min(first + page, all.Count()));
    rows->Show(now, [this](ListRow& row, const Achievement& one) {
        row.Say("Name", one.achievementName);
        row.Say("Text", one.achievementDescription);
        row.Fill("Progress", one.achievementCurProgress, one.achievementMaxProgress);
        int place = 0;
        for (const char* cell : {"Reward1", "Reward2", "Reward3"}) {
            row.Show(cell, place < one.rewards.Count());
            if (place < one.rewards.Count()) one.rewards[place].Show(*row.Widget(cell)->Get<ItemSlot>());
            place++;
        }
        row.Show("Go", one.achievementState == Achievement::Running);
        row.Show("Claim", one.achievementState == Achievement::Reached);
        row.Show("Claimed", one.achievementState == Achievement::Claimed);
        row.OnTap("Go", [this, type = one.achievementType] { Go(type); });
        row.OnTap("Claim", [this, one] { StartTask(Work(Claim(one))); });
    });
}

void AchievementsScreen::Turn(int pageStep) {
    SoundManager::PlayButtonTapSFX();
    currentChunk = std::max(0, currentChunk + pageStep);
    Redraw();
    rows->ScrollToTop();
}

// --- Claiming a reward

static List<Reward> claimed;  // rewards of the claim that is under way
static const bool shows = [] {
    AchievementReward::onRewardClaimed = [](const AchievementReward&) { ShowRewards(claimed); };
    return true;
}();

Task AchievementsScreen::Claim(Achievement one) {
    SoundManager::PlayButtonTapSFX();
    claimed = one.rewards;
    AchievementReward reward{.achievementID = one.achievementID, .totolProgressCount = one.achievementTotalProgress};
    co_await ServerFunction::Get<Achievement_Instance>().ClaimAchievement(one.achievementID,
                                                                          one.achievementTotalProgress, reward);
    co_await Reload();
}

// --- Where an achievement is done

void AchievementsScreen::Go(int type) {
    constexpr std::pair<int, const char*> panels[] = {
        {2, "BlacksmithPanel"},      {3, "MerchantPanel"},    {4, "ShopWelcomePanel"}, {5, "CompanionDetailPanel"},
        {6, "InventorySystemPanel"}, {7, "SkillsPanel"},      {9, "FriendListPanel"},  {10, "BlacksmithPanel"},
        {13, "BlacksmithPanel"},     {14, "BlacksmithPanel"}, {16, "ArenaPanel"},      {24, "ArenaPanel"},
        {25, "ArenaPanel"}};
    constexpr int worldMap = 1;
    constexpr int arena = 8;
    constexpr int firstMap = 26;
    constexpr int secondRow = 31;
    constexpr int stages = 15;
    SoundManager::PlayButtonTapSFX();
    if (type == worldMap) return void(GoTo(Landmark::WorldMap));
    if (type >= firstMap && type < firstMap + 4) return void(GoTo(Landmark::WorldMap, 1 + stages * (type - firstMap)));
    if (type >= secondRow && type < secondRow + 5)
        return void(GoTo(Landmark::WorldMap, 1 + stages * (4 + type - secondRow)));
    auto panel = std::ranges::find(panels, type, &std::pair<int, const char*>::first);
    if (type != arena && panel == std::end(panels)) return;
    auto screens = UIScreenManager::Instance();
    screens->AllBack();
    if (type == arena)
        screens->CallScreen("LobbyHUDPanel", "OnArenaButtonClick");
    else
        PanelEntrances::Press(panel->second);
}

void AchievementsScreen::OnFriendButtonClick() {
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(ShowFriends()));
}
Task AchievementsScreen::ShowFriends() {
    FriendList::friendsMainButtonState = FriendList::PlayerFriendsMainButtonState::MyFriends;
    co_await FriendList::InitializeFriendsData();
    auto screens = UIScreenManager::Instance();
    screens->Show("FriendListPanel");
    screens->ForceHide(ScreenName());
}

// --- Names of reached achievements

Task AchievementListener::OLD_Notify() {
    return OlderRequest::Post("Achievement/Achievement_Notification", {}, [](const std::string& answer) {
        if (answer.empty() || answer == "0" || answer == "2") return;  // there are no names to show
        for (auto& name : Split(answer, '+')) GameInformation::AchievementsToNotify.Add(std::string(name));
    });
}

void AchievementListener::OnFirstFrame() {
    if (!testString.empty())
        for (auto& name : Split(testString, ',')) CodeFromDB.Add(std::string(name));
}
void AchievementListener::OnFrame() {
    if (!CodeFromDB.empty() && !showing.Running()) showing = StartTask(SetAchievement(std::exchange(CodeFromDB, {})));
}
Task AchievementListener::SetAchievement(List<std::string> names) {
    constexpr float each = 5;
    auto fade = achievementPopUp->GetOrAdd<CanvasGroup>();
    achievementPopUp->SetActive(true);
    for (auto& name : names) {
        achievementText->text = Localization::Localize(name);
        for (float time = 0; time < each; time += .05f) {
            fade->alpha = 1 - time / each;
            co_await Seconds(.05f);
        }
    }
    achievementPopUp->SetActive(false);
}
