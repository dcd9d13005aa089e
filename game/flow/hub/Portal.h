// The arch at the end of the village: a player who walks into it goes to the world map.
#pragma once
#include "game/core/Game.h"

class Portal : public Component {
public:
    static bool HasWeapon();
    static bool MayEnterWorldMap();  // false: the player has read why not
    // Goes to the world map, with the whole party if this player leads it, or tells him why not.
    static void PartyCheckAndGoToWorld();
    static inline std::function<void()> EmitGoWorldMap;  // takes the whole party there

    void OnFirstFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    bool isPlayerInTutorial = false;  // newcomers with the guide go on without a check of weapon and party
};
