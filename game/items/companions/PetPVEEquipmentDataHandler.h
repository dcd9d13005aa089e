// The four companions that go along into stages, and those of another player who is looked at.
#pragma once
#include "game/items/companions/PetItem.h"

struct PetEquipmentSlotData {
    enum class SlotStatus { EMPTY, EQUIPPED, SIZE };

    int nMySlotIndex = 0;  // its place in the team, from 0
    SlotStatus petEquipmentSlotStatus = SlotStatus::EMPTY;
    int slotIndex = 0;            // of the companion in the list of all
    Shared<PetItem> petItemData;  // never none: an empty slot has an empty record
};

class PetPVEEquipmentDataHandler {
public:
    static constexpr int teamSize = 4;
    static PetPVEEquipmentDataHandler& Instance();

    List<PetEquipmentSlotData> petEquipSlotArray, petOtherEquipSlotArray;

    void InitializePetEquipSlotList();
    void InitializePetOtherEquipSlotList();
};

// One of the player's companions in a party's stage while the connection is gone.
struct PetStoreData {
    int itemid = 0;
    float x = 0, y = 0, z = 0;
    std::string layerName;
    double tempPetHp = 0;
};
