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
    if (std::string today = Today(); counters.day != today) {
        // Keeps the last day's counters under other names: if the clock was wrong, it may come back to that day.
        const std::string waits = "on ", again = waits + today;
        std::erase_if(counters.all, [&](const Counter& counter) {
            return counter.name.starts_with(waits) && !counter.name.starts_with(again);
        });
        for (auto& [name, count] : counters.all)
            if (name.starts_with("today/"))
                name.replace(0, name.find('/'), waits + counters.day);
            else if (name.starts_with(again))
                name.replace(0, again.size(), "today");
        counters.day = today;
    }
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
