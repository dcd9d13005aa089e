// The character's companions: who goes along, and in which position.
#include "engine/data/Format.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

constexpr int notPossible = -10;

// "101,205+0,2+1,3": who, in which place of the team, in which position.
SCRIPT("UpdatePlayerData_SP/Player_Equipment/renew_Saving_Player_Companion_Inventory_Status",
       "SavePlayerCompanionStatus") {
    Deal deal(call);
    auto parts = engine::Split(call.Field("data"), '+');
    if (parts.Count() != 3) call.Refuse(notPossible);
    engine::List<std::string> who, places, positions;
    if (!parts[0].empty())
        who = engine::Split(parts[0], ','), places = engine::Split(parts[1], ','),
        positions = engine::Split(parts[2], ',');
    if (who.Count() != places.Count() || who.Count() != positions.Count()) call.Refuse(notPossible);
    constexpr int teamSize = 4;
    for (auto& one : deal.own.companions) one.place = 0;
    for (int i = 0; i < who.Count(); i++) {
        OwnedCompanion& one = deal.Find(deal.own.companions, engine::ToIntOr0(who[i]));
        int place = engine::ToIntOr0(places[i]) + 1, position = engine::ToIntOr0(positions[i]);
        bool taken = std::any_of(deal.own.companions.begin(), deal.own.companions.end(),
                                 [&](const OwnedCompanion& other) { return other.place == place; });
        if (place < 1 || place > teamSize || position < 1 || position > teamSize || one.place || taken)
            call.Refuse(notPossible);
        one.place = place, one.position = position;
    }
    deal.Tell();
}

}  // namespace sandbox
