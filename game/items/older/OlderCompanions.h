// Companions as older panels and servers go about them. Nothing needs these any more; what they wrote still counts.
#pragma once
#include "game/items/companions/PetItem.h"

struct OlderCompanions {
    // The companion of the details joins the team or leaves it, while the team's panel is open.
    static void SummonPet();
    static void UnSummonPet();
    struct Change {  // places from 0 on
        std::string function;
        int eqslot = 0, uneqslot = 0, inventoryslotequip = 0, inventoryslotUNEQUIP = 0;
        std::string petname, equipstatus, unequipstatus;
    };
    static Task CompanionLobbySummonUnsummon(Change change);

    static void SetAccessoryStat(PetItem& pet);  // adds what it wears to what it gives its owner
    // What so much experience would make of it.
    static Task Calculate_Strengthen_Companion(Shared<PetItem> pet, float experience);
};
