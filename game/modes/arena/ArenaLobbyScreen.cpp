#include "game/modes/arena/ArenaLobbyScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/flow/hub/people/LobbyPlayerScreen.h"
#include "game/modes/arena/ArenaHandler.h"
#include "game/modes/arena/ArenaUIManager.h"
#include "game/multiplayer/RemoteCopies.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoNoticeScreen.h"
#include "game/ui/UIScreenManager.h"

using Data = ArenaStaticData;
using GameInformation::FinalUsername;

FIELDS(ArenaLobbyScreen, ListScreen, headerTxt, ticketCount, winningText, seasonTimerLeft, rating, ranking, record,
       winPer, tierName, tierIcon, rewardView, gradePanel, noticePanel, rewards)
CALLS(ArenaLobbyScreen, OnClickMatchingStart, OnTicketBuyButtonClick, OnClickViewReward, OnClickViewGradePanel,
      OnClickNoticeOpen, OnClickNoticeClose)

void ArenaLobbyScreen::OnFirstFrame() {
    ListScreen::OnFirstFrame();
    rows->onPulledPastEnd = [this] {
        if (!isLoadingMore) StartTask(ShowMoreRanks(tab));
    };
}

// --- The ranks

TaskOf<bool> ArenaLobbyScreen::Load(int chosenTab) {
    const bool wasLoaded = !pages[chosenTab].ranks.empty(), mustReloadAll = mustAskServer;
    if (wasLoaded && !mustReloadAll) co_return true;
    if (wasLoaded) co_await ArenaHandler::GetArenaInfo();  // a new season may have begun
    if (mustReloadAll) std::ranges::fill(pages, Page());
    pages[chosenTab] = {};
    lastDrawnTab = -1;
    co_return co_await LoadMoreRanks(chosenTab);
}

TaskOf<bool> ArenaLobbyScreen::LoadMoreRanks(int tab) {
    constexpr int ranksPerRequest = 5, maxRanks[] = {0, 50, 30};  // by tab; the player's own ranks come all at once
    Page& page = pages[tab];
    const int from = page.ranks.Count() + 1;
    if (tab != My && from > maxRanks[tab]) page.mayHaveMore = false;
    if (!page.mayHaveMore) co_return true;
    Data::ArenaRankUpdate = false;  // an answer with ranks sets it
    if (tab == My)
        co_await ServerFunction::Arena().ArenaMyRanking();
    else
        co_await ServerFunction::Arena().ArenaRanking(from, from + ranksPerRequest - 1, tab == FRIEND);
    if (!Data::ArenaRankUpdate) co_return false;
    Data::ArenaRankUpdate = false;
    for (int i = 0; i < Data::ArenaRank.Count(); i++)
        page.ranks.Add({Data::ArenaRank[i], Data::ArenaRankPoint[i], Data::ArenaRankID[i], Data::ArenaRankGender[i],
                        Data::ArenaRankName[i]});
    page.mayHaveMore = tab != My && Data::ArenaRank.Count() == ranksPerRequest;
    co_return true;
}

Task ArenaLobbyScreen::ShowMoreRanks(int tab) {
    isLoadingMore = true;
    co_await Connecting::CoverIfSlow(LoadMoreRanks(tab));
    isLoadingMore = false;
    UIScreenManager::Redraw();
}

// --- Drawing the panel

static std::string Tickets() {
    if (Data::ArenaFreeTicketCount < 1) return Format(Localization::Localize("Total {0}"), Data::ArenaTicketCount);
    return Format(Localization::Localize("Free fights: {0}"), Data::ArenaFreeTicketCount);
}

static const List<ArenaScoreInfo>& RewardsOfChosenKind() {
    if (Data::is1VS1) return Data::pvpScoreList;
    return Data::is1cVS1c ? Data::pvpCompanionList : Data::pvp3ScoreList;
}

void ArenaLobbyScreen::ShowRewards() {
    List<ArenaScoreInfo> all = RewardsOfChosenKind();
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.isDone < b.isDone; });
    rewards->Show(all, [](ListRow& row, const ArenaScoreInfo& reward) {
        constexpr int byPoints = 1;
        constexpr const char* trophies[] = {"Normal Rank", "icon_1stTrophy", "icon_2ndTrophy", "icon_3rdTrophy"};
        const bool isPlace = reward.rewardType != byPoints;
        const int medal = isPlace && reward.score >= 1 && reward.score <= 3 ? reward.score : 0;
        row.Say("Goal",
                isPlace ? RemoteCopies::RankText(reward.score) : Format(Localization::Localize("{0}pt"), reward.score));
        row.Picture("Trophy", Sprites::Find(trophies[medal]));
        row.Say("Dia", std::to_string(reward.itemCount));
        row.Show("Done", reward.isDone);
    });
}

static int Streak() {  // how many fights of the chosen kind the player has won in a row
    if (Data::is1VS1) return Data::Arena1WinningCount;
    return Data::is1cVS1c ? Data::Arena1cWinningCount : Data::Arena3WinningCount;
}
static std::string ShareOfWins(int won, int lost) {
    if (won + lost < 1) return "0%";
    return ToText(Round(float(won) / float(won + lost) * 100)) + "%";
}

void ArenaLobbyScreen::Redraw() {
    headerTxt->text = ArenaHandler::GetMatchString();
    ShowRecord();
    ShowTier();
    HideRecordUntilLoaded();
    ShowRewards();
    ShowRanks();
}

void ArenaLobbyScreen::ShowRecord() {
    const int won = ArenaHandler::GetWin(), lost = ArenaHandler::GetDefeate();
    ticketCount->text = Tickets();
    winningText->text = Streak() > 1 ? Format(Localization::Localize("{0} Win"), Streak()) : "";
    ranking->text = Data::ArenaMyRank ? RemoteCopies::RankText(Data::ArenaMyRank) : "";
    record->text = Format(Localization::Localize("W{0} L{1}"), won, lost);
    winPer->text = ShareOfWins(won, lost);
    seasonTimerLeft->text = DateText(Data::StartTime) + " ~ " + DateText(Data::EndTime);
}

void ArenaLobbyScreen::ShowTier() {
    constexpr bool isForBundle = true;
    const int points = ArenaHandler::GetRating();
    rating->text = Format(Localization::Localize("{0}pt"), points);
    tierIcon->sprite = Sprites::Find(ArenaHandler::GetTierText(points, isForBundle));
    tierName->text = ArenaHandler::GetTierText(points) + " " + ArenaHandler::GetTierNumber(points);
}

void ArenaLobbyScreen::HideRecordUntilLoaded() {
    const bool isLoaded = Data::isRecordLoaded, isSeasonKnown = Data::StartTime.milliseconds;
    for (auto& text : {ticketCount, rating, record, winPer, tierName}) text->node->SetActive(isLoaded);
    seasonTimerLeft->node->SetActive(isLoaded && isSeasonKnown);
    tierIcon->node->SetActive(isLoaded);
    winningText->node->SetActive(isLoaded && Streak() > 1);
}

void ArenaLobbyScreen::ShowRanks() {
    const List<Rank>& ranks = pages[tab].ranks;
    rows->Show(ranks, Draw);
    const bool isTabNew = lastDrawnTab != tab;  // otherwise the list stays where the player has scrolled to
    if (ranks.empty() || !isTabNew) return;
    lastDrawnTab = tab;
    if (tab != My) return;
    auto own = std::ranges::find(ranks, FinalUsername, &Rank::name);
    if (own != ranks.end()) rows->Reveal(int(own - ranks.begin()));
}

void ArenaLobbyScreen::Draw(ListRow& row, const Rank& rank) {
    constexpr const char* edges[] = {"window_GrayEdge", "window_1stEdge", "window_2ndEdge", "window_3rdEde"};
    constexpr const char* trophies[] = {"Normal Rank", "icon_1stTrophy", "icon_2ndTrophy", "icon_3rdTrophy"};
    int medal = rank.place >= 1 && rank.place <= 3 ? rank.place : 0;
    row.Picture("", Sprites::Find(edges[medal]));
    row.Picture("Trophy", Sprites::Find(trophies[medal]));
    row.Say("Emblem", std::to_string(rank.place));
    row.Say("PlayerName", rank.name);
    bool isOwn = rank.name == FinalUsername;
    row.Show("nameBar", isOwn);
    row.Show("InfoBtn", !isOwn);
    row.Say("RatingNum", std::to_string(rank.points));
    row.Say("Tier", ArenaHandler::GetTierText(rank.points) + " " + ArenaHandler::GetTierNumber(rank.points));
    row.OnTap("InfoBtn", [rank] {
        LobbyPlayerScreen::ViewInfo({std::to_string(rank.id), std::to_string(rank.gender), rank.name});
    });
}

static void OpenOrClose(Ref<Node> window) {
    SoundManager::PlayButtonTapSFX();
    window->SetActive(!window->IsActiveIgnoringParents());
}
void ArenaLobbyScreen::OnClickViewReward() { OpenOrClose(rewardView); }
void ArenaLobbyScreen::OnClickViewGradePanel() { OpenOrClose(gradePanel); }
void ArenaLobbyScreen::OnClickNoticeOpen() { noticePanel->SetActive(true); }
void ArenaLobbyScreen::OnClickNoticeClose() { noticePanel->SetActive(false); }

// --- Into a match

void ArenaLobbyScreen::OnClickMatchingStart() {
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Match()));
}
Task ArenaLobbyScreen::Match() {
    // The server may not have sent the player's record yet, which tells the number of tickets.
    if (!ArenaHandler::HasTicket()) co_await Connecting::CoverIfSlow(ArenaHandler::GetArenaInfo());
    if (!ArenaHandler::HasTicket())
        co_return void(DynamicErrorScreen::Say("There are not enough tickets for the Arena!"));
    ArenaUIManager::Instance()->Show(Data::Arena_Matching_Screen);
}

void ArenaLobbyScreen::OnTicketBuyButtonClick() {
    constexpr int price = 100;
    SoundManager::PlayButtonTapSFX();
    auto notice = UIScreenManager::Instance()->Show("DynamicYesNoNoticePanel").As<DynamicYesNoNoticeScreen>();
    if (!notice) return;
    notice->Setting("Buy ticket", "Would you like to buy 100 Arena tickets?", std::to_string(price),
                    Sprites::Find("currencybundle", "Gem"));
    notice->SetYesButtonAction([this] { StartTask(Work(BuyTickets())); });
}

Task ArenaLobbyScreen::BuyTickets() {
    constexpr int ticketPack = 79;
    if (co_await ServerFunction::Shop().Buy(ticketPack, 1))
        co_await Connecting::CoverIfSlow(ArenaHandler::GetArenaInfo());
}
