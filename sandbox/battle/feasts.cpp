// For ten minutes of each hour all players gain more: gold in one hour, experience in the next.
#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"
#include "sandbox/battle/Buffs.h"

namespace sandbox {

using engine::DateTime;

constexpr int goldBuff = 707, experienceBuff = 708;
constexpr double lasts = 600, between = 3000;

struct Feast {  // the latest feast, stored so that it goes on after a restart of the server
    int buff = 0;
    std::string until;  // in UTC, so that summer time changes nothing
};
RECORD(Feast, buff, until)
constexpr const char* last = "last";

TimedBuff Buffs::ActiveSharedBuff(Store& store) {
    auto feast = store.Get<Feast>(last);
    DateTime until;
    if (!feast || !DateTime::TryParse(feast->until, until)) return {};
    double left = (until - DateTime::UtcNow()).TotalSeconds();
    if (left <= 0 || left > lasts) return {};  // over, or written while the clock was ahead
    return {feast->buff, left};
}

struct FeastSchedule {
    explicit FeastSchedule(EventServer&) {}
    DateTime next = DateTime::UtcNow().AddSeconds(60);
    int running = 0;
};

static void AnnounceFeast(EventServer& server) {
    auto& feasts = server.FeatureData<FeastSchedule>();
    if (!Buffs::sharedBuffsEnabled || DateTime::UtcNow() < feasts.next) return;
    Store& store = server.world.store;
    Json data;
    if (feasts.running) {
        data["buffId"] = feasts.running;
        feasts.running = 0;
        feasts.next = DateTime::UtcNow().AddSeconds(between);
        return server.EmitToAll("EVENT_BUFFOFF", data);
    }
    int before = store.Get<Feast>(last).value_or(Feast()).buff;
    feasts.running = before == goldBuff ? experienceBuff : goldBuff;
    feasts.next = DateTime::UtcNow().AddSeconds(lasts);
    store.Put(last, Feast{feasts.running, feasts.next.ToString()});
    data["buffId"] = feasts.running;
    data["remainSecond"] = lasts;
    server.EmitToAll("EVENT_BUFFON", data);
}
static const bool tells = [] {
    EventServer::Watchers().push_back(
        {[](EventServer&, EventGuest&) {}, [](EventServer&, const EventGuest&) {}, AnnounceFeast});
    return true;
}();

}  // namespace sandbox
