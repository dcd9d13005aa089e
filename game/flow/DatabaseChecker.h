// Whether the servers have fallen silent. Meanwhile nothing is asked, and nobody leaves what is shown.
#pragma once

struct DatabaseChecker {
    bool isConnectedToInternet = false, isStopConnectingToInternet = false;
    bool isConnectedToServer = false, isStopConnectingToServer = false;

    static DatabaseChecker& Instance() {
        static DatabaseChecker flags;
        return flags;
    }
    void InitializeDefaultValues() { *this = {true, false, true, false}; }
    static bool HasStoppedConnecting() {
        return Instance().isStopConnectingToInternet || Instance().isStopConnectingToServer;
    }
};
