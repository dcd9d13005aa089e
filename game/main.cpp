// The game itself. ./play builds it and starts it with its servers.
#include <chrono>
#include <ctime>
#include <iostream>
#include <optional>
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

struct Options {
    std::string data;      // the folder for what the game saves; "" for the usual one
    std::string servers;   // their address
    std::string pictures;  // if given, the game plays by itself, and saves pictures in this folder
};
// The words are pairs such as "--data FOLDER". Returns nothing if they are wrong.
static std::optional<Options> ReadOptions(int count, char** words) {
    Options options;
    for (int i = 1; i + 1 < count; i += 2) {
        const std::string option = words[i], value = words[i + 1];
        if (option == "--data")
            options.data = value;
        else if (option == "--servers")
            options.servers = value;
        else
            options.pictures = value;
    }
    const bool areInPairs = count % 2 == 1;  // the first word is the program's name
    if (!areInPairs || options.servers.empty()) return {};
    return options;
}

static bool Play(const Options& options) {  // returns false if the game could not play by itself
    if (!options.data.empty()) engine::Files::SetDataFolder(options.data);
    GameStart::Prepare();
    GameStart::UseServers(options.servers);
    const bool playsByItself = !options.pictures.empty();
    engine::SeedRandom(playsByItself ? 1 : unsigned(Clock::now().time_since_epoch().count()));
    engine::Scenes::Load("TitleScreenVersion2");
    if (playsByItself) return Demo::Play(options.pictures);
    PlayInWindow();
    return true;
}

int main(int count, char** words) {
    const auto options = ReadOptions(count, words);
    if (!options) {
        std::cerr << "Start the game with ./play. That starts its servers, too.\n";
        return 2;
    }
    try {
        return Play(*options) ? 0 : 1;
    } catch (const std::exception& failure) {
        std::cerr << "The game couldn't start: " << failure.what() << "\n";
        return 1;
    }
}
