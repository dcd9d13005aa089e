// For games in several processes that play one story together: each can print lines, save pictures and wait for the
// others.
#pragma once
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <iostream>

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/ui/SceneView.h"
#include "game/core/state/Account.h"
#include "tools/GameProcess.h"

using namespace GameInformation;
using namespace Hands;

struct Own {  // this process's player
    int number, players;
    std::string folder, pictures;
};
inline Own own;

inline void Say(const std::string& what) {
    std::cout << Format("{0:00.0} {1}: {2}", Time::RealSecondsSinceStart(), FinalUsername, what) << std::endl;
}
inline void SavePicture(const std::string& moment) {
    SceneView::Capture(own.pictures + "/" + FinalUsername + "-" + moment + ".png");
}

// Waits until so many players have come to this place of the story.
inline void WaitForPlayersAt(const std::string& place, int players) {
    Files::Write(own.folder + "/" + place + std::to_string(own.number), "");
    WaitFor("the others: " + place, [&] {
        int there = 0;
        for (int i = 0; i < own.players; i++)
            there += std::filesystem::exists(own.folder + "/" + place + std::to_string(i));
        return there >= players;
    });
}

inline void FreezeProcess(int seconds) {
    pid_t game = getpid();
    if (fork() == 0) {  // this child wakes the game again
        sleep(unsigned(seconds));
        kill(game, SIGCONT);
        _exit(0);
    }
    raise(SIGSTOP);
}

inline void WaitInVillage() {
    GameProcess::WaitForVillage();
    Loop::Run(60);
}
