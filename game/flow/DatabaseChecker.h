// Whether the connection to the internet or to the servers has failed. While it has, some requests and buttons do
// nothing.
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
