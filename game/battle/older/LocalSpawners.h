// Makes characters in scenes without a room: the player's own, and the one that the tutorial shows.
#pragma once
#include "game/core/Game.h"

class PlayerSpawner : public Component {
public:
    void OnCreated() override;
};

class PlayerSpawner_Tutorial : public Component {
public:
    Ref<Node> player, playerClone;  // the character's template, and its copy in the scene
    void OnCreated() override;
};
