// The player's own team of companions: joining, leaving, positions and saving.
#include "game/items/companions/CompanionTeam.h"

#include "game/battle/buffs/BuffManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/items/areas/Save.h"
#include "game/net/ServerFunction.h"

using Status = PetEquipmentSlotData::SlotStatus;

static List<PetEquipmentSlotData>& Team() { return PetPVEEquipmentDataHandler::Instance().petEquipSlotArray; }

static bool PositionHasRoom(int position) {
    constexpr int together = 2;
    return std::count_if(Team().begin(), Team().end(), [&](const PetEquipmentSlotData& slot) {
               return slot.petEquipmentSlotStatus == Status::EQUIPPED && slot.petItemData->petPositionIndex == position;
           }) < together;
}

static void Stand(PetItem& pet, int position) {
    using namespace GameInformation;
    pet.petPositionIndex = position;
    if (position < 1 || position > PetDistanceToPlayer.Count()) return;
    pet.petDistanceToPlayer = PetDistanceToPlayer[position - 1];
    pet.petMinusMovementDistance = PetMinusMovementDistance[position - 1];
}

bool CompanionTeam::Join(int itemID) {
    auto pet = PetInventoryDataHandler::Instance().Find(itemID);
    auto place = std::find_if(Team().begin(), Team().end(), [](const PetEquipmentSlotData& slot) {
        return slot.petEquipmentSlotStatus == Status::EMPTY;
    });
    if (!itemID || !pet || place == Team().end()) return false;
    constexpr int positions = PetPVEEquipmentDataHandler::teamSize;
    int position = std::clamp(pet->petPositionIndex, 1, positions);
    if (!PositionHasRoom(position))
        position += position % 2 ? 1 : -1;  // the same row's other position; both together hold the whole team
    pet->petEquipStatusPVE = ItemStatus::EQUIPPED;
    Stand(*pet, position);
    *place = {.nMySlotIndex = place->nMySlotIndex,
              .petEquipmentSlotStatus = Status::EQUIPPED,
              .slotIndex = pet->slotIndex,
              .petItemData = pet};
    if (pet->petBuff > 0) BuffManager::Instance().AddBuff(pet->petBuff, true);
    if (onTeamChanged) onTeamChanged();
    return true;
}

void CompanionTeam::Leave(int itemID, bool closesUp) {
    auto& team = Team();
    for (auto& slot : team) {
        if (slot.petEquipmentSlotStatus != Status::EQUIPPED || slot.petItemData->itemID != itemID) continue;
        int buff = slot.petItemData->petBuff;
        slot.petItemData->petEquipStatusPVE = ItemStatus::UNEQUIPPED;
        if (auto pet = PetInventoryDataHandler::Instance().Find(itemID))
            pet->petEquipStatusPVE = ItemStatus::UNEQUIPPED;
        slot = {.nMySlotIndex = slot.nMySlotIndex, .slotIndex = -1, .petItemData = Shared<PetItem>::New()};
        bool another =
            std::any_of(team.begin(), team.end(), [&](auto& other) { return other.petItemData->petBuff == buff; });
        if (buff > 0 && !another) BuffManager::Instance().RemoveBuff(buff, true, true);
    }
    if (closesUp) {
        std::stable_partition(team.begin(), team.end(),
                              [](auto& slot) { return slot.petEquipmentSlotStatus == Status::EQUIPPED; });
        for (int i = 0; i < team.Count(); i++) team[i].nMySlotIndex = i;
    }
    if (onTeamChanged) onTeamChanged();
}

void CompanionTeam::NextPosition(PetItem& pet) {
    constexpr int positions = PetPVEEquipmentDataHandler::teamSize;
    auto& reach = GameInformation::PetMovementDistance;
    for (int step = 1; step < positions; step++) {
        int next = (std::max(1, pet.petPositionIndex) - 1 + step) % positions + 1;
        if (!PositionHasRoom(next)) continue;
        if (next <= reach.Count()) pet.petMovementDistance = reach[next - 1];
        return Stand(pet, next);
    }
}

List<Shared<PetItem>> CompanionTeam::SpareCompanions(List<Shared<PetItem>> candidates, const PetItem* petToImprove) {
    auto places = std::ranges::count(Team(), Status::EMPTY, &PetEquipmentSlotData::petEquipmentSlotStatus);
    if (places && petToImprove && petToImprove->petEquipStatusPVE != ItemStatus::EQUIPPED) places--;
    auto strength = [](auto& pet) { return std::tuple(pet->petGrade, pet->petStrengthenLevel, pet->petLevel); };
    std::ranges::stable_sort(candidates, std::greater(), strength);
    candidates.erase(candidates.begin(), candidates.begin() + std::min<std::ptrdiff_t>(places, candidates.Count()));
    return candidates;
}

std::string CompanionTeam::LineUpText() {
    std::string ids, places, positions;
    for (auto& slot : Team()) {
        if (slot.petEquipmentSlotStatus != Status::EQUIPPED) continue;
        const char* between = ids.empty() ? "" : ",";
        ids += between + std::to_string(slot.petItemData->itemID);
        places += between + std::to_string(slot.nMySlotIndex);
        positions += between + std::to_string(slot.petItemData->petPositionIndex);
    }
    return ids + "+" + places + "+" + positions;
}

static TaskHandle saveTask;

Task CompanionTeam::WaitUntilSaved() {
    co_await Until([] { return !saveTask.Running(); });
}

void CompanionTeam::Save() {
    std::string now = LineUpText();
    if (now == savedLineUp || (savedLineUp.empty() && now == "++")) return;
    savedLineUp = now;
    saveTask = CoroutineHandler::Instance()->RunCoroutine([](std::string team) -> Task {
        bool isKnown = bool(co_await ServerFunction::Save().SavingCompanionStatus({}, team, false));
        // If the save has failed, the next one must be sent in any case. If the line-up or the character has changed
        // meanwhile, this result no longer matters.
        if (!isKnown && savedLineUp == team) savedLineUp = unknown;
    }(now));
}
