#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "game/flow/title/JsonFileManager.h"

TEST(Comics, AreReadAsTheyWereWrittenAndKeptByName) {
    std::string folder = std::filesystem::temp_directory_path() / "comicsXXXXXX";
    Files::SetDataFolder(mkdtemp(folder.data()));
    tagJsonDataComic page;
    page.listStr = {"\"Who {is} there?\", he said.", ""};
    JsonFileManager::SaveComic("Comic", "Page", {page, {}});
    auto text = Files::Read(Files::DataPath("JsonData/Comic/Page.json")).value();
    EXPECT_EQ(text.substr(0, 5), "\xEF\xBB\xBF{\n");
    auto pages = JsonFileManager::LoadComic(text);
    ASSERT_EQ(pages.Count(), 2);
    EXPECT_EQ(pages[0].listStr, page.listStr);
    EXPECT_THROW(JsonFileManager::SaveComic("../..", "Page", {}), Failure);
    JsonFileManager::SaveTest("Test", "List", {{1, .5f, "one"}});
    auto list = JsonFileManager::LoadTest(Files::Read(Files::DataPath("JsonData/Test/List.json")).value());
    EXPECT_EQ(list.at(0).strValue, "one");

    auto comics = ComicManager::Instance();
    Ref<Component> first = comics, second = Node::Create("Second")->Add<ComicManager>();
    EXPECT_EQ(comics->Add("Intro", first), first);
    EXPECT_EQ(comics->Add("Intro", second), first);
    EXPECT_THROW(comics->Find("Outro"), Failure);
    Loop::Reset();
}
