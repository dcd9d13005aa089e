// Every test program starts here: a folder of its own for what the game stores, and no sound.
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/data/Files.h"
#include "engine/sound/AudioSource.h"

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    char folder[] = "/tmp/game_testXXXXXX";
    engine::Files::SetDataFolder(mkdtemp(folder));
    engine::Sounds::Mute(true);
    int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
