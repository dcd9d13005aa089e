// The arch at the end of the village: a player who walks into it goes to the world map.
#pragma once
#include "game/core/Game.h"

class Portal : public Component {
public:
    static bool HasWeapon();
    // False: the player may not, and a message has told him why. He leaves a party for the temple if he is alone in it.
    static bool MayEnterWorldMap();
    // Goes to the world map, with the whole party if this player leads it. If he may not go, a message tells him why.
    static void PartyCheckAndGoToWorld();
    static inline std::function<void()> EmitGoWorldMap;  // takes the whole party to the world map

    void OnFirstFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    bool isPlayerInTutorial = false;  // newcomers with the guide go on without a check of weapon and party
};
