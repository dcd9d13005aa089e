// The companions that go along with a character: the own one's, or those of somebody who is looked at.
#pragma once
#include "engine/data/Json.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

struct CompanionTeam {
    static void ReadTeamMember(List<PetEquipmentSlotData>& team, const JSONNode& entry, int slotIndex,
                               const JSONNode& upgradeTable);
    static void Dress(List<PetEquipmentSlotData>& team, const JSONNode& accessoryGroups);  // a group for each companion
    static void ReadOpponentTeam(List<PetEquipmentSlotData>& team,
                                 const JSONNode& answer);  // told as at one's own entry
    static Task Load(std::optional<OtherCharacter> other = {});
    static void UseInventoryRecords();  // the own team's records are those of the list

    // --- The own team. What changes here counts at once; `Save` tells the server when a panel closes.
    static bool Join(int itemID);                         // into the first free place; false if there is none
    static void Leave(int itemID, bool closesUp = true);  // or its place stays free for the next one
    static void NextPosition(PetItem& pet);               // in battle: of the four the next that fewer than two hold
    // Of these, in any order, without the best for whom it has places; the one that `grows` takes one of them.
    static List<Shared<PetItem>> SpareCompanions(List<Shared<PetItem>> candidates,
                                                 const PetItem* petToImprove = nullptr);
    static void Save();                           // if it is another one than before
    static Task WaitUntilSaved();                 // to the server, also after a change a moment ago
    static std::string LineUpText();              // "101,205+0,2+1,3": who, in which place, in which position
    static inline void (*onChanged)() = nullptr;  // the village shows who goes along
    static inline std::string savedLineUp;        // as the server knows it; "" until a panel has shown it
    static constexpr const char* unknown = "?";   // `saved` after an answer was lost or refused: told again
};
