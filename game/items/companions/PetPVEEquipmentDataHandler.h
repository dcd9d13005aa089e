// The team of four companions that go along into stages, and the team of another player whose details are shown.
#pragma once
#include "game/items/companions/PetItem.h"

struct PetEquipmentSlotData {
    enum class SlotStatus { EMPTY, EQUIPPED, SIZE };

    int nMySlotIndex = 0;  // its place in the team, from 0
    SlotStatus petEquipmentSlotStatus = SlotStatus::EMPTY;
    int slotIndex = 0;            // the companion's index in the list of all
    Shared<PetItem> petItemData;  // never null: an empty slot has an empty record
};

class PetPVEEquipmentDataHandler {
public:
    static constexpr int teamSize = 4;
    static PetPVEEquipmentDataHandler& Instance();

    List<PetEquipmentSlotData> petEquipSlotArray, petOtherEquipSlotArray;

    void InitializePetEquipSlotList();
    void InitializePetOtherEquipSlotList();
};

// The state of one of the player's companions in a stage when the connection was lost. After a reconnect the companion
// is put back like this.
struct PetStoreData {
    int itemid = 0;
    float x = 0, y = 0, z = 0;
    std::string layerName;
    double tempPetHp = 0;
};
