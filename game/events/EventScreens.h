// The events' panels: the list of events, the stamps for days of attendance, the exchanges for coins, and the gift for
// visiting the game's page in the store.
#pragma once
#include "game/items/ListScreen.h"

bool OpenEvent(int id);  // opens the event's panel; false if it has none or may not open now

class EventListPanel : public ListScreen {
public:
    void Redraw() override;
};

class AttendenceEventScreen : public BenchScreen {  // opens after the daily rewards panel, once a day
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
    static inline bool waits = false;  // the gift was offered, and is not claimed yet
    void Show() override;
    void OnURLButtonAction();

private:
    Task GetDiamond();
};
