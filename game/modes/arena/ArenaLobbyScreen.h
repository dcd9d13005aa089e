// The panel of one kind of match: the player's record, the ranking, the season's rewards, and the button that begins a
// match.
#pragma once
#include "engine/ui/Graphics.h"
#include "game/items/ListScreen.h"

class ArenaLobbyScreen : public ListScreen {
public:
    enum RankingState { My, TOP, FRIEND };

    Ref<Text> headerTxt, ticketCount, winningText, seasonTimerLeft, rating, ranking, record, winPer, tierName;
    Ref<Image> tierIcon;
    Ref<Node> rewardView, gradePanel, noticePanel;
    Ref<Rows> rewards;

    void OnClickMatchingStart();
    void OnTicketBuyButtonClick();
    void OnClickViewReward();
    void OnClickViewGradePanel();
    void OnClickNoticeOpen();
    void OnClickNoticeClose();
    void OnFirstFrame() override;
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    struct Rank {
        int place, points, id, gender;
        std::string name;
    };
    struct Page {
        List<Rank> ranks;
        bool mayHaveMore = true;
    };
    TaskOf<bool> LoadMoreRanks(int tab);
    Task ShowMoreRanks(int tab);
    Task Match();
    Task BuyTickets();
    void ShowRecord();
    void ShowTier();
    void HideRecordUntilLoaded();
    void ShowRewards();
    void ShowRanks();
    static void Draw(ListRow& row, const Rank& rank);
    Page pages[3];
    int lastDrawnTab = -1;
    bool isLoadingMore = false;
};
