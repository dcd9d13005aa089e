// What is left of the local world if any one block of its file is damaged.
#include "sandbox/Store.h"

#include <fstream>

#include "engine/data/Files.h"
#include "sandbox/World_test.h"
#include "sandbox/flow/Villagers.h"
#include "sandbox/social/Mails.h"

using namespace engine;
using namespace sandbox;
namespace fs = std::filesystem;

namespace {
struct NoteLine {
    int number = 0;
    std::string text;
};
struct Note {
    int number = 0;
    std::vector<NoteLine> lines;
};
RECORD(NoteLine, number, text)
RECORD(Note, number, lines)
}  // namespace

struct DamagedWorld : testing::Test {
    static constexpr int notes = 300, block = 4096;
    static constexpr std::size_t letters = 100;
    OwnFolder folder;
    std::string file = folder.path + "/world.db", whole;
    LogWatcher watcher = SetLogWatcher([](bool, std::string_view) { return false; });

    DamagedWorld() {
        {
            Store store(file);
            store.Together([&] {
                for (int i = 0; i < notes; i++) {  // some are longer than a block, one is longer than ten
                    int number = int(store.NextNumber("note"));
                    std::size_t lines = i % 20 ? 4 : 50;
                    if (i == 0) lines = 500;
                    std::vector<NoteLine> text(lines, NoteLine{number, std::string(letters, 'x')});
                    store.Put(std::to_string(number), Note{number, text});
                }
            });
        }
        whole = Files::Read(file).value_or("");
    }
    ~DamagedWorld() override { SetLogWatcher(watcher); }
    int Blocks() const { return int(whole.size()) / block; }
    void Damage(int at) {
        std::string damaged = whole;
        damaged.replace(std::size_t(at * block), block, block, '\0');
        Files::Write(file, damaged);
    }
    int Kept() const {
        return int(std::ranges::count_if(fs::directory_iterator(folder.path), [](auto& one) {
            return one.path().filename().string().starts_with("world.db.damaged-");
        }));
    }
};

TEST_F(DamagedWorld, LosesWhatStoodInTheBlockAndNumbersNothingTwice) {
    ASSERT_GT(Blocks(), 50);
    int longestGone = 0;
    for (int at = 0; at < Blocks(); at++) {
        Damage(at);
        Store store(file);
        auto left = store.All<Note>();
        std::int64_t next = store.NextNumber("note");
        EXPECT_FALSE(Villagers::Is(int(next))) << at;
        EXPECT_GE(int(left.size()), notes - 10) << at;
        auto longest = store.Get<Note>("1");
        longestGone += !longest || longest->lines.empty();
        for (auto& note : left) {
            EXPECT_NE(note.number, next) << at;
            for (auto& line : note.lines) EXPECT_EQ(line.text.size(), letters) << at;  // no line was cut
        }
    }
    EXPECT_LE(longestGone, 4);  // the longest note is lost only with its first block, or with a block that leads there
}

TEST(Records, StandInTheWorldsOwnFileOnceTheyHaveSettled) {
    OwnFolder folder;
    Store store(folder.path + "/world.db");
    store.Put("1", Note{1, {}});
    store.Checkpoint();
    fs::copy(folder.path + "/world.db", folder.path + "/alone.db");  // without the "-wal" file
    EXPECT_TRUE(Store(folder.path + "/alone.db").Get<Note>("1"));
}

TEST(LostNames, AreKnownAgain) {
    OwnFolder folder;
    {
        Sandbox world(folder.path);
        SignIn(world.store, "Ann");
        Mails::Send(world.store, *Players::FindByName(world.store, "Ann"), {.title = "before"});
        for (const char* name : {"Ann", "Thimble"}) world.store.Remove<NameOwner>(name);
    }
    Sandbox world(folder.path);
    EXPECT_TRUE(Players::FindByName(world.store, "Thimble"));
    auto ann = Players::FindByName(world.store, "Ann");
    ASSERT_TRUE(ann);
    EXPECT_EQ(Mails::In(world.store, *ann, false).size(), 1u);
}

TEST_F(DamagedWorld, IsReplacedOnlyOnceTheNextOneIsWhole) {
    constexpr char leaf = 10;  // the first byte of a block that holds whole records
    int at = 2;
    while (whole[std::size_t(at * block)] != leaf) at++;
    Damage(at);
    {
        FullDisk full(rlim_t(whole.size()) / 2);
        EXPECT_THROW(Store store(file), Failure);
    }
    EXPECT_EQ(Kept(), 0);
    EXPECT_GE(int(Store(file).All<Note>().size()), notes / 2);
    EXPECT_EQ(Kept(), 1);
    fs::rename(file, file + ".new");  // as if killed between the last two steps of the rescue
    EXPECT_GE(int(Store(file).All<Note>().size()), notes / 2);
}
