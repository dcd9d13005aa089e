// Frees loaded pictures, sounds and skeletons that nothing uses any more.
#pragma once
#include <functional>

#include "engine/core/Task.h"

namespace engine {

// In a task: co_await FreeUnusedAssets(). The assets are freed at the end of the frame.
Until FreeUnusedAssets();
void OnFreeUnusedAssets(std::function<void()> free);  // for caches: `free` drops what only the cache still holds

}  // namespace engine
