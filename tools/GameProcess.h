// A game in a process of its own, beside others that play in the same world at the same time.
#pragma once
#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "game/Hands.h"
#include "game/Start.h"
#include "game/core/Game.h"

namespace GameProcess {

// At the speed of the clock: games that run freely would not be in the same second.
inline void WaitForNextFrame() {
    using Clock = std::chrono::steady_clock;
    static Clock::time_point next = Clock::now();
    next = std::max(next + std::chrono::microseconds(16667), Clock::now() - std::chrono::milliseconds(100));
    std::this_thread::sleep_until(next);
}

// Its data lie in `folder`. The first error ends its next wait, and stands in what this gives.
inline const std::string& Begin(const std::string& folder, const std::string& web, const std::string& rooms) {
    static std::string trouble;
    SetLogWatcher([](bool isError, std::string_view line) {
        if (isError && trouble.empty()) trouble = line;
        return isError;
    });
    Hands::error = [] { return trouble; };
    std::filesystem::create_directories(folder);
    Files::SetDataFolder(folder);
    GameStart::Prepare();
    GameStart::UseServers(web, rooms);
    Loop::On(Loop::Phase::Receive, WaitForNextFrame);
    return trouble;
}

inline void WaitForVillage() {
    Hands::WaitForScene("Lobby");
    Hands::WaitFor("the village", [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
}

}  // namespace GameProcess
