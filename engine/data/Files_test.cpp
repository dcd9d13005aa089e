#include "engine/data/Files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <random>

#include "engine/core/Loop.h"
#include "engine/data/Base64.h"
#include "engine/data/Bundle.h"
#include "engine/data/Digest.h"
#include "engine/data/Settings.h"
#include "engine/data/Xml.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"

using namespace engine;
namespace fs = std::filesystem;

struct Stored {
    std::string name;
    int level = 0;
};
RECORD(Stored, name, level)

TEST(Store, OfThePhoneIsTheOwnOneOrRefuses) {
    std::string told;
    auto hear = [&](StoreService& store) {
        store.onFailed = [&](const StoreService::Purchase& purchase) { told += "no " + purchase.product + " "; };
        store.onBought = [&](const StoreService::Purchase& purchase) { told += purchase.receipt; };
    };
    hear(PhoneService::Billing());
    PhoneService::Billing().Buy("gems");
    struct Store : StoreService {
        bool Ready() const override { return true; }
        void Buy(const std::string& product) override { onBought({product, "paid " + product}); }
    } own;
    PhoneService::Billing().onFailed = {};
    StoreService::own = &own;
    hear(own);
    PhoneService::Billing().Buy("gems");
    StoreService::own = nullptr;
    EXPECT_EQ(told, "no gems paid gems");
    EXPECT_FALSE(PhoneService::Billing().Ready());
}

struct FilesTest : testing::Test {
    std::string old = Files::DataFolder();
    void SetUp() override {
        char folder[] = "/tmp/filesXXXXXX";
        Files::SetDataFolder(mkdtemp(folder));
        Settings::Reload();
    }
    void TearDown() override {
        Http::SetLocalAnswerer({});
        fs::remove_all(Files::DataFolder());
        Files::SetDataFolder(old);
        Settings::Reload();
    }
    // Makes a bundle with the tool that also packs the game's bundles, and returns its path.
    std::string Pack() {
        std::string folder = Files::DataPath("Thing");
        Files::Write(folder + "/Hello.txt", "Hello " + std::string(5000, 'o'));
        Files::Write(folder + "/Cut.txt", "x");
        std::string out = Files::DataPath("thing.zip");
        EXPECT_EQ(std::system(("tools/pack " + folder + " " + out).c_str()), 0);
        return out;
    }
};

TEST_F(FilesTest, RecordsComeBackWholeOrNotAtAll) {
    SaveRecord("/UserID.sv", Stored{"Jo", 7});
    Stored read;
    EXPECT_TRUE(LoadRecord("/UserID.sv", read));
    EXPECT_EQ(read.name + std::to_string(read.level), "Jo7");
    std::string path = Files::DataPath("UserID.sv"), bytes = *Files::Read(path);
    bytes[bytes.size() - 3] = '9';
    Files::Write(path, bytes);
    EXPECT_FALSE(LoadRecord("/UserID.sv", read));
    EXPECT_EQ(*Files::Read(path + ".damaged"), bytes);
    Files::Write(path, "");
    EXPECT_FALSE(LoadRecord("/UserID.sv", read));
    EXPECT_THROW(Files::DataPath("../other"), Failure);
    EXPECT_FALSE(Files::ReadResource("../CMakeLists"));
}

TEST_F(FilesTest, SettingsAreReadAtOnceAndKept) {
    Settings::SetInt("LoginType", 3);
    Settings::SetFloat("volume", 0.5f);
    Settings::SetText("macro", "a \"b\"");
    Settings::SetInt("lastChannel", 1);
    EXPECT_EQ(Settings::GetInt("LoginType"), 3);
    Loop::Run(70);  // settings are written after a second
    Settings::Delete("lastChannel");
    Loop::Run(70);
    Settings::Reload();
    EXPECT_FALSE(Settings::Has("lastChannel"));
    EXPECT_EQ(Settings::GetInt("LoginType"), 3);
    EXPECT_EQ(Settings::GetFloat("volume"), 0.5f);
    EXPECT_EQ(Settings::GetText("macro"), "a \"b\"");
    EXPECT_EQ(Settings::GetInt("macro", 5), 5);
    EXPECT_FALSE(Settings::Has("other"));
    Settings::Delete("macro");
    Loop::Quit();
    Loop::Step();
    Loop::Reset();
    Settings::Reload();
    EXPECT_FALSE(Settings::Has("macro"));
}

TEST_F(FilesTest, ThePhoneIsKnownByAPrivateId) {
    std::string id = Device::Id();
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(Device::Id(), id);
    EXPECT_EQ(fs::status(Files::DataPath("device.id")).permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST_F(FilesTest, BundlesAreReadInPlaceAndDamageIsNamed) {
    std::string path = Pack(), bytes = *Files::Read(path);
    auto bundle = Bundle::Open(path);
    EXPECT_EQ(bundle->name, "Thing");
    ASSERT_EQ(bundle->assets.size(), 2u);
    EXPECT_EQ(bundle->Read(*bundle->Find("Hello", "text")).size(), 5006u);
    EXPECT_EQ(bundle->Find("Hello.txt", "text"), bundle->Find("Hello", "text"));
    EXPECT_FALSE(bundle->Find("Hello", "sprite"));
    std::mt19937 random(1);
    for (int i = 0; i < 300; i++) {  // cuts the file short or changes one bit of it
        std::string damaged = bytes;
        if (i % 2)
            damaged.resize(random() % bytes.size());
        else
            damaged[random() % bytes.size()] ^= char(1 << random() % 8);
        Files::Write(path, damaged);
        try {  // if the file can still be read, its content must be right
            auto opened = Bundle::Open(path);
            EXPECT_EQ(opened->assets.size(), 2u);
            for (auto& asset : opened->assets)
                EXPECT_EQ(opened->Read(asset), bundle->Read(*bundle->Find(asset.name, "text")));
        } catch (const Failure& failure) {
            EXPECT_NE(std::string(failure.what()).find(path), std::string::npos);
        }
    }
}

TEST_F(FilesTest, TheCacheFetchesOnceAndDropsWhatDoesNotOpen) {
    std::string bytes = *Files::Read(Pack());
    int asked = 0;
    Http::SetLocalAnswerer([&](const HttpRequest&, HttpAnswer& answer) {
        asked++;
        answer = {200, "", asked == 1 ? bytes.substr(0, bytes.size() / 2) : bytes};
        return true;
    });
    auto load = [&](int version) {
        auto request = BundleCache::Load("http://server/Divevuv/NewVer3/thing", version);
        Loop::RunUntil([&] { return request->done; }, 1);
        return request;
    };
    EXPECT_FALSE(load(4)->bundle);  // the first answer was cut short
    EXPECT_TRUE(load(4)->bundle);
    EXPECT_TRUE(load(4)->bundle);
    EXPECT_EQ(asked, 2);
    std::string path = Files::DataPath("bundles/thing@4"), cached = *Files::Read(path);
    cached[cached.find("Cut.txt") + 7] ^= 16;
    Files::Write(path, cached);
    EXPECT_FALSE(load(4)->bundle->Read("Cut.txt").empty());  // the damaged file was deleted and downloaded again
    EXPECT_EQ(asked, 3);
    load(5);
    EXPECT_EQ(BundleCache::CachedVersions("thing"), (std::vector<int>{4, 5}));
    BundleCache::Clear("thing", 4);
    EXPECT_FALSE(BundleCache::Has("thing", 4));
}

TEST_F(FilesTest, SheetsHoldSprites) {
    std::string folder = Files::DataPath("Icons"), out = Files::DataPath("icons.zip");
    Files::Write(folder + "/sheet.png", "picture");
    Files::Write(folder + "/bundle.json", R"({"name":"icons","assets":[
        {"name":"Coin","kind":"sprite","file":"sheet.png"},
        {"name":"Stars","kind":"texture","file":"sheet.png","sprites":[{"name":"Star_0"},{"name":"Star_1"}]}]})");
    ASSERT_EQ(std::system(("tools/pack " + folder + " " + out).c_str()), 0);
    auto icons = Bundle::Open(out);
    std::string names;
    for (auto* sprite : icons->All("sprite")) names += sprite->name + " ";
    EXPECT_EQ(names, "Coin Star_0 Star_1 ");
    EXPECT_EQ(icons->Find("Stars", "sprite")->name, "Star_0");
    EXPECT_EQ(icons->Find("Stars", "texture")->parts.size(), 2u);
    EXPECT_EQ(icons->Read(*icons->Find("Star_1", "sprite")), "picture");
}

TEST(Xml, ReadsAndRefuses) {
    XmlNode top = XmlNode::Parse("<list><pet name='Ant'>3</pet><pet name='Bee'/></list>");
    EXPECT_EQ(top.Children()[1].Attribute("name"), "Bee");
    EXPECT_EQ(top["pet"].Text(), "3");
    EXPECT_FALSE(top["cat"]["further"]);
    EXPECT_THROW(XmlNode::Parse("<list><pet></list>"), Failure);
    EXPECT_EQ(Md5("abc"), "900150983cd24fb0d6963f7d28e17f72");
    for (std::string bytes : {"", "a", "ab", "abc", "ab\xFF\n", "\x7F"}) EXPECT_EQ(FromBase64(ToBase64(bytes)), bytes);
    EXPECT_EQ(ToBase64("any carnal"), "YW55IGNhcm5hbA==");
    for (const char* none : {"YW5", "YW=5", "YW55\n", "YW-5", " YW5", "Y===", "===="})
        EXPECT_THROW(FromBase64(none), Failure) << none;
}
