// Rankings of players, of friends and of guilds, by level or by power. Pulling the list past its end loads ten more.
#pragma once
#include "engine/data/Json.h"
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"

class LeaderboardScreen : public ListScreen {
public:
    enum Top { TopPlayers, Friends, Guilds };
    enum Bottom { Event, Level, Power, Bottoms };
    List<Ref<Button>> buttonTop, buttonBottom;
    Ref<Text> myRankLabel, myRankPlace, myPointsTitle, myPointsValue;
    Ref<Node> loading;  // shown while an answer is late
    Ref<Image> myRankImage;
    struct RankingInfo {
        int rankPlace = 0;
        std::string rankName, rankPoints;
        bool isOnline = false;
    };
    List<RankingInfo> RankingList;

    void OnTopPlayersButtonClick() { ChooseTabs(TopPlayers, bottom); }
    void OnFriendsButtonClick() { ChooseTabs(Friends, bottom); }
    void OnGuildsButtonClick() { ChooseTabs(Guilds, bottom); }
    void OnEventButtonClick() { ChooseTabs(top, Event); }
    void OnLevelButtonClick() { ChooseTabs(top, Level); }
    void OnPowerButtonClick() { ChooseTabs(top, Power); }
    void Show() override;
    void Redraw() override;
    void OnFrame() override;

protected:
    TaskOf<bool> Load(int list) override;

private:
    int ChosenList() const { return Bottoms * top + bottom; }
    static int TopOf(int list) { return list / Bottoms; }
    static int BottomOf(int list) { return list % Bottoms; }
    TaskOf<bool> LoadPlaces(int list, int loadedPlaces);  // the ten places behind those that are loaded
    std::string RequestText(int list, int loadedPlaces, int request) const;
    int BeginRequest();                 // returns its number
    bool IsSettled(int request) const;  // it was answered, or a newer one has replaced it
    Task LoadMorePlaces();
    void ReadRanking(const JSONNode& answer);
    void AddPlaces(const JSONNode& answer);
    void ChooseTabs(int top, int bottom);
    void DrawOwnPlace(const std::string& own);
    void DrawRow(ListRow& row, const RankingInfo& entry, bool isOwn);
    std::string PointsOf(const std::string& own) const;  // "": the row of the player's guild isn't loaded
    std::string Name() const;                            // the player whose rank is shown
    std::string myRank;
    bool isForOtherPlayer = false;         // opened for another player
    int top = TopPlayers, bottom = Power;  // the tabs that were chosen last
    int lastRequest = 0;                   // its number; the answer to an older one is dropped
    bool isAwaitingAnswer = false;
    double lastRequestTime = 0;
    bool hasReachedEnd = false, hasLoaded = false;  // hasLoaded: the first answer has come
};
