// The lists of companions, and the teams.
#include "engine/data/Format.h"
#include "game/core/state/Display.h"
#include "game/core/state/RaidTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

PetInventoryDataHandler& PetInventoryDataHandler::Instance() {
    static PetInventoryDataHandler instance;
    return instance;
}

PetInventoryDataHandler& PetInventoryDataHandler::ForOtherPlayer() {
    static PetInventoryDataHandler theirs;
    return theirs;
}

void PetInventoryDataHandler::InitializePetInventorySlot() {
    petInventorySlotArray.clear();
    for (int i = 0; i < GameInformation::Companion_UnlockInventory_Count; i++) {
        auto pet = Shared<PetItem>::New();
        pet->slotIndex = i;
        petInventorySlotArray.Add(pet);
    }
}

void PetInventoryDataHandler::SortPetDataHandler() {
    std::stable_sort(petInventorySlotArray.begin(), petInventorySlotArray.end(), [](auto& a, auto& b) {
        if (!a->itemID || !b->itemID) return a->itemID && !b->itemID;
        return a->petGrade != b->petGrade ? a->petGrade > b->petGrade : a->itemID < b->itemID;
    });
    for (int i = 0; i < petInventorySlotArray.Count(); i++) {
        PetItem& pet = *petInventorySlotArray[i];
        pet.slotIndex = i;
        pet.petSlotState = pet.itemID ? PetItem::SlotState::FULL : PetItem::SlotState::EMPTY;
    }
}

bool PetInventoryDataHandler::isInventoryFull() const {
    return std::none_of(petInventorySlotArray.begin(), petInventorySlotArray.end(),
                        [](auto& pet) { return pet->petName.empty(); });
}

Shared<PetItem> PetInventoryDataHandler::Find(int itemID) const {
    for (auto& pet : petInventorySlotArray)
        if (pet->itemID == itemID) return pet;
    return {};
}

PetPVEEquipmentDataHandler& PetPVEEquipmentDataHandler::Instance() {
    static PetPVEEquipmentDataHandler instance;
    return instance;
}

static void FillWithEmptySlots(List<PetEquipmentSlotData>& team) {
    team.clear();
    for (int i = 0; i < PetPVEEquipmentDataHandler::teamSize; i++)
        team.Add({.nMySlotIndex = i, .petItemData = Shared<PetItem>::New()});
}
void PetPVEEquipmentDataHandler::InitializePetEquipSlotList() { FillWithEmptySlots(petEquipSlotArray); }
void PetPVEEquipmentDataHandler::InitializePetOtherEquipSlotList() { FillWithEmptySlots(petOtherEquipSlotArray); }

// An invitation to a raid team lists the companions of the player who sends it. This makes the texts for it.
static const bool companionTextsRegistered = [] {
    GameInformation::DescribeCompanions = [] {
        List<std::string> texts;
        for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray) {
            const PetItem& pet = *slot.petItemData;
            texts.Add(pet.petName.empty()
                          ? ""
                          : Format("{0},{1},{2}", pet.petName, int(pet.petGrade), pet.petStrengthenLevel));
        }
        return texts;
    };
    return true;
}();
