// Renews the account's unique id for as long as the game runs.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

class UUIDManager : public Component {
public:
    void OnCreated() override;

private:
    Task UserUniqueIDChange();
};
