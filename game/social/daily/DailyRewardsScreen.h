// The attendance board: a gift for each of 28 days, and a stamp that falls on today's.
#pragma once
#include "game/items/BenchScreen.h"

class DailyRewardsScreen : public BenchScreen {
public:
    static constexpr int days = 28;
    static inline int attendCheckNum = -1;  // days attended in this round of 28; 0: all 28; -1: not loaded yet
    // Functions that open what follows this panel, such as the panel of an event that stamps each day.
    static inline std::vector<std::function<void()>> onBackAction;
    static bool RunNextBackAction();  // runs and removes the first of these; false: none is left

    Ref<Node> list, dailyRewardsSlot;  // the latter is copied for each day

    void Show() override;
    void Redraw() override;
    void OnBack() override;

private:
    Task GetTotalAttendance();
    List<Ref<Node>> slots;
};
