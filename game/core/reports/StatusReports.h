// Short notices to the server: what changed, and that the player has left.
#pragma once
#include "game/core/runtime/Singleton.h"

// Tells whether the game data that were last asked for have arrived.
class LoadingDatabase : public Singleton<LoadingDatabase> {
public:
    bool isLoadingDone = false;
    void DatabaseLoading() { isLoadingDone = false; }
    void DatabaseDoneLoading() { isLoadingDone = true; }
};

class PlayerUpdateData {
public:
    // Reports that "PlayerGold", "PlayerGem" or "PlayerLevel" has changed; the server already knows the new value.
    static Task UpdatePlayerInformation(std::string colname);
};

class SavePlayerStat {
public:
    static Task UpdatePlayerStatusOffline();  // tells the server that nobody plays the character now
};
