// Short notices to the server: what changed, and that the player has left.
#pragma once
#include "game/core/runtime/Singleton.h"

// Whether the game's data have come since they were last asked for.
class LoadingDatabase : public Singleton<LoadingDatabase> {
public:
    bool isLoadingDone = false;
    void DatabaseLoading() { isLoadingDone = false; }
    void DatabaseDoneLoading() { isLoadingDone = true; }
};

class PlayerUpdateData {
public:
    // "PlayerGold", "PlayerGem" or "PlayerLevel" has changed; the server knows to what.
    static Task UpdatePlayerInformation(std::string colname);
};

class SavePlayerStat {
public:
    static Task UpdatePlayerStatusOffline();  // tells the server that nobody plays the character now
};
