#include <gtest/gtest.h>

#include <filesystem>

#include "engine/data/Files.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/assets/AssetBundleLoader.h"

TEST(Assets, RealArtTakesThePlaceOfDrawnOne) {
    std::string folder = Files::InData("art"), out = Files::InData("art.zip");
    Picture sheet(4, 2);
    sheet.At(2, 1) = 0xff0000ffu;
    std::filesystem::create_directories(folder);
    sheet.SavePng(folder + "/sheet.png");
    Files::Write(folder + "/broken.png", "no picture");
    Files::Write(folder + "/hero.skel", R"({"bones":[{"name":"root"}],"slots":[{"name":"s","bone":"root"}],
        "skins":{"default":{"s":{"Leaf":{}}}}})");
    Files::Write(folder + "/bundle.json", R"({"name":"art","assets":[
        {"name":"Hero","kind":"skeleton","file":"hero.skel"}, {"name":"Broken","kind":"sprite","file":"broken.png"},
        {"name":"Sheet","kind":"texture","file":"sheet.png",
         "sprites":[{"name":"Seed","rect":[0,0,2,2]},{"name":"Leaf","rect":[2,1,2,1]}]}]})");
    ASSERT_EQ(std::system(("tools/pack " + folder + " " + out).c_str()), 0);
    AssetBundleLoader::Add("art", Bundle::Open(out));
    AssetBundleLoader::Connect();
    engine::Sprite leaf = AssetBundleLoader::Sprite("art", "Leaf");
    EXPECT_EQ(leaf->size, (Vec2{2, 1}));
    EXPECT_EQ(leaf->draw().At(0, 0), 0xff0000ffu);
    EXPECT_EQ(Skeletons::Find("Hero")->skins[0].Find(0, "Leaf")->sprite, leaf);
    std::string error;
    auto before = SetLogWatcher([&](bool, std::string_view line) { return error = line, false; });
    EXPECT_TRUE(AssetBundleLoader::Sprite("art", "Broken"));  // drawn by rule, and said once
    SetLogWatcher(before);
    EXPECT_EQ(error.substr(0, 44), "sprite art/Broken: the picture is damaged: U") << error;
    AssetBundleLoader::Clear();
    Skeletons::Forget();
}
