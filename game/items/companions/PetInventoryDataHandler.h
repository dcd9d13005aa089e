// The companions that the character has: a place for each that it can keep, the best ones first.
#pragma once
#include "game/core/records/ViewedPlayer.h"
#include "game/items/companions/PetItem.h"

class PetInventoryDataHandler {
public:
    static PetInventoryDataHandler& Instance();        // the own ones: team, map and sale know no others
    static PetInventoryDataHandler& ForOtherPlayer();  // of the player who is looked at
    static PetInventoryDataHandler& Shown() { return ViewedPlayer::who ? ForOtherPlayer() : Instance(); }

    List<Shared<PetItem>> petInventorySlotArray;
    bool isFirstLoadPetInventory = false;  // cleared by whoever changes companions on the server: it loads again
    bool isFirstEquipLoadPetInventory = false;

    void InitializePetInventorySlot();  // as many free places as the character has unlocked
    void SortPetDataHandler();
    bool isInventoryFull() const;
    void Clear() { *this = {}; }
    Shared<PetItem> Find(int itemID) const;  // none if there is none

    static Task LoadCompanionInventoryData(std::optional<OtherCharacter> other = {});
};
