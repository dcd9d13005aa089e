// In a party its leader chooses where all go, and the others follow.
#pragma once
#include <functional>
#include <string>

struct PartyOrders {
    static constexpr const char* partyLossWarning =
        "If you do this, you will be withdrawn from the party.\\nWould you like to go on?";
    enum Order {
        OpenStage = 1,
        CloseStage,
        NextStage,
        PreviousStage,
        ToVillage,
        NextMap,
        PreviousMap,
        JumpToMap,
        HomeFromStage,
        HomeFromDaily,
        DailyAgain,  // understood, but never sent
        SomebodyLacksStamina,
        AwaitCall  // the leader goes to the temple's hall: the others leave, too, so that he can invite them
    };
    static bool MayChooseDestination();  // members read that they may not
    static bool MayOpenSoloPanel();      // at what one can only take alone; who is with others reads that he may not
    static bool MayEnterSoloMode();      // the same on the way there: a party of one ends

    // A door that one can only take alone asks before it shows where it leads. What is chosen there is not asked about
    // again, but for a party that one has joined meanwhile.
    static void ConfirmSoloPanel(std::function<void()> open);
    static inline std::string partyToLeave;  // the party, for such a door

    static void ConfirmReturnToVillage(std::function<void()> then);  // out of a fight, and of the party with it
    static void ConfirmMoveToTempleHall(
        std::function<void()> then);               // of the temple, for which one needs another party
    static void Send(Order order, int value = 0);  // does nothing but for a leader
};
