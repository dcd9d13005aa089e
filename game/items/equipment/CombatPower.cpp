// How strong the character is altogether. The event server works it out anew whenever something has changed.
#include "game/items/equipment/CombatPower.h"

#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Stats.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static double askedAt = 0;  // 0: nothing is awaited
static bool changedSince = false;

static void Ask();
static void Read(const JSONNode& answer) {
    askedAt = 0;
    double before = std::exchange(power, answer["myPower"].AsDouble());
    powerRank = answer["rank"].AsInt();
    if (onPowerChange) onPowerChange(before, power);
    UIScreenManager::Redraw();
    if (changedSince) Ask();
}

static void Ask() {
    constexpr double patience = 5;
    static const int listens = EventClient::Game().On("power", Read);
    changedSince = listens && askedAt > 0 && std::fabs(Time::Real() - askedAt) < patience;
    if (changedSince || FinalUsername.empty()) return;
    auto serves = activeServerDictionary.find(currentServerId);
    JsonValue about;
    about["name"] = FinalUsername;
    about["activeServerId"] = serves == activeServerDictionary.end() ? currentServerId : serves->second;
    if (EventClient::Game().Emit("power", about.Text())) askedAt = Time::Real();
}
static const bool here = [] {
    BuffManager::onPower.push_back(Ask);
    GameStatsInfo::onChanged.push_back(Ask);
    return true;
}();
