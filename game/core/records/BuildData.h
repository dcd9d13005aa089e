// Which build this is, and for which market it was made. Read once from the built-in resource "BuildData".
#pragma once
#include <string>

struct BuildData {
    enum class LocateType { Korea = 23, Thailand = 36, Vietnam = 39, Taiwan = 41, Vietnam2 = 43 };

    std::string appName, appVersionName;
    int buildVersion = 0, appVersion = 0;
    bool isLive = false;
    int serverState = 0;  // the server state at which the game closes for maintenance
    LocateType locate = LocateType::Korea;

    static const BuildData& Instance();
    static void Update();  // reads it again
};

struct ClientVersion {
    static std::string OPEN_URL();  // the store page of this edition; empty opens nothing
    static std::string OPEN_SNS();  // this edition's community page
};
