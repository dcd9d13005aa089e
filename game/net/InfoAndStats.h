// Asks only for the values of the character in play. Usually CharacterData loads them with everything else.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

Task RequestCharacterInfoAndStats(std::function<void(const JSONNode& answer)> read);
