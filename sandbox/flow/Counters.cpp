#include "sandbox/flow/Counters.h"

#include <algorithm>
#include <ctime>

#include "engine/core/ClassInfo.h"

namespace sandbox {

RECORD(Counter, name, count)
RECORD(Counters, day, all)

std::string Today() {
    std::time_t now = std::time(nullptr);
    char text[16];
    std::strftime(text, sizeof text, "%Y-%m-%d", std::localtime(&now));
    return text;
}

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
