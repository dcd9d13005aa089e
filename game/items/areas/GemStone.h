// Gemstones: made, set into a piece, raised and taken out again. Sockets count from 0 here, from 1 at the server.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct GemStone_Instance : ServerArea {
    TaskOf<Answer> Create_Gemstone(int fragmentIDToSend, int sandIDToSend);
    // `inventoryType` 1 weapon, 2 armour; `itemID` is the piece's.
    TaskOf<Answer> Unlock_GemstoneSlot(int inventoryType, int itemID, int gemStoneIndex);
    TaskOf<Answer> Insert_Gemstone(int inventoryType, int itemID, int addGemIndex, int addGemId, int addGemFragmentId);
    TaskOf<Answer> Upgrade_Gemstone(int inventoryType, int itemID, int gemId);
    TaskOf<Answer> Remove_Gemstone(int inventoryType, int gemId);  // the very gem's own number; takes a hammer
};
