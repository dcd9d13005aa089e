// Who is the strongest: of all, of one's friends, of the guilds; by level or by power. Ten more come at the end.
#pragma once
#include "engine/data/Json.h"
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"

class LeaderboardScreen : public ListScreen {
public:
    enum Top { TopPlayers, Friends, Guilds };
    enum Bottom { Event, Level, Power };  // a tab is 3 * top + bottom
    List<Ref<Button>> buttonTop, buttonBottom;
    Ref<Text> myRankPlace, myPointsTitle, myPointsValue;
    Ref<Image> myRankImage;
    struct RankingInfo {
        int rankPlace = 0;
        std::string rankName, rankPoints;
        bool isOnline = false;
    };
    List<RankingInfo> RankingList;

    void OnTopPlayersButtonClick() { Choose(3 * TopPlayers + tab % 3); }
    void OnFriendsButtonClick() { Choose(3 * Friends + tab % 3); }
    void OnGuildsButtonClick() { Choose(3 * Guilds + tab % 3); }
    void OnEventButtonClick() { Choose(tab - tab % 3 + Event); }
    void OnLevelButtonClick() { Choose(tab - tab % 3 + Level); }
    void OnPowerButtonClick() { Choose(tab - tab % 3 + Power); }
    void Show() override;
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    TaskOf<bool> Get(int tab, int from);
    Task Next();
    void Learn(const JSONNode& answer);
    std::string Name() const;  // whose place is told
    std::string myRank;
    bool awaits = false, isLast = false;
};
