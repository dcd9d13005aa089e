// The running events: what each offers, and how far the character has come in it. The server sends them when a
// character enters play.
#pragma once
#include <map>

#include "game/events/EventHandlers.h"

struct EventButton {  // a part of an event's banner that can be tapped
    std::string url;
    float x = 0, y = 0, width = 0, height = 0;
};

class EventManager {
public:
    enum EventType {
        Attendance = 1,
        ItemExchange = 2,
        Roulette = 3,
        MegaEvent = 4,
        HolidayIcon = 7,
        Banner = 8,
        Survey = 21
    };
    static EventManager& Instance();

    // `users` and `buttons` have the same order as `infos`, and leave out events for which they hold nothing.
    void SetEventData(const JSONNode& infos, const JSONNode& users, const JSONNode& buttons);
    void Clear();

    template <class T>
    std::shared_ptr<T> GetEventData(int id) const {  // null if the event is not running or of another kind
        return std::dynamic_pointer_cast<T>(eventdata.Get(id));
    }

    bool OnEventNPC = false;       // an event needs the character `EventNPC` in the village
    int NeedEventButtonCount = 0;  // number of events that the village's event button leads to
    List<int> eventIDList, eventTypeList;
    Dict<int, std::string> surveyAnswerList;           // the survey's answers by id; "": the player writes his own
    std::map<int, List<EventButton>> eventButtonList;  // by event id

private:
    void CreateEventDataHandler(const JSONNode& info, const JSONNode& user, const JSONNode& buttons);
    void SetEventButton(int id, const JSONNode& buttons);
    void ShowStampsAfterDailyRewards(int id);  // does nothing if it is no event of attendance
    void ListEvent(int id, int type);

    Dict<int, std::shared_ptr<AbstaractEventDataHandler>> eventdata;
};
