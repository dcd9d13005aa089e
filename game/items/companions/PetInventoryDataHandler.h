// The list of all companions of a character, the best first, with an empty record for each free place.
#pragma once
#include "game/core/records/ViewedPlayer.h"
#include "game/items/companions/PetItem.h"

class PetInventoryDataHandler {
public:
    static PetInventoryDataHandler& Instance();        // the player's own companions
    static PetInventoryDataHandler& ForOtherPlayer();  // those of the other player whose details are shown
    static PetInventoryDataHandler& Shown() { return ViewedPlayer::who ? ForOtherPlayer() : Instance(); }

    List<Shared<PetItem>> petInventorySlotArray;
    // Whether the list and the own team are as on the server. If not, they are loaded again when they are needed.
    bool isFirstLoadPetInventory = false;
    bool isFirstEquipLoadPetInventory = false;

    // Empties the list. It then has as many free places as the character has unlocked.
    void InitializePetInventorySlot();
    void SortPetDataHandler();
    bool isInventoryFull() const;
    void Clear() { *this = {}; }
    Shared<PetItem> Find(int itemID) const;  // null if it is not in the list

    static Task LoadCompanionInventoryData(std::optional<OtherCharacter> other = {});
};
