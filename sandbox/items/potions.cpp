#include "sandbox/items/Belongings.h"

namespace sandbox {

// Stores how many potions are left in the two slots. The count can only fall.
SCRIPT("LoadPlayerData_SP/Player_Potion/renew_GetUsePotion", "GetUsePotion") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    Belongings things = Belongings::Of(call.store, character);
    for (const char* slot : {"pot1", "pot2"})
        for (Owned& potion : things.potions)
            if (potion.place && potion.kind == call.Number(std::string(slot) + "ID"))
                potion.count = std::clamp(call.Number(std::string(slot) + "count"), 0, potion.count);
    std::erase_if(things.potions, [](auto& potion) { return !potion.count; });
    things.Save(call.store, character);
}

// Reports that a potion was drunk. Nothing is stored here, as the game then sends what is left in its slots.
SCRIPT("UpdatePlayerData_SP/Player_UsePotions/renew_Use_Potions", "UsePotion") {
    Players::CharacterInPlay(call, Players::Of(call));
}

}  // namespace sandbox
