// In a party its leader chooses on the map, and the others follow.
#pragma once

struct PartyOrders {
    enum Order {
        OpenStage = 1,
        CloseStage,
        NextStage,
        PreviousStage,
        ToVillage,
        NextMap,
        PreviousMap,
        JumpToMap,
        SomebodyLacksStamina = 12
    };
    static bool MayChoose();                       // members read that they may not
    static bool MayGoAlone();                      // who is in a party reads that he may not
    static void Send(Order order, int value = 0);  // does nothing but for a leader
};
