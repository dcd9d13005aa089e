// Requests that make gemstones, set them into a weapon or armour, upgrade them and take them out. Sockets are counted
// from 0 in these functions, and from 1 on the server.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct GemStone_Instance : ServerRequestArea {
    TaskOf<Answer> Create_Gemstone(int fragmentIDToSend, int sandIDToSend);
    // `inventoryType`: 1 weapon, 2 armour; `itemID`: the id of that weapon or armour.
    TaskOf<Answer> Unlock_GemstoneSlot(int inventoryType, int itemID, int gemStoneIndex);
    TaskOf<Answer> Insert_Gemstone(int inventoryType, int itemID, int addGemIndex, int addGemId, int addGemFragmentId);
    TaskOf<Answer> Upgrade_Gemstone(int inventoryType, int itemID, int gemId);
    // Uses up hammers. `gemId` is the id of this one gem, not its kind.
    TaskOf<Answer> Remove_Gemstone(int inventoryType, int gemId);
};
