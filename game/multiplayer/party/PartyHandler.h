// A component of the own character in the village: when the party has returned there, it sends this player's level and
// highest stage to the leader's game.
#pragma once
#include "engine/net/rooms/RoomClient.h"
#include "game/core/Game.h"

struct PartyMember;

class PartyHandler : public Component {
public:
    static std::string GetJSonString();  // name, level and the highest stage
    static void ModifyPartyInfo(const PartyMember& member);
    void OnFixedStep() override;
};
