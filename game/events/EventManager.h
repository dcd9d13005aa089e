// The events that are on: each with what it offers and how far the character is. The server tells them when a character
// enters play.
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

    // The lists belong together by their order: who has no entry in the others is passed over there.
    void SetEventData(const JSONNode& infos, const JSONNode& users, const JSONNode& buttons);
    void Clear();

    template <class T>
    std::shared_ptr<T> GetEventData(int id) const {  // none if it is not on or of another kind
        return std::dynamic_pointer_cast<T>(eventdata.Get(id));
    }

    bool OnEventNPC = false;       // somebody stands in the village for them
    int NeedEventButtonCount = 0;  // those that the hub's event button leads to
    List<int> eventIDList, eventTypeList;
    Dict<int, std::string> surveyAnswerList;           // by survey
    std::map<int, List<EventButton>> eventButtonList;  // by event

private:
    void CreateEventDataHandler(const JSONNode& info, const JSONNode& user, const JSONNode& buttons);
    void SetEventButton(int id, const JSONNode& buttons);

    Dict<int, std::shared_ptr<AbstaractEventDataHandler>> eventdata;
};
