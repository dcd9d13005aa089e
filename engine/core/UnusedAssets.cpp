#include "engine/core/UnusedAssets.h"

#include "engine/core/Loop.h"

namespace engine {

static std::vector<std::function<void()>>& UnusedAssetsCallbacks() {
    static auto& keepers = *new std::vector<std::function<void()>>;
    return keepers;
}
void OnFreeUnusedAssets(std::function<void()> free) { UnusedAssetsCallbacks().push_back(std::move(free)); }

Until FreeUnusedAssets() {
    static std::int64_t lastAsked = 0, lastDone = 0;  // requests are numbered
    static bool hooked = false;
    if (!hooked)
        Loop::On(Loop::Phase::End, [] {
            if (lastDone == lastAsked) return;
            lastDone = lastAsked;
            for (auto& free : UnusedAssetsCallbacks()) Guard("unused things", free);
        });
    hooked = true;
    lastAsked++;
    return Until([mine = lastAsked] { return lastDone >= mine; });
}

}  // namespace engine
