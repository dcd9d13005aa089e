// In a party its leader chooses where all go, and the others follow.
#pragma once
#include <functional>
#include <string>

struct PartyOrders {
    static constexpr const char* leavePartyWarning =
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
        // this game obeys the order, but never sends it
        DailyAgain,
        SomebodyLacksStamina,
        AwaitCall  // the leader goes to the temple's hall: the others leave, too, so that he can invite them
    };
    static bool MayChooseDestination();  // false, with a message, if another player leads the party
    static bool MayOpenSoloPanel();      // false, with a message, if others are in the party
    static bool MayEnterSoloMode();      // the same, but ends a party without other members

    // Asks whether to leave the party before opening a panel in which every choice makes the player leave it. The
    // choices do not ask again, unless he has joined another party meanwhile.
    static void ConfirmSoloPanel(std::function<void()> open);
    static inline std::string partyToLeave;  // the party that the player has agreed to leave

    // Asks whether to go to the village and leave the party.
    static void ConfirmReturnToVillage(std::function<void()> onConfirmed);
    // Asks whether to go to the temple's hall and leave the party.
    static void ConfirmMoveToTempleHall(std::function<void()> onConfirmed);
    static void Send(Order order, int value = 0);  // does nothing if this player does not lead a party

    // Tells a party's member what he waits for: the leader's choice, or the connection to him. "" for everybody else.
    static std::string WaitText(bool isLeaderConnected = true);
};
