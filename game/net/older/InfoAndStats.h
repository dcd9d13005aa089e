// The values of the character in play, asked for alone. Usually they come with all the rest.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

Task RequestInfoAndStats(std::function<void(const JSONNode& answer)> read);
