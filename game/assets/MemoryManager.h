// Watches over the whole run: how long it was played, whether the account plays elsewhere, whether the servers close.
#pragma once
#include "game/core/Game.h"

class MemoryManager : public Component {
public:
    Ref<Node> box;  // the notice that the servers close
    Ref<Text> title, body, countdown;

    static Ref<MemoryManager> Instance() { return instance; }
    static void Out();  // ends the game, and says how long it was played
    static Task CheckDualLogin();
    // Each frame while the character is somewhere: looks every 30 s whether the account plays elsewhere, too. True once
    // it does: the player has been told, and the game ends in a moment.
    static bool WatchDualLogin(Component& taskOwner);
    void ServerCheck();         // ends the game in ten seconds, after saying so
    void MemoryOver();          // the phone runs out of it: panels close, and what nobody uses goes
    void UnloadUnusedAssets();  // at most every ten seconds; by itself every ten minutes and in each new scene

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
