// ListScreen, with a server script of its own: tabs, rows, buttons in rows, slow answers and refusals.
#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/ScrollView.h"
#include "game/core/records/AnswerFields.h"
#include "game/items/ListScreen.h"
#include "game/net/Ask.h"
#include "game/ui/UIScreenManager.h"
#include "tests/Playing.h"

using namespace Hands;
using sandbox::Fault;

namespace sandbox {
// Lists lanterns, and lights one of them. Requests for shelf 2 are refused.
SCRIPT("Tests/Lanterns", "anyName") {
    int shelf = call.Number("shelf");
    if (shelf == 2) call.Refuse(-36);
    static std::set<int> lit;
    if (int one = call.Number("light")) lit.insert(one);
    for (int i = 0; i < (shelf ? 0 : 40); i++) {
        Json row;
        row["name"] = "<b>" + std::to_string(i);
        row["lit"] = int(lit.contains(i));
        call.answer["list"].Add(std::move(row));
    }
    call.answer["gem"] = 77;
    call.answer["stamina"] = "12";
}
}  // namespace sandbox

namespace {
struct Lantern {
    int number = 0;
    std::string name;
    bool isLit = false;
};
constexpr AnswerField<Lantern> fields[] = {{"name", &Lantern::name}, {"lit", &Lantern::isLit}};
struct LanternScreen : ListScreen {
    static inline std::map<int, List<Lantern>> shelves;
    static TaskOf<Answer> Get(int shelf, int light = 0) {
        return Ask({.script = "Tests/Lanterns",
                    .root = nullptr,
                    .form = {{"shelf", std::to_string(shelf)}, {"light", std::to_string(light)}},
                    .words = {{-36, "That shelf is locked."}},
                    .take = [shelf](const JSONNode& data) {
                        shelves[shelf].clear();
                        JSONNode list = data["list"];
                        for (int i = 0; i < list.Count(); i++)
                            ReadFields(shelves[shelf].emplace_back(Lantern{i}), list[i], fields);
                    }});
    }
    TaskOf<bool> Load(int shelf) override { co_return bool(co_await Get(shelf)); }
    Task Light(int number) {
        if (co_await Get(0, number)) co_await Reload();
    }
    void Redraw() override {
        rows->Show(shelves[tab], [this](ListRow& row, const Lantern& one) {
            row.Say("Name", one.name);
            if (one.isLit) {
                row.Show("Flame", true);
                row.OnTap("Light", {});
            }
            if (!one.isLit) row.OnTap("Light", [this, one] { StartTask(Work(Light(one.number))); });
        });
    }
};
FIELDS(LanternScreen, ListScreen)

constexpr const char* panel = R"(
panel LanternsPanel popup +LanternScreen
  .isModal true
  img Window 1000x640 =window
    use CloseButton >OnBackButtonClick
    row tabs t 800x64 0,-70 gap=8
      use ListTab n=0 t="Lanterns"
      use ListTab n=1 t="Empty"
      use ListTab n=2 t="Locked"
    use RecordList w=900 h=420 empty="Nobody has hung one up." 0,-60
      img Lantern 880x84 =window_GrayEdge
        text Name l 300x60 24,0 left
        img Flame 40x40 =gear off
        btn Light r 180x64 -12,0 =button_Blue
          text Text "Light it" fill
)";
}  // namespace

struct Lists : Playing {
    Ref<LanternScreen> Open() {
        Play();
        Templates::Read(panel, "lanterns.ui");
        LanternScreen::shelves.clear();
        return UIScreenManager::Instance()->Show("LanternsPanel").As<LanternScreen>();
    }
    static Ref<Node> In(int row, const char* widget) {
        Ref<Node> found = Node::FindActive("Row" + std::to_string(row));
        return found ? found->FindInTree(widget) : Ref<Node>();
    }
    static std::string Chosen(LanternScreen& screen) {
        for (auto& tab : screen.tabs)
            if (tab->node->Get<Image>()->sprite.Name() == "button_Selected") return tab->node->name;
        return "";
    }
};

TEST_F(Lists, ATabIsLoadedDrawnAndClaimedFrom) {
    auto screen = Open();
    Loop::Run(1);
    EXPECT_FALSE(screen->rows->emptyText->Active()) << "nothing is known yet";
    WaitToSee("Row0");
    EXPECT_EQ(In(1, "Name")->Get<Text>()->text, "<b>1");
    EXPECT_FALSE(In(1, "Name")->Get<Text>()->rich);
    EXPECT_EQ(GameInformation::PlayerGem(), 77);
    EXPECT_EQ(GameInformation::PlayerStamina, 12);
    EXPECT_LT(screen->rows->node->Get<ScrollView>()->content->ChildCount(), 9) << "only those that are seen";
    EXPECT_TRUE(screen->rows->node->Get<ScrollView>()->more->Active()) << "many lie below";

    Input::Tap(In(1, "Light"));
    WaitFor("its flame", [] { return In(1, "Flame")->Active(); });
    EXPECT_FALSE(In(1, "Light")->Get<Button>()->interactable);
    EXPECT_FALSE(In(0, "Flame")->Active());

    screen->rows->Reveal(39);  // the same row widgets now show other records
    Loop::Run(2);
    EXPECT_EQ(In(39, "Name")->Get<Text>()->text, "<b>39");
    for (int i = 35; i < 40; i++) EXPECT_FALSE(In(i, "Flame")->Active()) << i;
    EXPECT_FALSE(Node::FindActive("Row1") || screen->rows->node->Get<ScrollView>()->more->Active());
}

TEST_F(Lists, AWindowIsAsSmallAsItsRecordsAndGrowsAgain) {
    auto screen = Open();
    WaitToSee("Row0");
    auto& rows = *screen->rows;
    rows.fitsWindow = true;
    float whole = rows.node->Parent()->Size().y;
    auto heightFor = [&](int records) {
        rows.Show(List<int>(std::size_t(records)), [](ListRow&, int) {});
        return rows.node->Parent()->Size().y;
    };
    constexpr float list = 420, row = 92;
    for (int times = 0; times < 2; times++) {
        EXPECT_EQ(heightFor(2), whole - list + 2 * row);
        EXPECT_EQ(heightFor(40), whole);
    }
}

TEST_F(Lists, TheLastTabWinsAndARefusedOneIsLeft) {
    auto screen = Open();
    screen->Choose(1);  // code that opens the panel may choose the tab, too
    WaitFor("the empty shelf", [&] { return screen->rows->emptyText->Active(); });
    EXPECT_EQ(servers.game.asked["Tests/Lanterns"], 1);
    servers.game.injectedFaults = {{"Tests/Lanterns", Fault::Slow}};
    screen->Choose(1);
    screen->Choose(2);
    screen->Choose(0);
    WaitToSee("Row0");
    EXPECT_EQ(Chosen(*screen), "Tab0");
    EXPECT_EQ(servers.game.asked["Tests/Lanterns"], 3);
    Input::Tap("Tab2");
    WaitToSee("messageLabel");
    EXPECT_EQ(Message(), "That shelf is locked.");
    Input::Tap("OkayButton");
    EXPECT_EQ(Chosen(*screen), "Tab0");
    EXPECT_TRUE(Node::FindActive("Row0"));
    errors.clear();
}

TEST_F(Lists, ATapDoesWhatTheRowSaidWhenTheFingerWentDown) {
    auto screen = Open();
    WaitToSee("Row0");
    int tapped = -1;
    auto show = [&](int from) {
        screen->rows->Show(List<int>{from, from + 1},
                           [&](ListRow& row, int one) { row.OnTap("Light", [&tapped, one] { tapped = one; }); });
    };
    show(10);
    Ref<Node> button = In(0, "Light");
    Pointer finger;
    for (auto& control : button->GetAll<Control>()) control->OnDown(finger);
    show(20);
    button->Get<Button>()->OnClick(finger);
    EXPECT_EQ(tapped, 10);
    Input::Tap(In(0, "Light"));
    EXPECT_EQ(tapped, 20);
}
