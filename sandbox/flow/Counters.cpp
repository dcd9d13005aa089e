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
    if (counters.day != Today()) {
        std::erase_if(counters.all, [](const Counter& counter) { return counter.name.starts_with("today/"); });
        counters.day = Today();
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
