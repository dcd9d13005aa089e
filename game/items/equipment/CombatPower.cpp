// How strong the character is altogether. The event server works it out anew whenever something has changed.
#include "game/items/equipment/CombatPower.h"

#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/Endings.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static double askedAt = 0;  // 0: nothing is awaited
static bool changedSince = false;
static const bool askingEnds = EndsWithCharacter(askedAt, changedSince);  // or the next one would wait for this answer

constexpr double patience = 5;

static void Ask();
static void Read(const JSONNode& answer) {
    askedAt = 0;
    PowerChange change{.before = power, .after = answer["myPower"].AsDouble(), .lastRank = answer["lastRank"].AsInt()};
    int rank = answer["rank"].AsInt();
    if (rank || change.after || change.lastRank) {
        change.isOfRank = change.lastRank || change.before != change.after;
        if (!change.lastRank) change.lastRank = powerRank;
        power = change.after;
        if (std::exchange(powerRank, rank) != rank && myPhotonView && SceneName != "Mine")
            GameInfoProperties::SetProperties();  // raids show it over the name
        if (onPowerChange) onPowerChange(change);
    }
    UIScreenManager::Redraw();
    if (changedSince) Ask();
}

static Task AskAgain(double since) {  // the line was not there, or an answer was lost
    co_await RealSeconds(patience);
    if (askedAt != since) co_return;
    askedAt = 0;
    Ask();
}

static void Ask() {
    static const int listens = EventClient::Game().On("power", Read);
    changedSince = listens && askedAt > 0 && std::fabs(Time::Real() - askedAt) < patience;
    if (changedSince || FinalUsername.empty()) return;
    auto serves = activeServerDictionary.find(currentServerId);
    JsonValue about;
    about["name"] = FinalUsername;
    about["activeServerId"] = serves == activeServerDictionary.end() ? currentServerId : serves->second;
    EventClient::Game().Emit("power", about.Text());  // if the line is there
    askedAt = Time::Real();
    CoroutineHandler::Instance()->RunCoroutine(AskAgain(askedAt));
}
static const bool here = [] {
    BuffManager::onPower.push_back(Ask);
    GameStatsInfo::onChanged.push_back(Ask);
    return true;
}();
