// The teams of companions: the player's own, and that of another player whose details are shown.
#pragma once
#include "engine/data/Json.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

struct CompanionTeam {
    static void ReadTeamMember(List<PetEquipmentSlotData>& team, const JSONNode& entry, int slotIndex,
                               const JSONNode& upgradeTable);
    // Adds to a team's companions the accessories that they wear. `accessoryGroups` has a group for each companion.
    static void Dress(List<PetEquipmentSlotData>& team, const JSONNode& accessoryGroups);
    // Reads the team of an opponent in the arena. The answer has the same form as when a character enters play.
    static void ReadOpponentTeam(List<PetEquipmentSlotData>& team, const JSONNode& answer);
    // Lets the companion notice monsters from a little further off than it reaches, and than `range`.
    static void SetMovementDistance(PetItem& pet, float range);
    static Task Load(std::optional<OtherCharacter> other = {});
    static void ShareRecordsWithInventory();  // the player's team then uses the records of the list of all companions

    // --- The own team. Changes take effect here at once; panels call `Save` when they close.
    static bool Join(int itemID);    // takes the first free place; false if there is none
    enum class Gap { Close, Keep };  // whether the others move up to the place that has become free
    static void Leave(int itemID, Gap gap = Gap::Close);
    static void NextPosition(PetItem& pet);  // moves it to the next of the four positions that has room; each holds two
    // The candidates that the team does not need: the best ones are kept for its free places. If `petToImprove` is not
    // in the team yet, it takes one of these places.
    static List<Shared<PetItem>> SpareCompanions(List<Shared<PetItem>> candidates,
                                                 const PetItem* petToImprove = nullptr);
    // The buff that the character has from a companion of the team; 0: none.
    static void BeginBuff(int buff);
    static void EndBuff(int buff);
    static void Save();                               // tells the server if the line-up has changed
    static Task WaitUntilSaved();                     // waits for a save that is on its way
    static std::string LineUpText();                  // "101,205+0,2+1,3": ids, places in the team, battle positions
    static inline void (*onTeamChanged)() = nullptr;  // the village then shows the new team
    static inline std::string savedLineUp;  // the line-up that the server knows; "" until a panel has shown it
    // The value of `savedLineUp` after a save has failed. It makes `Save` send the next line-up in any case.
    static constexpr const char* unknown = "?";
};
