// For ten minutes of each hour all players gain more: gold in one hour, experience in the next.
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/battle/Buffs.h"

namespace sandbox {

using engine::DateTime;

constexpr int goldBuff = 707, experienceBuff = 708;
constexpr double feastSeconds = 600, pauseSeconds = 3000;

struct Feast {  // the latest feast, stored so that it goes on after a restart of the server
    int buff = 0;
    std::string until;  // in UTC, so that summer time changes nothing
};
RECORD(Feast, buff, until)
constexpr const char* latestFeast = "last";  // the id of the only such record

TimedBuff Buffs::ActiveSharedBuff(Store& store) {
    auto feast = store.Get<Feast>(latestFeast);
    DateTime until;
    if (!feast || !DateTime::TryParse(feast->until, until)) return {};
    double left = (until - DateTime::UtcNow()).TotalSeconds();
    if (left <= 0 || left > feastSeconds) return {};  // over, or written while the clock was ahead
    return {feast->buff, left};
}

struct FeastSchedule {
    explicit FeastSchedule(EventServer&) {}
    int running = 0;  // the buff of the feast that is on; 0: none is
    DateTime nextChange = DateTime::UtcNow().AddSeconds(60);
};

static void BeginFeast(EventServer& server, FeastSchedule& feasts) {
    Store& store = server.world.store;
    int before = store.Get<Feast>(latestFeast).value_or(Feast()).buff;
    feasts.running = before == goldBuff ? experienceBuff : goldBuff;
    feasts.nextChange = DateTime::UtcNow().AddSeconds(feastSeconds);
    store.Put(latestFeast, Feast{feasts.running, feasts.nextChange.ToString()});
    Json data;
    data["buffId"] = feasts.running;
    data["remainSecond"] = feastSeconds;
    server.EmitToAll("EVENT_BUFFON", data);
}
static void EndFeast(EventServer& server, FeastSchedule& feasts) {
    Json data;
    data["buffId"] = feasts.running;
    feasts.running = 0;
    feasts.nextChange = DateTime::UtcNow().AddSeconds(pauseSeconds);
    server.EmitToAll("EVENT_BUFFOFF", data);
}
static void BeginAndEndFeasts(EventServer& server) {
    auto& feasts = server.FeatureData<FeastSchedule>();
    if (!Buffs::sharedBuffsEnabled || DateTime::UtcNow() < feasts.nextChange) return;
    if (feasts.running)
        EndFeast(server, feasts);
    else
        BeginFeast(server, feasts);
}
static const bool watches = [] {
    EventServer::Watchers().push_back({.polled = BeginAndEndFeasts});
    return true;
}();

}  // namespace sandbox
