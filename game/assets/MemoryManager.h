// Exists as long as the game runs: knows how long it was played, frees unused art, and ends the game if the account
// plays elsewhere or the servers close.
#pragma once
#include "game/core/Game.h"

class MemoryManager : public Component {
public:
    Ref<Node> box;  // the window which says that the servers close
    Ref<Text> title, body, countdown;

    static Ref<MemoryManager> Instance() { return instance; }
    static void Out();  // ends the game, and reports how long it was played
    static Task CheckDualLogin();
    // Called in each frame while a character is in play: asks the server every 30 s whether the account also plays
    // elsewhere. True once it does: the player has been told, and the game ends in a moment.
    static bool CheckDualLoginPeriodically(Component& taskOwner);
    void ServerCheck();         // tells the player that the servers close, and ends the game after ten seconds
    void MemoryOver();          // called when the phone runs out of memory: closes panels and frees unused art
    void UnloadUnusedAssets();  // frees unused art, at most every ten seconds

    void OnCreated() override;
    void OnFrame() override;
    void OnPause(bool paused) override;

private:
    Task CountDown();
    Task Unload();
    float secondsUntilAssetUnload = 600;
    bool unloading = false;
    static inline Ref<MemoryManager> instance;
    static inline double newPauseTime = 0, totalPauseTime = 0;  // in real seconds
};
