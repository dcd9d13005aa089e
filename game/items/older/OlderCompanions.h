// Functions for companions that older panels and servers used. Nothing calls them any more.
#pragma once
#include "game/items/companions/PetItem.h"

struct OlderCompanions {
    // The companion whose details are open joins the team or leaves it. This needs the team's panel to be open.
    static void SummonPet();
    static void UnSummonPet();
    struct Change {  // a change in the team; slots count from 0
        std::string function;
        int eqslot = 0, uneqslot = 0, inventoryslotequip = 0, inventoryslotUNEQUIP = 0;
        std::string petname, equipstatus, unequipstatus;
    };
    static Task CompanionLobbySummonUnsummon(Change change);

    static void SetAccessoryStat(PetItem& pet);  // adds the bonuses of its accessories to those that it gives its owner
    // Raises the companion's strengthening level as often as `experience` is enough for. The server calculates the new
    // stats.
    static Task Calculate_Strengthen_Companion(Shared<PetItem> pet, float experience);
};
