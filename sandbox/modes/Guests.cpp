#include "sandbox/modes/Guests.h"

#include "sandbox/battle/stage/PartyStart.h"

namespace sandbox {

void Guest::Save(Store& store) const {
    store.Put(key, character);
    own.Save(store, character);
    counters.Save(store, character);
}

std::vector<Guest> Guest::Of(ScriptCall& call, bool wholeParty) {
    constexpr int badRequest = -10;
    Account& account = Players::Of(call);
    Character asker = Players::CharacterInPlay(call, account);
    std::vector<std::string> names;  // the party's leader comes first, and only he may ask for all
    if (wholeParty && PartyStart::members) names = PartyStart::members(call, asker);
    if (wholeParty && (names.empty() || names.front() != asker.name)) call.Refuse(badRequest);
    if (names.empty()) names = {asker.name};
    std::vector<Guest> all;
    for (auto& name : names) {
        auto owner = call.store.Get<NameOwner>(name);
        auto character = owner ? call.store.Get<Character>(owner->character) : std::nullopt;
        if (!character) call.Refuse(badRequest);
        all.push_back({owner->character, *character, Belongings::Of(call.store, *character),
                       Counters::Of(call.store, *character)});
    }
    return all;
}

}  // namespace sandbox
