// The attendance board: a gift for each of 28 days, and a stamp that falls on today's.
#pragma once
#include "game/items/BenchScreen.h"

class DailyRewardsScreen : public BenchScreen {
public:
    static constexpr int days = 28;
    static inline int attendCheckNum = -1;                          // of this round; -1: not asked yet
    static inline std::vector<std::function<void()>> onBackAction;  // once, when it closes
    static bool RunNextBackAction();                                // of these, the first; false: there is none left

    Ref<Node> list, dailyRewardsSlot;  // the latter is copied for each day

    void Show() override;
    void Redraw() override;
    void OnBack() override;

private:
    Task GetTotalAttendance();
    List<Ref<Node>> slots;
};
