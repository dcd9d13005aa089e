#include "game/core/records/BuildData.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Files.h"
#include "game/core/Game.h"
#include "game/core/Settings.h"

RECORD(BuildData, appName, buildVersion, appVersionName, appVersion, isLive, serverState, locate)

static BuildData record;
static bool isRead = false;

void BuildData::Update() {
    record = BuildData();
    isRead = true;
    auto text = Files::ReadResource("BuildData");
    if (!text || !FromJson(record, *text)) LogError("The build record is missing or damaged, so the defaults hold.");
}
const BuildData& BuildData::Instance() {
    if (!isRead) Update();
    return record;
}

std::string ClientVersion::OPEN_URL() {
    switch (BuildData::Instance().locate) {
        case BuildData::LocateType::Vietnam:
            return GameSettings::Get("store.vietnam");
        case BuildData::LocateType::Vietnam2:
            return GameSettings::Get("store.vietnam2");
        default:
            return {};
    }
}
std::string ClientVersion::OPEN_SNS() {
    switch (BuildData::Instance().locate) {
        case BuildData::LocateType::Thailand:
            return GameSettings::Get("community.thailand");
        case BuildData::LocateType::Taiwan:
            return GameSettings::Get("community.taiwan");
        case BuildData::LocateType::Vietnam:
        case BuildData::LocateType::Vietnam2:
            return {};
        default:
            return GameSettings::Get("community.korea");
    }
}
