// The arch at the end of the village: whoever walks in goes to the world map.
#pragma once
#include "game/core/Game.h"

class Portal : public Component {
public:
    static bool HasWeapon();
    static bool MayGoToWorld();  // or says why not
    // Leaves the village, with the whole party if it is led by this player; says why not otherwise.
    static void PartyCheckAndGoToWorld();
    static inline std::function<void()> EmitGoWorldMap;  // the party's way

    void OnFirstFrame() override;
    void OnTriggerEnter(Shape& other) override;

private:
    bool isGuided = false;  // the guide leads on, without a look at weapon and party
};
