#include <SDL.h>
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/core/Updates.h"
#include "engine/data/Files.h"
#include "engine/draw/Screen.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/Layout.h"
#include "engine/ui/SceneView.h"
#include "engine/ui/ScrollView.h"
#include "engine/world/Shape.h"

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
    void Close() {
        node->Destroy();
        log += "close ";
    }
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
      img fill fill =bar nohit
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
    Input::Tap("Wares/Ware2");
    Input::Tap("Sound");
    Input::Tap("Sound");
    Input::Tap("Grey");  // it takes the tap, but does nothing
    EXPECT_EQ(opened->log, "buy2 on off ");
    EXPECT_THROW(Input::Tap("Ware6"), Failure);  // scrolled out of sight
    Input::Swipe({640, 380}, {640, 600});
    Input::Tap("Ware6");
    EXPECT_EQ(opened->log, "buy2 on off buy6 ");  // a swipe over a button is no tap
    opened->volume->SetValue(.5f);
    opened->volume->SetValue(.5f);
    EXPECT_EQ(opened->log, "buy2 on off buy6 volume ");
    opened->node->SetAnchoredPosition({640, 0});  // "Close" is now outside the picture, under the window's black band
    Input::TapAt(SceneView::MiddleOnScreen(*Node::FindActive("Close")));
    EXPECT_TRUE(opened);
    opened->node->SetAnchoredPosition({});
    Input::Tap("Close");
    EXPECT_FALSE(opened);
}

TEST_F(UiTest, ASliderShowsItsValueInTheFirstPicture) {
    Ref<Slider> volume = Templates::Find("ShopPanel")->Copy(opened->node->Parent())->Get<Shop>()->volume;
    volume->node->SetActive(false);
    volume->value = .25f;
    Loop::Run(2);
    auto show = [](Ref<Slider> hidden) -> Task {
        co_await NextFrame();
        hidden->node->SetActive(true);
    };
    opened->StartTask(show(volume));
    Loop::Run(1);
    ASSERT_TRUE(volume->node->Active());
    EXPECT_EQ(volume->fill->Rect().anchorMax.x, .25f);
}

TEST_F(UiTest, ADoubleTapIsForOneThingOnly) {
    using enum TouchEvent::Phase;
    Vec2 at = SceneView::MiddleOnScreen(*Node::FindActive("Ware1"));
    auto tap = [at](int frames) {
        Input::ProcessEvents({.touches = {{1, Begin, at}, {1, End, at}}});
        Loop::Run(frames);
    };
    tap(5);
    tap(0);
    tap(5);
    EXPECT_EQ(opened->log, "buy1 buy1 ") << "the third came before the second had any effect";
    auto closing = Node::FindActive("Window")->Add<Button>();  // lies below the wares
    int taps = 0;
    closing->onClick.Add([&] { taps++; });
    Node::FindActive("Ware1")->Get<Button>()->onClick.Add([&] { opened->list->node->SetActive(false); });
    Loop::Run(20);
    tap(5);
    tap(5);
    EXPECT_EQ(taps, 0) << "what the first one bared";
    Loop::Run(10);
    tap(1);
    EXPECT_EQ(taps, 1);
}

TEST_F(UiTest, AListRollsAsItWasThrown) {
    using enum TouchEvent::Phase;
    Ref<Node> content = opened->list->content;
    auto finger = [](std::vector<TouchEvent> moves, int frames = 1) {
        Input::ProcessEvents({.touches = std::move(moves)});
        Loop::Run(frames);
    };
    auto rolled = [&, start = content->AnchoredPosition()](int rests) {  // how far it goes on without the finger
        content->SetAnchoredPosition(start);
        finger({{1, Begin, {640, 380}}});
        for (float y = 390; y < 430; y += 10) finger({{1, Move, {640, y}}, {1, Move, {640, y + 5}}});
        if (rests) finger({}, rests);
        float at = content->AnchoredPosition().y;
        finger({{1, End, {640, 425}}}, 5);
        return content->AnchoredPosition().y - at;
    };
    EXPECT_GT(rolled(0), 20);
    EXPECT_LT(rolled(30), 1) << "the finger rested";
    rolled(0);
    finger({{1, Begin, SceneView::MiddleOnScreen(*Node::FindActive("Ware4"))}});
    float at = content->AnchoredPosition().y;
    Loop::Run(5);
    EXPECT_EQ(content->AnchoredPosition().y, at) << "a finger on one of its buttons holds it";
    finger({{1, End, SceneView::MiddleOnScreen(*Node::FindActive("Ware4"))}});
    EXPECT_EQ(opened->log, "") << "and does not press that one";
    opened->list->SetNormalizedPosition({0, 1});
    Input::Swipe({640, 380}, {640, 440}, 4);
    Loop::Run(20);  // until the list has reached its end
    Vec2 last = SceneView::MiddleOnScreen(*Node::FindActive("Ware6"));
    finger({{1, Begin, last}, {1, End, last}});
    EXPECT_EQ(opened->log, "buy6 ");
}

TEST_F(UiTest, AListIsAlsoDraggedByTheGapsBetweenItsRows) {
    auto place = [](const char* name) { return SceneView::MiddleOnScreen(*Node::FindActive(name)); };
    Vec2 gap = (place("Ware1") + place("Ware3")) * .5f;
    float before = opened->list->content->AnchoredPosition().y;
    Input::Swipe(gap, gap + Vec2{0, 60});
    EXPECT_GT(opened->list->content->AnchoredPosition().y, before + 30);
    Node::Create("Cover", opened->node)->SetRect({.sizeDelta = {1280, 720}});
    Node::FindActive("Cover")->Add<Image>();
    Loop::Run(100);  // until the list has stopped rolling
    before = opened->list->content->AnchoredPosition().y;
    Input::Swipe(gap, gap + Vec2{0, -60});
    EXPECT_EQ(opened->list->content->AnchoredPosition().y, before) << "something lies over it";
}

TEST_F(UiTest, CoversAndGroupsBlock) {
    Ref<Node> cover = Node::Create("Cover", Node::FindActive("UiRoot"));
    cover->SetRect({.sizeDelta = {1280, 720}});
    cover->Add<Raycaster>();
    auto canvas = cover->Get<Canvas>();
    canvas->overrideSorting = true;
    canvas->order = 5;
    cover->Add<Image>()->color = {0, 0, 0, .5f};
    EXPECT_THROW(Input::Tap("Ware1"), Failure);
    canvas->order = -1;
    Input::Tap("Ware1");
    opened->node->Add<CanvasGroup>()->interactable = false;
    EXPECT_THROW(Input::Tap("Ware1"), Failure);
    EXPECT_EQ(opened->log, "buy1 ");
    opened->node->Get<CanvasGroup>()->interactable = true;
    auto window = Node::Create("Window", opened->node)->Add<Image>();  // far from the button
    window->node->SetRect({.anchoredPosition = {600, -300}, .sizeDelta = {10, 10}});
    Input::Tap("Ware1");
    window->veil = {0, 0, 0, .5f};
    EXPECT_THROW(Input::Tap("Ware1"), Failure);
}

TEST_F(UiTest, ListenersRunAfterTheTemplatesAndMayCloseThePanel) {
    Ref<Button> button = Node::FindActive("Ware3")->Get<Button>();
    button->onClick.Add([this] {
        opened->log += "added ";
        opened->node->Destroy();
    });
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
    field->SetText("");
    Input::Type("a\nb");  // a pasted text
    EXPECT_EQ(field->text, "a b");
    struct Jumper : Component {
        int jumps = 0, frames = 0;
        void OnFixedStep() override { jumps += Input::Pressed("Up"); }
        void OnFrame() override { frames += Input::Pressed("Up"); }
    };
    auto jumper = node->Add<Jumper>();
    Input::Press("Up");  // while a text is typed, keys are not the game's
    EXPECT_TRUE(SDL_IsTextInputActive()) << "a phone shows its keyboard";
    Input::Press("Escape");
    EXPECT_FALSE(field->IsFocused() || SDL_IsTextInputActive());
    EXPECT_EQ(jumper->jumps + jumper->frames, 0);
    for (int i = 0; i < 5; i++) Input::Press("Up");
    Time::scale = 2.7f;  // several steps a frame
    for (int i = 0; i < 5; i++) Input::Press("Up", 3);
    EXPECT_EQ(jumper->jumps, 10);
    EXPECT_EQ(jumper->frames, 10);
}

TEST_F(UiTest, AllControlsOfTheTouchedNodeHearAFinger) {
    struct Listener : Control {
        std::string log;
        int HandledEvents() const override { return Down | Up | Click | Exit | Drag | Drop; }
        void OnDown(Pointer&) override { log += "down "; }
        void OnUp(Pointer&) override { log += "up "; }
        void OnClick(Pointer&) override { log += "click "; }
        void OnExit(Pointer&) override { log += "exit "; }
        void OnDragBegin(Pointer&) override { log += "begin "; }
        void OnDragEnd(Pointer&) override { log += "end "; }
        void OnDrop(Pointer& pointer) override { log += "drop:" + pointer.dragged->name + " "; }
        std::string Heard() { return std::exchange(log, ""); }
    };
    auto first = Node::FindActive("Ware1")->Add<Listener>(), second = Node::FindActive("Ware2")->Add<Listener>();
    Vec2 one = SceneView::MiddleOnScreen(*first->node), two = SceneView::MiddleOnScreen(*second->node);
    Input::Tap("Ware1");
    EXPECT_EQ(first->Heard(), "down up click exit ");
    EXPECT_EQ(opened->log, "buy1 ");  // its button hears the tap, too
    Input::Swipe(one, two);
    EXPECT_EQ(first->Heard(), "down begin exit up end ");
    EXPECT_EQ(second->Heard(), "drop:Ware1 ");

    // Two fingers; the panel is blocked while they are down, so that neither taps.
    using enum TouchEvent::Phase;
    Input::ProcessEvents({.touches = {{1, Begin, one}, {2, Begin, two}}});
    ASSERT_EQ(Input::TouchCount(), 2);
    EXPECT_EQ(Input::GetTouch(1).position, two);
    opened->node->Add<CanvasGroup>()->interactable = false;
    Input::ProcessEvents({.touches = {{1, End, one}, {2, End, two}}});
    EXPECT_EQ(first->Heard() + second->Heard(), "down up exit down up exit ");
    EXPECT_EQ(opened->log, "buy1 ");

    // A touch that begins and ends within one frame is seen as a begin, then as an end.
    Input::ProcessEvents({.touches = {{1, Begin, one}, {1, End, one}}});
    EXPECT_EQ(Input::GetTouch(0).phase, Begin);
    Input::ProcessEvents({});
    EXPECT_EQ(Input::GetTouch(0).phase, End);
    Input::ProcessEvents({});
    EXPECT_EQ(Input::TouchCount(), 0);
}

TEST_F(UiTest, NothingIsHeldAnyMoreOnceTheGameWasPutAside) {
    struct Stick : Control {
        bool isHeld = false;
        int HandledEvents() const override { return Down | Up; }
        void OnDown(Pointer&) override { isHeld = true; }
        void OnUp(Pointer&) override { isHeld = false; }
    };
    Screen::Open("test", true);
    Input::Start();
    auto stick = Node::FindActive("Ware1")->Add<Stick>();
    Vec2 thumb = SceneView::MiddleOnScreen(*stick->node);
    Input::ProcessEvents({.touches = {{1, TouchEvent::Phase::Begin, thumb}}, .keys = {{"Left", true}}});
    EXPECT_TRUE(stick->isHeld && Input::Held("Left"));
    SDL_Event minimised{.type = SDL_WINDOWEVENT};
    minimised.window.event = SDL_WINDOWEVENT_MINIMIZED;
    SDL_PushEvent(&minimised);
    Loop::Step();
    EXPECT_FALSE(stick->isHeld || Input::Held("Left"));
    EXPECT_EQ(opened->log, "") << "and nothing was tapped";
    Screen::Close();
}

TEST_F(UiTest, AKeyStandsForAFingerOnItsOwnWidgetOnly) {
    Input::BindKey("J", Node::FindActive("Ware1"));
    Input::Press("J");
    EXPECT_EQ(opened->log, "buy1 ");
    Input::ProcessEvents({.keys = {{"J", true}}});
    auto keyboard = TextPrompt::Open("Hi");  // opens while the key is held
    Input::ProcessEvents({.keys = {{"J", false}}, .text = "!"});
    Input::ProcessEvents({});
    EXPECT_EQ(Input::TouchCount(), 0);
    EXPECT_EQ(opened->log, "buy1 buy1 ");
    Input::Type("?");
    Input::ProcessEvents({.keys = {{"Return", true}}, .enter = true});
    EXPECT_TRUE(keyboard->done && !keyboard->cancelled);
    EXPECT_EQ(keyboard->text, "Hi!?");
    keyboard = TextPrompt::Open();
    Input::Press("Escape");
    EXPECT_TRUE(keyboard->cancelled && !keyboard->done);

    Ref<Node> cover = Node::Create("Cover", opened->node);
    cover->SetRect({.sizeDelta = {1280, 720}});
    cover->Add<Image>();
    cover->Add<Button>()->onClick.Add([] { FAIL() << "the key pressed what covers its widget"; });
    Input::Press("J");
    EXPECT_EQ(opened->log, "buy1 buy1 ");
}

TEST_F(UiTest, TheWorldTakesWhatNoPanelDoes) {
    Ref<Node> camera = Node::Create("Camera"), guide = Node::Create("Guide");
    camera->Add<Camera>()->size = 3.6f;  // 100 screen units are one world unit
    guide->SetPosition({-5, 0, 1});
    guide->Add<Shape>();
    auto wall = Node::Create("Wall")->Add<Shape>();  // nearer, but takes no touches
    wall->kind = Shape::Kind::Box;
    wall->size = {20, 20, 1};
    int taps = 0;
    guide->Add<Button>()->onClick.Add([&] { taps++; });
    Input::TapAt({140, 360});
    EXPECT_EQ(taps, 1);
    Ref<Node> guest = Node::Create("Guest");
    guest->SetPosition({-4.5f, 0, 1});  // came later, and is drawn over half of the guide
    guest->Add<Shape>();
    int guestsTaps = 0;
    guest->Add<Button>()->onClick.Add([&] { guestsTaps++; });
    Input::TapAt({165, 360});
    EXPECT_EQ(taps + 10 * guestsTaps, 11);
    guide->SetPosition({0, 0, 1});  // behind the shop
    Input::TapAt({640, 360});
    EXPECT_EQ(taps, 1);
}

TEST_F(UiTest, AListOpensWhereThereIsRoomAndClosesElsewhere) {
    Ref<Node> node = Node::Create("Boss", opened->node);
    node->SetRect({.anchoredPosition = {-540, -330}, .sizeDelta = {160, 40}});
    node->Add<Image>();
    auto list = node->Add<DropDown>();
    list->options = {"Argus", "Mara", "Tor"};
    int told = 0;
    list->onChanged.Add([&](int value) { told = told * 10 + value; });
    Input::Tap("Boss");
    Input::Tap(Node::FindActive("Options")->Child(2));
    Input::Tap("Boss");
    Input::Tap("Ware1");  // closes the list, and is a tap like any other
    EXPECT_FALSE(Node::FindActive("Options"));
    EXPECT_EQ(opened->log, "buy1 ");
    list->SetValue(2);  // no change, so no listener is called
    list->SetValue(0);
    EXPECT_EQ(told, 20);
    for (int i = 3; i < 12; i++) list->options.Add(std::to_string(i));  // more than there is room for on either side
    node->SetRect({.anchoredPosition = {-540, 40}, .sizeDelta = {160, 40}});
    for (int i : {11, 0}) {
        Input::Tap("Boss");
        Input::Tap(Node::FindActive("Options")->Child(i));
    }
    EXPECT_EQ(list->value, 0);
}

TEST_F(UiTest, WidgetsFitWhatTheyHoldWithoutADisplay) {
    auto make = [](const char* name, Ref<Node> parent) {
        Ref<Node> node = Node::Create(name, parent);
        node->SetRect({.sizeDelta = {10, 10}});
        return node;
    };
    Ref<Node> row = make("Row", opened->node), bubble = make("Bubble", row);
    make("Second", row);
    auto text = bubble->Add<Text>();
    text->text = "Hello";
    bubble->Add<Fitter>()->maxWidth = 200;
    row->Add<Row>();  // added after the layouts of its children
    row->Add<Fitter>();
    Loop::Step();
    EXPECT_EQ(bubble->Size().x, std::ceil(text->PreferredWidth()));
    EXPECT_EQ(row->Size().x, bubble->Size().x + 10);
    float line = bubble->Size().y;
    text->text = "Hello, and welcome to the village at the lantern wood";
    Loop::Step();
    EXPECT_EQ(bubble->Size().x, 200);
    EXPECT_GT(bubble->Size().y, 1.9f * line);
    EXPECT_EQ(row->Size().x, 210);
    bubble->SetActive(false);
    Loop::Step();
    EXPECT_EQ(row->Size().x, 10);
}

TEST_F(UiTest, AFewThingsStandInTheMiddleOfAGrid) {
    Ref<Node> node = Node::Create("Grid", opened->node);
    node->SetRect({.sizeDelta = {320, 230}});
    auto grid = node->Add<Grid>();
    grid->gap = 10;
    grid->from = LayoutGroup::Place::Middle;
    Ref<Node> things[4];
    for (auto& thing : things) {
        thing = Node::Create("Thing", node);
        thing->SetRect({});
    }
    Loop::Step();
    EXPECT_EQ(things[0]->AnchoredPosition(), (Vec2{50, -60}));
    EXPECT_EQ(things[3]->AnchoredPosition(), (Vec2{160, -170})) << "alone in its row";
}

TEST_F(UiTest, IsSeenAsItIsOrdered) {
    SceneView::Capture(Files::DataPath("ui_test.png"));
    std::ifstream file(Files::DataPath("ui_test.png"), std::ios::binary);
    Picture shown = Picture::Decode(std::string{std::istreambuf_iterator<char>(file), {}});
    EXPECT_EQ(shown.At(5, 5), 0xff000000u);
    EXPECT_NE(shown.At(640, 400), 0xff000000u);
    Screen::Close();
}

namespace {
struct Mark : Renderer {
    void Draw(Painter& painter, const Flat& place) override { painter.Rectangle(place, Bounds(), color); }
};
FIELDS(Mark, Renderer)
}  // namespace

TEST(SceneView, KeepsTheOrderInWhichAFirstLookWouldFindAll) {
    Node::Create("Camera")->Add<Camera>();
    std::vector<Ref<Node>> nodes;
    auto paint = [] {
        Painter painter;
        SceneView::Paint(painter);
        std::vector<std::uint32_t> colors;
        for (std::size_t i = 0; i < painter.vertices.size(); i += 4) colors.push_back(painter.vertices.data()[i].color);
        return colors;
    };
    for (int i = 0; i < 600; i++) {
        std::erase_if(nodes, [](auto& node) { return !node; });
        Ref<Node> one = nodes.empty() ? Ref<Node>() : nodes[std::size_t(Random(0, int(nodes.size()) - 1))];
        Ref<Node> other = one ? nodes[std::size_t(Random(0, int(nodes.size()) - 1))] : one;
        switch (one ? Random(0, 16) : 0) {
            default:
                nodes.push_back(Node::Create("Mark", Random(0, 2) ? Ref<Node>() : one));
                nodes.back()->Add<Mark>()->color = Color::Hex(0x100000u + unsigned(i));
                if (!Random(0, 4)) nodes.back()->Add<Canvas>()->inWorld = Random(0, 1);
                if (!Random(0, 99)) nodes.back()->Add<Camera>()->background = nodes.back()->Get<Mark>()->color;
                break;
            case 1:
                one->Destroy();
                break;
            case 2:
                one->SetActive(!one->IsActiveIgnoringParents());
                break;
            case 3:
                one->SetSiblingIndex(Random(0, 5));
                break;
            case 4:
                one->Get<Mark>()->order = Random(-1, 1);
                break;
            case 5:
                one->SetLocalPosition({0, 0, float(Random(-1, 1))});
                break;
            case 6:
                if (auto canvas = one->Get<Canvas>()) canvas->overrideSorting = !canvas->overrideSorting;
                break;
            case 7:
                one->MarkDrawnSeparately();
                break;
            case 8:
                one->SetParent({});
                break;
            case 9:
                for (Ref<Node> at = other; at; at = at->Parent())
                    if (at == one) other = {};
                if (other) one->SetParent(other);
                break;
            case 10:
                if (!Random(0, 3)) one->DestroyNow();
                break;
            case 11:
                if (!Random(0, 3)) one->KeepAcrossScenes();
                break;
        }
        if (Random(0, 2)) continue;
        auto roots = Scenes::Roots();
        auto before = [](auto& a, auto& b) { return Updates::DrawOrder(*a) < Updates::DrawOrder(*b); };
        ASSERT_TRUE(std::is_sorted(roots.begin(), roots.end(), before)) << "after step " << i;
        auto kept = paint();
        Updates::allDrawingChanged = true;
        ASSERT_EQ(kept, paint()) << "after step " << i;
        if (!Random(0, 3)) Loop::Step();
    }
    EXPECT_GT(paint().size(), 50u);
    Loop::Reset();
}

TEST(SceneView, DrawsANodeAsideWithAllBelowIt) {
    Node::Create("Camera")->Add<Camera>()->background = Clear;
    Ref<Node> fighter = Node::Create("Fighter", Node::Create("Field"));
    Ref<Node> weapon = Node::Create("Weapon", fighter);
    Ref<Node> bar = Node::Create("Bar", fighter);
    Ref<Node> health = Node::Create("Health", bar);
    fighter->MarkDrawnSeparately();
    weapon->Add<Mark>();
    health->Add<Mark>();
    bar->Add<Canvas>()->inWorld = true;
    auto corners = [] {
        Painter painter;
        SceneView::Paint(painter);
        std::vector<float> all;
        for (std::size_t i = 0; i < painter.vertices.size(); i += 4) all.push_back(painter.vertices.data()[i].x);
        return all;
    };
    auto before = corners();
    float wasAt = SceneView::NodeToScreenTransform(*health).x;
    fighter->drawnAside = {2, 0};
    auto after = corners();
    float moved = SceneView::NodeToScreenTransform(*health).x - wasAt;
    EXPECT_GT(moved, 1);
    ASSERT_EQ(after.size(), 2u);
    for (std::size_t i = 0; i < 2; i++) EXPECT_NEAR(after[i] - before[i], moved, .01f);
    EXPECT_EQ(weapon->Position(), Vec3());
    EXPECT_EQ(weapon->DrawnPosition(), Vec3(2, 0));
    Loop::Reset();
}

TEST_F(UiTest, WhatWasDrawnAheadIsThereAtOnce) {
    Screen::Open("test", true);
    Ref<Node> box = Node::Create("Box", opened->node->Parent());
    box->SetRect({.sizeDelta = {300, 100}});
    box->SetActive(false);  // switched off, as objects in a pool are
    auto word = box->Add<Text>();
    word->text = "Qxzj";
    word->size = 61;
    auto figure = box->Add<SkeletonAnimation>();
    figure->skeleton = "Unseen Wolf";
    Painter painter;
    painter.SetView(Screen::UnitsToPixelsTransform());
    auto paint = [&] {
        painter.Clear();
        NewArt::SetTimeLimit(1e-6);  // time for one picture
        SceneView::Paint(painter);
        return !NewArt::HasSkippedArt();
    };
    while (!paint()) {
    }
    int steps = 0;
    while (!SceneView::PreloadArt(*box) && steps < 99) steps++;
    EXPECT_LT(steps, 99);
    box->SetActive(true);
    EXPECT_TRUE(paint());
    NewArt::SetTimeLimit(0);
    Screen::Close();
}
