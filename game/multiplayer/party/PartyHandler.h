// On the own character in the village: when a party has returned, it tells the leader's game this player's level and
// highest stage.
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
