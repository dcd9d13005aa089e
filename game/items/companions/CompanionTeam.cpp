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

static void SetPosition(PetItem& pet, int position) {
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
    SetPosition(*pet, position);
    *place = {.nMySlotIndex = place->nMySlotIndex,
              .petEquipmentSlotStatus = Status::EQUIPPED,
              .slotIndex = pet->slotIndex,
              .petItemData = pet};
    BeginBuff(pet->petBuff);
    if (onTeamChanged) onTeamChanged();
    return true;
}

void CompanionTeam::BeginBuff(int buff) {
    constexpr bool updatesCombatPower = true;
    if (buff > 0) BuffManager::Instance().AddBuff(buff, updatesCombatPower);
}
void CompanionTeam::EndBuff(int buff) {
    constexpr bool updatesCombatPower = true, sendsStats = true;
    if (buff > 0) BuffManager::Instance().RemoveBuff(buff, updatesCombatPower, sendsStats);
}

void CompanionTeam::Leave(int itemID, Gap gap) {
    auto& team = Team();
    for (auto& slot : team) {
        if (slot.petEquipmentSlotStatus != Status::EQUIPPED || slot.petItemData->itemID != itemID) continue;
        int buff = slot.petItemData->petBuff;
        slot.petItemData->petEquipStatusPVE = ItemStatus::UNEQUIPPED;
        if (auto pet = PetInventoryDataHandler::Instance().Find(itemID))
            pet->petEquipStatusPVE = ItemStatus::UNEQUIPPED;
        slot = {.nMySlotIndex = slot.nMySlotIndex, .slotIndex = -1, .petItemData = Shared<PetItem>::New()};
        bool isBroughtByAnother =
            std::any_of(team.begin(), team.end(), [&](auto& other) { return other.petItemData->petBuff == buff; });
        if (!isBroughtByAnother) EndBuff(buff);
    }
    if (gap == Gap::Close) {
        std::stable_partition(team.begin(), team.end(),
                              [](auto& slot) { return slot.petEquipmentSlotStatus == Status::EQUIPPED; });
        for (int i = 0; i < team.Count(); i++) team[i].nMySlotIndex = i;
    }
    if (onTeamChanged) onTeamChanged();
}

void CompanionTeam::NextPosition(PetItem& pet) {
    constexpr int positions = PetPVEEquipmentDataHandler::teamSize;
    auto& distances = GameInformation::PetMovementDistance;
    int present = std::max(1, pet.petPositionIndex) - 1;
    for (int step = 1; step < positions; step++) {
        int next = (present + step) % positions + 1;
        if (!PositionHasRoom(next)) continue;
        if (next <= distances.Count()) pet.petMovementDistance = distances[next - 1];
        return SetPosition(pet, next);
    }
}

List<Shared<PetItem>> CompanionTeam::SpareCompanions(List<Shared<PetItem>> candidates, const PetItem* petToImprove) {
    auto freePlaces = std::ranges::count(Team(), Status::EMPTY, &PetEquipmentSlotData::petEquipmentSlotStatus);
    bool joinsTeam = petToImprove && petToImprove->petEquipStatusPVE != ItemStatus::EQUIPPED;
    if (freePlaces && joinsTeam) freePlaces--;
    auto strength = [](auto& pet) { return std::tuple(pet->petGrade, pet->petStrengthenLevel, pet->petLevel); };
    std::ranges::stable_sort(candidates, std::greater(), strength);
    auto kept = std::min<std::ptrdiff_t>(freePlaces, candidates.Count());
    candidates.erase(candidates.begin(), candidates.begin() + kept);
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
    constexpr const char* nobody = "++";
    bool isStillEmpty = savedLineUp.empty() && now == nobody;
    if (now == savedLineUp || isStillEmpty) return;
    savedLineUp = now;
    saveTask = CoroutineHandler::Instance()->RunCoroutine([](std::string team) -> Task {
        constexpr bool isStart = false;
        bool isKnown = bool(co_await ServerFunction::Save().SavingCompanionStatus({}, team, isStart));
        // If the save has failed, the next one must be sent in any case. If the line-up or the character has changed
        // meanwhile, this result no longer matters.
        if (!isKnown && savedLineUp == team) savedLineUp = unknown;
    }(now));
}
