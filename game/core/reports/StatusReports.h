// Short notices to the server: what changed, and that the player has left.
#pragma once
#include "game/core/Game.h"

class PlayerUpdateData {
public:
    // "PlayerGold", "PlayerGem" or "PlayerLevel" has changed; the server knows to what.
    static Task UpdatePlayerInformation(std::string colname);
    static inline std::function<void()> onUpdated;  // the character's data may be read anew
};

class SavePlayerStat {
public:
    static Task UpdatePlayerStatusOffline();  // when the application quits during a battle or on the world map
};
