#include "sandbox/flow/Counters.h"

#include <algorithm>

#include "engine/core/ClassInfo.h"
#include "engine/data/Format.h"

namespace sandbox {

RECORD(Counter, name, count)
RECORD(Counters, day, all)

std::string Today() { return engine::DateTime::Now().ToString("yyyy-MM-dd"); }

Counters Counters::Of(Store& store, const Character& character) {
    Counters counters = store.Get<Counters>(std::to_string(character.number)).value_or(Counters());
    std::string today = Today();
    if (counters.day == today) return counters;
    // A new day: "today/..." becomes "on DATE/...". Only the last day's counters are kept: if the clock was wrong, it
    // may come back to that day, and "on DATE/..." becomes "today/..." again.
    const std::string past = "on ", onToday = past + today, onLastDay = past + counters.day;
    std::erase_if(counters.all, [&](const Counter& counter) {
        return counter.name.starts_with(past) && !counter.name.starts_with(onToday);
    });
    for (auto& [name, count] : counters.all)
        if (name.starts_with("today/"))
            name.replace(0, std::string_view("today").size(), onLastDay);
        else if (name.starts_with(onToday))
            name.replace(0, onToday.size(), "today");
    counters.day = today;
    return counters;
}
void Counters::Save(Store& store, const Character& character) const {
    store.Put(std::to_string(character.number), *this);
}

int& Counters::operator[](std::string_view name) {
    auto found = std::find_if(all.begin(), all.end(), [&](const Counter& counter) { return counter.name == name; });
    return found == all.end() ? all.emplace_back(Counter{std::string(name)}).count : found->count;
}

}  // namespace sandbox
