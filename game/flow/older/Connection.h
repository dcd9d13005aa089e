// For a game server that does not answer: stops requests, and lets the player connect again.
#pragma once
#include "game/core/runtime/Singleton.h"

class NetworkChecker : public SingletonParent {
public:
    static inline Ref<NetworkChecker> instance;
    static void ErrorOnServer();  // the server does not answer: requests stop, and a running stage pauses
    void OnCreated() override;
};

// Leaves the scene if no answer comes in time.
class ErrorTimer : public Single<ErrorTimer> {
public:
    bool IsDone() const { return isDone; }  // true while a time-out is running
    void ErrorStart(float waitTime);
    void ErrorStop();
    void TimeOut();

private:
    bool isDone = false;
};

// The box that tells the player of the lost connection, with its two buttons.
class ConnectionErrorScreen : public Component {
public:
    Ref<Image> panel;
    static inline bool ReconnectBattleLoading = false;
    void OnReconnectButtonClick();
    void OnCloseButtonClick();
};
