#include <gtest/gtest.h>

#include <filesystem>

#include "engine/data/Files.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/core/records/BuildData.h"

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
    engine::Sprite seed = AssetBundleLoader::Sprite("art", "Seed");
    for (auto& sprite : {leaf, seed}) Pages::See(*sprite.operator->());
    EXPECT_EQ(leaf->page, seed->page);  // decoded once
    const Picture& page = Pages::All()[std::size_t(leaf->page)].picture;
    EXPECT_EQ(page.At(int(leaf->uv.left * float(page.width) + .5f), int(leaf->uv.top * 2048 + .5f)), 0xff0000ffu);
    EXPECT_EQ(Skeletons::Find("Hero")->skins[0].Find(0, "Leaf")->sprite, leaf);
    std::string error;
    auto before = SetLogWatcher([&](bool, std::string_view line) { return error = line, false; });
    EXPECT_TRUE(AssetBundleLoader::Sprite("art", "Broken"));  // drawn by rule, and said once
    SetLogWatcher(before);
    EXPECT_EQ(error.substr(0, 44), "sprite art/Broken: the picture is damaged: U") << error;
    AssetBundleLoader::Clear();
    Skeletons::Forget();
}

TEST(Assets, AnEditionShowsItsOwnArtEverywhere) {
    auto pack = [](const std::string& name, const std::string& sprite, int width) {
        std::string folder = Files::InData(name);
        std::filesystem::create_directories(folder);
        Picture(width, 2).SavePng(folder + "/a.png");
        Files::Write(folder + "/bundle.json", R"({"name":")" + name + R"(","assets":[{"name":")" + sprite +
                                                  R"(","kind":"sprite","file":"a.png"}]})");
        EXPECT_EQ(std::system(("tools/pack " + folder + " " + folder + ".zip").c_str()), 0);
        AssetBundleLoader::Add(name, Bundle::Open(folder + ".zip"));
    };
    pack("buttonbundle", "Wave", 3), pack("thsourcebundle", "Wave_th", 5);
    AssetBundleLoader::Connect();
    auto& build = const_cast<BuildData&>(BuildData::Instance());  // as another build record would have it
    auto before = std::exchange(build.locate, BuildData::LocateType::Thailand);
    EXPECT_EQ(Sprites::Find("buttonbundle", "Wave")->size.x, 5);  // as scenes and panels ask
    build.locate = before;
    Sprites::Forget("buttonbundle");
    EXPECT_EQ(Sprites::Find("buttonbundle", "Wave")->size.x, 3);
    AssetBundleLoader::Clear();
}
