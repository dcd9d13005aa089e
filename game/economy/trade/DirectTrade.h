// A trade face to face. The server tells what lies on either side; windows draw that and send wishes.
#pragma once
#include <deque>

#include "game/items/Thing.h"

struct TradeSide {
    std::string name;
    List<Thing> things;  // records of their own, as the server describes them
    std::int64_t gold = 0;
    int ready = 0;                        // 1 ready, 2 sure
    int Count(const Thing& thing) const;  // of it on this side
};

struct TradeChatLine {  // of the talk, with tags
    int number = 0;
    std::string words;
};

struct DirectTrade {
    static constexpr int places = 10;
    static inline TradeSide own, other;
    static inline std::deque<TradeChatLine> talk;  // the newest last

    static void AddEventHandlers();  // from the first village on

    // Wishes. Only what the server then tells both counts.
    static void AnswerInvitation(bool accepts);  // to an invitation
    static void AddToOffer(const Thing& thing, int count = 1);
    static void RemoveFromOffer(const Thing& thing, int count = 1);
    static void SetOfferedGold(std::int64_t gold);
    static void SetReady(int readiness);
    static void Leave(bool connectionWasLost = false);
    static bool Say(const std::string& words);

    static void End(const std::string& why = "");  // here: closes its panels; the bags load anew
    static inline bool waits = false;              // for the answer to the last change of what is offered
};
