// The chaos gate's panel: this week's ranking, the companions and potions for the run, and its two start buttons.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stage.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/modes/chaosgate/ChaosGate.h"
#include "game/modes/chaosgate/ChaosGateData.h"
#include "game/modes/worldmap/StartSlots.h"
#include "game/modes/worldmap/WorldMapInventoryScreen.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ChaosGateStartScreen, BenchScreen, weeklyText1, weeklyText2, leftTimeText, m_pMyRanking, m_pPoint, paidRuns,
       startButtonText, Infinity, Start, rankTexts, rankRewardTexts, rankTabs, rows, companionContainer,
       potionContainer, rewardWindow)
CALLS(ChaosGateStartScreen, OnShowRewards, OnStart, OnStartInfinity, OnClickRank, OnPositionButtonClick,
      OnShowCompanion, OnShowPotion, CheckForPotionSlot)

static ChaosGateData& Gate() { return ChaosGateData::Instance(); }

void ChaosGateStartScreen::Show() {
    BenchScreen::Show();
    PlayMusic("BGM1ChaosLobby");
    isAutoRepeat = false;
    SetisAutoPlay(false);
    ReadServerTime();
    // What the server knows, so that `Save` sends only changes.
    if (CompanionTeam::savedLineUp.empty()) CompanionTeam::savedLineUp = CompanionTeam::LineUpText();
}

void ChaosGateStartScreen::ReadServerTime() {
    if (!DateTime::TryParse(Gate().m_DateTime, nowTime)) nowTime = DateTime::Now();
    nowTimeReadAt = Time::RealSecondsSinceStart();
}

Task ChaosGateStartScreen::Reload() {
    co_await ServerFunction::ChaosGate().ChaosLoadData();
    ReadServerTime();
    UIScreenManager::Redraw();
}

void ChaosGateStartScreen::OnBack() {
    if (busy) return;
    if (rewardWindow->IsActiveIgnoringParents()) return rewardWindow->SetActive(false);
    CompanionTeam::Save();
    BenchScreen::OnBack();
}
static void ShowPlayer(ListRow& row, int rank, const ChaosGateData::tagPlayerData& player) {
    constexpr const char* trophies[] = {"icon_1stTrophy", "icon_2ndTrophy", "icon_3rdTrophy"};
    const bool hasTrophy = rank <= int(std::size(trophies));
    row.Show("Trophy", hasTrophy);
    if (hasTrophy) row.Picture("Trophy", Sprites::Find("renewuiresource", trophies[rank - 1]));
    row.Say("Rank", hasTrophy ? "" : std::to_string(rank));
    row.Say("PlayerName", player.strID);
    row.Say("PlayerLevel", Localization::Level(player.strLevel));
    row.Say("Point", player.strPoint);
    row.Show("Own", player.strID == FinalUsername);
}

void ChaosGateStartScreen::Redraw() {
    ShowDiamondsByRank();
    ShowOwnRank();
    ShowRewardedRuns();
    ShowStartButtons();
    ShowBestPlayers();
    StartSlots::ShowCompanions(*companionContainer);
    StartSlots::ShowPotions(*potionContainer);
}

void ChaosGateStartScreen::ShowDiamondsByRank() {
    constexpr int diamonds[] = {200, 150, 100, 50, 45, 40, 35, 30, 25, 20};
    for (int i = 0; i < rankTexts.Count(); i++) {
        rankTexts[i]->text = RemoteCopies::RankText(i + 1);
        rankRewardTexts[i]->text = Format(Localization::Localize("{0} Diamond"), diamonds[i]);
    }
}

void ChaosGateStartScreen::ShowOwnRank() {
    const std::string& rank = Gate().m_tPlayerData.strRanking;
    const bool hasRank = !rank.empty() && rank != "X";
    m_pMyRanking->text = hasRank ? rank : "-";
    m_pPoint->text = Gate().m_tPlayerData.strPoint;
}

void ChaosGateStartScreen::ShowRewardedRuns() {
    const bool areCounted = Gate().paidRuns >= 0;  // not by all servers
    paidRuns->text = Format(Localization::Localize("Runs with rewards left: {0}"), Gate().paidRuns);
    paidRuns->node->SetActive(areCounted);
    Infinity->node->Find("Words/MoreRuns")->SetActive(areCounted);
}

void ChaosGateStartScreen::ShowStartButtons() {
    const bool isOpen = MaxStageAvailableMyValue() >= ChaosGate::opensAfterStage;
    startButtonText->text = Localization::Localize(isOpen ? "tChaosGate_freestart" : "After stage 4-8");
    Infinity->sprite = Sprites::Find("renewuiresource", isOpen ? "button_Blue" : "button_grey");
    Start->sprite = Sprites::Find("renewuiresource", isOpen ? "button_orange" : "button_grey");
}

void ChaosGateStartScreen::ShowBestPlayers() {
    constexpr int ranksOnTab[] = {10, 100, INT_MAX};
    MarkChosenTab(rankTabs, tab);
    List<std::pair<int, ChaosGateData::tagPlayerData>> best;  // with their ranks
    for (auto& player : Gate().m_arrTotalPlayerData)
        if (best.Count() < ranksOnTab[tab] && !player.strID.empty()) best.Add({best.Count() + 1, player});
    rows->Show(best, [](ListRow& row, auto& ranked) { ShowPlayer(row, ranked.first, ranked.second); });
}

// --- The week: from Wednesday to Wednesday

void ChaosGateStartScreen::OnFrame() {
    int seconds = int(Time::RealSecondsSinceStart() - nowTimeReadAt);
    if (secondsSinceRead == seconds) return;
    secondsSinceRead = seconds;
    Guard("the gate's week", [this] { SetWeeklyText(); });
}

int ChaosGateStartScreen::GetWeekOfMonth(DateTime date) {  // weeks begin on Sundays
    int firstDay = DateTime::Of(date.Year(), date.Month(), 1).DayOfWeek();
    return (date.Day() - 1 + firstDay) / 7 + 1;
}

static std::string DayText(int day) { return Format(Localization::Localize("M{0}Day"), day); }

void ChaosGateStartScreen::SetWeeklyText() {
    constexpr int wednesday = 3, days = 7;
    DateTime now = nowTime.AddSeconds(secondsSinceRead);
    DateTime start = now.Date().AddDays(-((now.DayOfWeek() - wednesday + days) % days)), last = start.AddDays(days - 1);
    weeklyText1->text =
        MonthText(start) + " " + Localization::Localize("Week_" + std::to_string(GetWeekOfMonth(start)));
    weeklyText2->text = DateText(start) + " ~ " + DateText(last);
    // The minute that has begun counts as a whole one.
    TimeSpan left = start.AddDays(days) - now + TimeSpan::FromSeconds(60);
    leftTimeText->text = (left.Days() ? DayText(left.Days()) + " " : "") + left.ToString("hh\\:mm");
}

// --- Buttons

void ChaosGateStartScreen::OnShowRewards() {
    SoundManager::PlayButtonTapSFX();
    rewardWindow->SetActive(true);
}
void ChaosGateStartScreen::OnClickRank(int chosen) {
    SoundManager::PlayButtonTapSFX();
    tab = std::clamp(chosen, 0, 2);
    Redraw();
    rows->ScrollToTop();
}
void ChaosGateStartScreen::OnPositionButtonClick(int place) {
    SoundManager::PlayButtonTapSFX();
    CompanionTeam::NextPosition(*PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[place].petItemData);
    Redraw();
}
void ChaosGateStartScreen::OnShowCompanion() { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Companions); }
void ChaosGateStartScreen::OnShowPotion() { WorldMapInventoryScreen::Choose(WorldMapInventoryScreen::Potions); }

void ChaosGateStartScreen::OnStart() {
    if (busy) return;
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    StartTask(Work(ChaosGate::Enter(ChaosGate::Single)));
}
void ChaosGateStartScreen::OnStartInfinity() {
    if (busy) return;
    SoundManager::PlaySFXDontDestroy("ButtonTap");
    StartTask(Work(ChaosGate::Enter(ChaosGate::Repeated)));
}
