#include "engine/core/UnusedAssets.h"

#include "engine/core/Loop.h"

namespace engine {

static std::vector<std::function<void()>>& UnusedAssetsCallbacks() {
    static auto& keepers = *new std::vector<std::function<void()>>;
    return keepers;
}
void OnFreeUnusedAssets(std::function<void()> free) { UnusedAssetsCallbacks().push_back(std::move(free)); }

Until FreeUnusedAssets() {
    static std::int64_t asked = 0, done = 0;
    static bool hooked = false;
    if (!std::exchange(hooked, true))
        Loop::On(Loop::Phase::End, [] {
            if (std::exchange(done, asked) == asked) return;
            for (auto& free : UnusedAssetsCallbacks()) Guard("unused things", free);
        });
    return Until([mine = ++asked] { return done >= mine; });
}

}  // namespace engine
