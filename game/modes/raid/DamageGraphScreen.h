// Who has dealt how much to the boss, while the fight goes on: a bar for each player, in guild raids also for each
// guild. Rows slide to their new places.
#pragma once
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "game/core/records/Raid.h"
#include "game/ui/ActiveScreen.h"

// A row of the chart. The ranking panel has one for the player's own place.
class DamageGraphContainer : public Component {
public:
    Ref<Text> nickNameText, totalDamageText, RankText;
    Ref<Image> graph;
    Ref<Node> flag_1st, flag_2nd, flag_3rd, normal, mine;
    std::string playerName;
    int ranking = 0, viewID = 0;
    double totalDamage = 0;

    void SetData(const std::string& name, double damage, int rank, int iD);
    void SetFlag(int rank);  // `rank` counts from 0
    void SetRank(int rank);
    void Clear();
};

class DamageGraphScreen : public ActiveScreen {
public:
    Ref<Node> container;  // the row that is copied for each player or guild
    Ref<ScrollView> personalGraphScroll, guildlGraphScroll;

    void Show() override;
    void OnFrame() override;
    void CloseButtonClick();
    static void SumGuildDamage();

private:
    struct Chart {
        Ref<ScrollView> view;
        std::map<std::string, Ref<DamageGraphContainer>> rows;  // by the player's or guild's name
        double lastDragTime = -1e9;
    };
    void Begin(Chart& chart, Ref<ScrollView> view);
    void Draw(Chart& chart, List<PlayerDamageData>& all);
    void FitHeight(Chart& chart, int rows);
    Ref<DamageGraphContainer> MakeRow(Chart& chart, int rank);
    void Slide(Chart& chart, const std::string& ownName);
    void StayAboveComboPanel();
    Chart players, guilds;
    float secondsUntilSort = 0;
};
