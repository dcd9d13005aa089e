#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "game/Start.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/assets/older/AssetLoad.h"
#include "game/assets/older/AssetNodeManager.h"
#include "game/assets/older/ImageAsset.h"
#include "game/assets/older/PrefabManager.h"
#include "game/core/records/BuildData.h"

TEST(Assets, RealArtTakesThePlaceOfDrawnOne) {
    std::string folder = Files::DataPath("art"), out = Files::DataPath("art.zip");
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
    EXPECT_EQ(AssetBundleLoader::GetSpriteAtlasSpriteCount("art"), 3);
    EXPECT_EQ(AssetBundleLoader::GetSpriteAtlasSpriteCount("none"), 0);
    for (auto& sprite : {leaf, seed}) Pages::See(*sprite.operator->());
    EXPECT_EQ(leaf->page, seed->page);  // both on one page, as their file was decoded once
    const Pages::Page& page = Pages::All()[std::size_t(leaf->page)];
    Vec2 at{leaf->uv.left * float(page.picture.width), leaf->uv.top * float(page.height)};
    EXPECT_EQ(page.picture.At(int(at.x + .5f), int(at.y + .5f)), 0xff0000ffu);
    EXPECT_EQ(Skeletons::Find("Hero")->skins[0].Find(0, "Leaf")->sprite, leaf);
    std::string error;
    auto before = SetLogWatcher([&](bool, std::string_view line) {
        error = line;
        return false;
    });
    // a damaged picture is drawn by code instead, and one error is logged
    EXPECT_TRUE(AssetBundleLoader::Sprite("art", "Broken"));
    SetLogWatcher(before);
    EXPECT_EQ(error.substr(0, 44), "sprite art/Broken: the picture is damaged: U") << error;
    AssetBundleLoader::Clear();
    Skeletons::Forget();
}

TEST(Assets, AnEditionShowsItsOwnArtEverywhere) {
    auto pack = [](const std::string& name, const std::string& sprite, int width) {
        std::string folder = Files::DataPath(name);
        std::filesystem::create_directories(folder);
        Picture(width, 2).SavePng(folder + "/a.png");
        Files::Write(folder + "/bundle.json", R"({"name":")" + name + R"(","assets":[{"name":")" + sprite +
                                                  R"(","kind":"sprite","file":"a.png"}]})");
        EXPECT_EQ(std::system(("tools/pack " + folder + " " + folder + ".zip").c_str()), 0);
        AssetBundleLoader::Add(name, Bundle::Open(folder + ".zip"));
    };
    pack("buttonbundle", "Wave", 3);
    pack("thsourcebundle", "Wave_th", 5);
    AssetBundleLoader::Connect();
    auto& build = const_cast<BuildData&>(BuildData::Instance());  // to change the edition that this build is for
    auto before = std::exchange(build.locate, BuildData::LocateType::Thailand);
    // The code asks for the ordinary picture, and gets the Thai one.
    EXPECT_EQ(Sprites::Find("buttonbundle", "Wave")->size.x, 5);
    build.locate = before;
    Sprites::Forget("buttonbundle");
    EXPECT_EQ(Sprites::Find("buttonbundle", "Wave")->size.x, 3);
    AssetBundleLoader::Clear();
}

struct Objects : testing::Test {  // components that name their art in fields
    void SetUp() override { GameStart::Prepare(); }
    void TearDown() override {
        Loop::Reset();
        Templates::Clear();
    }
};

TEST_F(Objects, AreFilledFromTheBundleOfTheirKind) {
    Templates::Read(R"(
panel Icon +Image +ImageAsset
  .imageBundle icon
  .spriteName Leaf
panel Ore +Image +ImageAsset
  .imageBundle mine
  .spriteName Ore
panel Card +SkeletonAnimation +ImageAsset
  .skeletonDataAssetName GachaSummoningCards
  .animationName "[Normal] Idle"
panel Gate +Image +AssetNodeManager
  .m_eAssetKinds IMAGE
  .m_eBundleKinds CHAOSGATE
  .m_strName Gate
)",
                    "test.ui");
    struct {
        const char *panel, *bundle, *sprite;
    } cases[] = {{"Icon", "iconbundle", "Leaf"}, {"Ore", "mine", "Mine Ore"}, {"Gate", "chaosgatebundle", "Gate"}};
    for (auto& one : cases) {
        auto image = Templates::Find(one.panel)->Copy(Node::Create("Here"))->Get<Image>();
        Loop::Run(1);
        EXPECT_EQ(image->sprite, Sprites::Find(one.bundle, one.sprite)) << one.panel;
    }
    auto card = Templates::Find("Card")->Copy(Node::Create("Here"))->Get<SkeletonAnimation>();
    Loop::Run(1);
    EXPECT_EQ(card->State()->data->name, "SummoningCards");
    EXPECT_EQ(card->AnimationName(), "[Normal] Idle1");
}

TEST_F(Objects, AreMadeByNameAndPooled) {
    Templates::Read(R"(
object Chime
  obj First
  obj Second
)",
                    "test.ui");
    using enum PrefabManager::EPrefabKinds;
    auto prefabs = PrefabManager::Instance();
    EXPECT_NE(prefabs->GetPrefab("Chime", BUNDLE, "ChaosGate"), prefabs->GetPrefab("Chime", BUNDLE, "ChaosGate"));
    EXPECT_FALSE(prefabs->GetPrefab("Chime", BUNDLE, "chaosgate"));
    EXPECT_THROW(prefabs->GetPrefab("NoSuchThing", ZRP, ""), Failure);

    auto effects = Node::Create("Effects")->Add<AssetLoad>();
    effects->m_animObj = {"Chime", "NoSuchThing"};
    effects->StartTask(effects->LoadAll());
    Loop::Run(2);
    ASSERT_EQ(effects->AnimObj.Count(), 1);
    EXPECT_TRUE(effects->AnimObj[0]->Child(1)->Active());
    effects->AnimObj[0]->Destroy();
    Loop::Run(1);
    effects->StartTask(effects->LoadAll());  // makes the destroyed effect again
    effects->StartTask(effects->LoadAnim(1, true));
    Loop::Run(2);
    EXPECT_EQ(effects->AnimObj[0]->Position().x, 9);
    effects->StartTask(effects->OutAllAnim());
    Loop::Run(2);
    EXPECT_FALSE(effects->AnimObj[0]->IsActiveIgnoringParents());
    effects->StartTask(effects->DoubleAnim());
    Loop::Run(60);
    auto shown = [] {
        return std::ranges::count_if(Scenes::Roots(), [](auto& root) { return root->name == "Second(Clone)"; });
    };
    EXPECT_EQ(shown(), 2);
    effects->DoybleAnimStop();
    Loop::Run(1);
    EXPECT_EQ(shown(), 0);
}
