#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "engine/ui/ScrollView.h"

using namespace engine;

namespace {
struct Shop : Component {
    Ref<Text> title;
    Ref<Slider> volume;
    Ref<ScrollView> list;
    std::string log;
    void Buy(int item) { log += "buy" + std::to_string(item) + " "; }
    void SetVolume(float value) { log += "volume "; }
    void Switch(bool on) { log += on ? "on " : "off "; }
    void Close() { node->Destroy(), log += "close "; }
};
FIELDS(Shop, Component, title, volume, list)
CALLS(Shop, Buy, SetVolume, Switch, Close)

constexpr auto shop = R"(
def Ware(name,item)
  btn Ware$item 180x80 =slot >Buy($item)
    img Icon 40x40 l 10,0 =sword nohit
    text Name "$name" fill:56,0,4,0 size=20
panel ShopPanel canvas=0 +Shop
  img Window 600x400 =window
    text title "Shop" top:50 size=30 bold=true
    btn Close tr 48x48 =button_close >Close
    scroll list 400x170 0,40
      grid Wares top:0 cell=180,80 gap=10 fit=true @content
        use Ware name="Red potion" item=1
        use Ware name="A long sword" item=2
        use Ware name=Bow item=3
        use Ware name=Ring item=4
        use Ware name=Boots item=5
        use Ware name=Hat item=6
    slider volume 300x30 0,-90 >SetVolume($value)
    row Tabs bottom:60 gap=8 from=Middle
      toggle Sound 60x50 =tab >Switch($value)
      btn Hidden 60x50 off
      btn Grey 60x50 =button interactable=false >Buy(9)
)";
}  // namespace

struct UiTest : testing::Test {
    Ref<Shop> opened;
    void SetUp() override {
        Templates::Read(shop, "shop.ui");
        Ref<Node> root = Node::Create("UiRoot");
        root->SetRect({.sizeDelta = {1280, 720}});
        opened = Templates::Find("ShopPanel")->Copy(root)->Get<Shop>();
        Loop::Run(2);
    }
    void TearDown() override {
        Templates::Clear();
        Loop::Reset();
    }
};

TEST_F(UiTest, TapsReachWhatIsSeen) {
    EXPECT_EQ(Templates::Check().Count(), 0);
    Input::Tap("Ware2");
    Input::Tap("Sound");
    Input::Tap("Sound");
    Input::Tap("Grey");  // swallowed
    EXPECT_EQ(opened->log, "buy2 on off ");
    EXPECT_THROW(Input::Tap("Ware6"), Failure);  // scrolled out of sight
    Input::Swipe({640, 380}, {640, 600});
    Input::Tap("Ware6");
    EXPECT_EQ(opened->log, "buy2 on off buy6 ");  // a swipe over a button is no tap
    opened->volume->SetValue(.5f);
    opened->volume->SetValue(.5f);
    EXPECT_EQ(opened->log, "buy2 on off buy6 volume ");
    Input::Tap("Close");
    EXPECT_FALSE(opened);
}

TEST_F(UiTest, CoversAndGroupsBlock) {
    Ref<Node> cover = Node::Create("Cover", Node::FindActive("UiRoot"));
    cover->SetRect({.sizeDelta = {1280, 720}});
    cover->Add<Raycaster>();
    auto canvas = cover->Get<Canvas>();
    canvas->overrideSorting = true, canvas->order = 5;
    cover->Add<Image>()->color = {0, 0, 0, .5f};
    EXPECT_THROW(Input::Tap("Ware1"), Failure);
    canvas->order = -1;
    Input::Tap("Ware1");
    opened->node->Add<CanvasGroup>()->interactable = false;
    EXPECT_THROW(Input::Tap("Ware1"), Failure);
    EXPECT_EQ(opened->log, "buy1 ");
}

TEST_F(UiTest, ListenersRunAfterTheTemplatesAndMayCloseThePanel) {
    Ref<Button> button = Node::FindActive("Ware3")->Get<Button>();
    button->onClick.Add([this] { opened->log += "added ", opened->node->Destroy(); });
    button->onClick.Add([this] { opened->log += "second "; });
    std::string log;
    Ref<Shop> shop = opened;
    button->onClick.Add([&log, shop] { log = shop->log; });
    Input::Tap("Ware3");
    EXPECT_EQ(log, "buy3 added second ");
}

TEST_F(UiTest, FieldsTakeTextAndKeysWaitForAStep) {
    Ref<Node> node = Node::Create("NameField", opened->node);
    node->SetRect({.anchoredPosition = {0, 300}, .sizeDelta = {200, 50}});
    node->Add<Image>();
    auto field = node->Add<InputField>();
    field->limit = 3;
    Input::Tap("NameField");
    Input::Type("한글ab");
    EXPECT_EQ(field->text, "한글a");
    struct Jumper : Component {
        int jumps = 0, frames = 0;
        void OnFixed() override { jumps += Input::Pressed("Up"); }
        void OnFrame() override { frames += Input::Pressed("Up"); }
    };
    Input::Start();
    auto jumper = node->Add<Jumper>();
    for (int i = 0; i < 5; i++) Input::Press("Up");
    EXPECT_EQ(jumper->jumps, 5);
    EXPECT_EQ(jumper->frames, 5);
}

TEST_F(UiTest, IsSeenAsItIsOrdered) {
    SceneView::Capture("/tmp/ui_test.png");
    std::ifstream file("/tmp/ui_test.png", std::ios::binary);
    Picture shown = Picture::Decode(std::string{std::istreambuf_iterator<char>(file), {}});
    EXPECT_EQ(shown.At(5, 5), 0xff000000u);
    EXPECT_NE(shown.At(640, 400), 0xff000000u);
    Screen::Close();
}
