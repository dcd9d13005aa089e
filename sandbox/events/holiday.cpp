// On Sundays, all characters have a sunflower over their heads.
#include "engine/data/Format.h"
#include "sandbox/events/Running.h"

namespace sandbox {

static void AddSundayToEvent(Json& event, const Character&) {
    constexpr int secondsPerDay = 86400, daysPerWeek = 7;
    auto now = engine::DateTime::Now();
    int secondsOfToday = int((now - now.Date()).TotalSeconds());
    int daysUntilSunday = (daysPerWeek - now.DayOfWeek()) % daysPerWeek;
    int until = daysUntilSunday * secondsPerDay - secondsOfToday;  // below 0: it is Sunday
    Json period;
    period["icon"] = "holiday_flower";
    period["startWaitDate"] = until;
    period["elseDate"] = until + secondsPerDay;
    event["List"].Add(std::move(period));
}
static const bool runs = RunningEvent::Add({.id = 8, .type = 7, .describe = AddSundayToEvent});

}  // namespace sandbox
