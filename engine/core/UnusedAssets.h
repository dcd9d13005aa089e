// Frees what has been loaded and is held by nobody any more.
#pragma once
#include <functional>

#include "engine/core/Task.h"

namespace engine {

// In a task: co_await FreeUnused();  it happens at the end of the frame.
Until FreeUnusedAssets();
void OnFreeUnusedAssets(std::function<void()> free);  // for those who keep things by name

}  // namespace engine
