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

// Keeps the game at the speed of real time, so that games in several processes are in the same second.
inline void WaitForNextFrame() {
    using Clock = std::chrono::steady_clock;
    static Clock::time_point next = Clock::now();
    constexpr std::chrono::microseconds frame(16667);
    constexpr std::chrono::milliseconds mostMissed(100);  // after a longer stall, the game goes on from there
    next = std::max(next + frame, Clock::now() - mostMissed);
    std::this_thread::sleep_until(next);
}

// Starts a game that keeps its data in `folder`. Returns the first error line of its log, empty until there is one. The
// error also ends the game's next wait.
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
