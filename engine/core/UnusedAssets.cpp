#include "engine/core/UnusedAssets.h"

#include "engine/core/Loop.h"

namespace engine {

static std::vector<std::function<void()>>& UnusedAssetsCallbacks() {
    static auto& keepers = *new std::vector<std::function<void()>>;
    return keepers;
}
void OnFreeUnusedAssets(std::function<void()> free) { UnusedAssetsCallbacks().push_back(std::move(free)); }

Until FreeUnusedAssets() {
    static std::int64_t asked = 0, done = 0;  // numbers of requests
    static bool hooked = false;
    if (!hooked)
        Loop::On(Loop::Phase::End, [] {
            if (done == asked) return;
            done = asked;
            for (auto& free : UnusedAssetsCallbacks()) Guard("unused things", free);
        });
    hooked = true;
    asked++;
    return Until([mine = asked] { return done >= mine; });
}

}  // namespace engine
