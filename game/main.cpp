// The game itself. ./play builds it and starts it with its servers.
#include <chrono>
#include <ctime>
#include <iostream>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/core/Math.h"
#include "engine/core/Memory.h"
#include "engine/core/Scenes.h"
#include "engine/data/Files.h"
#include "engine/draw/Screen.h"
#include "engine/sound/AudioSource.h"
#include "engine/ui/SceneView.h"
#include "game/Demo.h"
#include "game/Start.h"

using Clock = std::chrono::steady_clock;

static double Seconds() {  // also counts while the machine sleeps, so that waiting times in the game run out meanwhile
    timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

static void PlayInWindow() {
    engine::KeepMemoryReady();
    engine::Screen::Open("Lanternwood");
    engine::SceneView::Start();
    double start = Seconds(), last = start;
    engine::Loop::SetClock([start] { return Seconds() - start; });
    for (auto next = Clock::now(); !engine::Loop::HasQuit();) {
        double now = Seconds();
        engine::Loop::Advance(now - last);
        last = now;
        if (engine::Screen::IsMinimised() && !engine::Loop::HasQuit()) {
            engine::AudioSource::PauseAll(true);
            engine::Screen::WaitWhileMinimised();
            engine::AudioSource::PauseAll(false);
        }
        next = std::max(next + std::chrono::microseconds(16667), Clock::now() - std::chrono::milliseconds(50));
        std::this_thread::sleep_until(next);
    }
}

int main(int count, char** words) {
    std::string data, servers, pictures;
    for (int i = 1; i + 1 < count; i += 2) {
        std::string option = words[i], value = words[i + 1];
        if (option == "--data")
            data = value;
        else if (option == "--servers")
            servers = value;
        else
            pictures = value;
    }
    if (count % 2 == 0 || servers.empty()) {
        std::cerr << "Start the game with ./play. That starts its servers, too.\n";
        return 2;
    }
    try {
        if (!data.empty()) engine::Files::SetDataFolder(data);
        GameStart::Prepare();
        GameStart::UseServers(servers);
        engine::SeedRandom(pictures.empty() ? unsigned(Clock::now().time_since_epoch().count()) : 1);
        engine::Scenes::Load("TitleScreenVersion2");
        if (!pictures.empty()) return Demo::Play(pictures) ? 0 : 1;
        PlayInWindow();
        return 0;
    } catch (const std::exception& failure) {
        std::cerr << "The game couldn't start: " << failure.what() << "\n";
        return 1;
    }
}
