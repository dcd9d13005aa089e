// The main function of every test program. It gives the tests a temporary data folder and turns the sound off.
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/core/Math.h"
#include "engine/data/Files.h"
#include "engine/sound/AudioSource.h"

// Each test begins with the same random numbers, an empty game and its clock at 0, whatever ran before in this process.
struct SameStart : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        engine::SeedRandom(5489);
        engine::Loop::Reset();
    }
};

int main(int count, char** words) {
    testing::InitGoogleTest(&count, words);
    char folder[] = "/tmp/game_testXXXXXX";
    engine::Files::SetDataFolder(mkdtemp(folder));
    setenv("TMPDIR", folder, 1);  // temporary files go there, too, and are removed with the folder
    engine::Sounds::Mute(true);
    testing::UnitTest::GetInstance()->listeners().Append(new SameStart);
    int result = RUN_ALL_TESTS();
    std::filesystem::remove_all(folder);
    return result;
}
