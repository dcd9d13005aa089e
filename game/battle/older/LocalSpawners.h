// Characters for scenes without a room: the player's own, and the one of the guide.
#pragma once
#include "game/core/Game.h"

class PlayerSpawner : public Component {
public:
    void OnCreated() override;
};

class PlayerSpawner_Tutorial : public Component {
public:
    Ref<Node> player, playerClone;  // the pattern, and who stands there
    void OnCreated() override;
};
