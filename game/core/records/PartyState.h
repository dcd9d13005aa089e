// The local player's part in a party. The party manager owns it and answers for the party's values.
#pragma once
#include <functional>

enum class PartyState { NONE, MEMBER, MASTER };

struct PartyLink {
    static inline PartyState partyState = PartyState::NONE;
    static inline std::function<int()> maxStage;                // of the party there is; none without a party
    static inline std::function<void(int)> EmitChangeMaxStage;  // tells the others
};
