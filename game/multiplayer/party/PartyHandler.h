// On the own character in the village: once the party has come back, its leader hears where this player stands.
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
