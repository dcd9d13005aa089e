// A direct trade between two players. The server tells what each side offers; windows draw it and send changes.
#pragma once
#include <deque>

#include "game/items/Thing.h"

struct TradeSide {
    enum Readiness { NotReady, Ready, Confirmed };  // as the events number it
    std::string name;
    List<Thing> things;  // copies, as the server describes them
    std::int64_t gold = 0;
    double changedAt = 0;                 // when the offer last changed, in seconds of `Time::RealSecondsSinceStart`
    int ready = NotReady;                 // a `Readiness`
    int Count(const Thing& thing) const;  // how many of it this side offers
};

struct TradeChatLine {  // a line of the trade's chat, with colour tags
    int number = 0;
    std::string words;
};

struct DirectTrade {
    static constexpr int places = 10;
    static inline TradeSide own, other;
    static inline std::deque<TradeChatLine> talk;  // the newest last

    static void AddEventHandlers();  // called when the village is first shown

    // Requests to the server. The offers change only when the server has told both players.
    static bool Invite(const std::string& name);  // returns false if the link is closed
    static void AnswerInvitation(bool accepts);
    static void AddToOffer(const Thing& thing, int count = 1);
    static void RemoveFromOffer(const Thing& thing, int count = 1);
    static void SetOfferedGold(std::int64_t gold);
    static void SetReadiness(TradeSide::Readiness readiness);
    static void Leave(bool connectionWasLost = false);
    static bool Say(const std::string& words);

    // Ends the trade in this player's game only: closes its panels and loads the bags again. Then shows `why` to the
    // player.
    static void End(const std::string& why = "");
    static inline bool awaitsOfferChange = false;  // the server has not yet answered the last change of the own offer
};
