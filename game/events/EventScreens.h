// The panels of events: all that are on, the days that are paid, what coins buy, and a gift for visiting the store.
#pragma once
#include "game/items/ListScreen.h"

bool OpenEvent(int id);  // its own panel; false if it has none or the way is closed

class EventListPanel : public ListScreen {
public:
    void Redraw() override;
};

class AttendenceEventScreen : public BenchScreen {  // follows the attendance board, once a day
public:
    List<Ref<Node>> attendenceCheckImages;

    static void OpenAttendenceEvent(int id);
    void InitData(int id);
    void OnBack() override;

private:
    int eventId = 0;
};

class ItemExchangeEventScreen : public ListScreen {
public:
    Ref<Text> currentCoinText;

    void InitData(int id) { eventId = id; }
    void Redraw() override;

protected:
    TaskOf<bool> Load(int) override;

private:
    void ShowExchanges();
    void ShowAttendanceDays();
    Task EventExecute(int pair);
    Task AttendanceRewardButtonClick(int day);
    int eventId = 0;
};

class SpecialEventPanel : public BenchScreen {
public:
    static inline bool waits = false;  // was offered, and not claimed yet
    void Show() override;
    void OnURLButtonAction();

private:
    Task GetDiamond();
};
