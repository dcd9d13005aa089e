// The character's combat power. The event server calculates it; the game asks for it whenever something has changed.
#include "game/items/equipment/CombatPower.h"

#include "engine/core/Time.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/Properties.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static double requestTime = 0;     // in real time; 0: no answer is awaited
static bool mustAskAgain = false;  // once the awaited answer has come, because something has changed since the request
// Otherwise the next character would wait for the answer about this one.
static const bool powerRequestResetRegistered = ResetOnCharacterChange(requestTime, mustAskAgain);

constexpr double patience = 5;

// `lastRank`: the rank before, if the server knows it; otherwise 0.
static void SetPower(double newPower, int rank, int lastRank) {
    PowerChange change{.before = power,
                       .after = newPower,
                       .lastRank = lastRank ? lastRank : powerRank,
                       .hasRankInfo = lastRank || power != newPower};
    power = newPower;
    bool hasNewRank = rank != powerRank;
    powerRank = rank;
    if (hasNewRank && myPhotonView && SceneName != "Mine")
        GameInfoProperties::SetProperties();  // raids show the rank over the player's name
    if (onPowerChange) onPowerChange(change);
}

static void RequestCombatPower();
static void ReadCombatPower(const JSONNode& answer) {
    requestTime = 0;
    double newPower = answer["myPower"].AsDouble();
    int lastRank = answer["lastRank"].AsInt(), rank = answer["rank"].AsInt();
    bool isEmpty = !rank && !newPower && !lastRank;  // then the old values stay
    if (!isEmpty) SetPower(newPower, rank, lastRank);
    UIScreenManager::Redraw();
    if (mustAskAgain) RequestCombatPower();
}

// In case there was no connection, or the answer was lost.
static Task AskAgainAfterTimeout(double since) {
    co_await RealSeconds(patience);
    if (requestTime != since) co_return;
    requestTime = 0;
    RequestCombatPower();
}

static void RequestCombatPower() {
    [[maybe_unused]] static const int listener = EventClient::Game().On("power", ReadCombatPower);
    bool isAnswerAwaited = requestTime > 0 && std::fabs(Time::RealSecondsSinceStart() - requestTime) < patience;
    mustAskAgain = isAnswerAwaited;
    if (isAnswerAwaited || FinalUsername.empty()) return;
    auto serves = activeServerDictionary.find(currentServerId);
    JsonValue about;
    about["name"] = FinalUsername;
    about["activeServerId"] = serves == activeServerDictionary.end() ? currentServerId : serves->second;
    EventClient::Game().Emit("power", about.Text());  // does nothing if there is no connection
    requestTime = Time::RealSecondsSinceStart();
    CoroutineHandler::Instance()->RunCoroutine(AskAgainAfterTimeout(requestTime));
}
static const bool powerListenersRegistered = [] {
    BuffManager::onCombatPowerChanged.push_back(RequestCombatPower);
    GameStatsInfo::onStatsChanged.push_back(RequestCombatPower);
    return true;
}();
