#include "engine/template/Templates.h"

#include <gtest/gtest.h>

#include "engine/core/Action.h"
#include "engine/core/Loop.h"

using namespace engine;

namespace {
struct Lamp : Component {  // the widget of these tests
    std::string text;
    Color color;
    float size = 0;
    std::vector<Action> actions;
};
FIELDS(Lamp, Component, text, color, size, actions)

struct LampRow : Component {
    List<Ref<Lamp>> lamps;
    Ref<Node> frame;
    Ref<Lamp> main, extra;
    int count = 0, tapped = -1;
    void OnTap(int which) { tapped = which; }
};
FIELDS(LampRow, Component, lamps, frame, main, extra, count)
CALLS(LampRow, OnTap)

constexpr auto shared = R"(
color gold #FFCC00
style big size=40 color=gold
def Light(t,k=0)
  node Light$k 50x20 +Lamp "$t" big >OnTap($k)
    slot
)";
}  // namespace

struct TemplateTest : testing::Test {
    void SetUp() override { Templates::Read(shared, "shared.ui"); }
    void TearDown() override {
        Templates::Clear();
        Loop::Reset();
    }
};

TEST_F(TemplateTest, BuildsWhatItSays) {
    Templates::Read(R"(
panel LampPanel +LampRow    # a comment
  .count 7
  opt extra
  node frame fill:10,20,30,40
    node Row top:64 @lamps*
      use Light t="Left one" size=12
      use Light t=Right k=1
        node Inner off
  node main tl 5,-6 30x40 +Lamp
)",
                    "lamp.ui");
    Ref<Node> panel = Templates::Find("LampPanel")->Copy();
    Ref<LampRow> row = panel->Get<LampRow>();
    ASSERT_EQ(row->lamps.Count(), 2);
    EXPECT_EQ(row->count, 7);
    EXPECT_EQ(row->lamps[0]->text, "Left one");
    EXPECT_EQ(row->lamps[0]->size, 12);
    EXPECT_EQ(row->lamps[1]->size, 40);
    EXPECT_EQ(row->lamps[1]->color, Color::Hex(0xFFCC00));
    EXPECT_EQ(row->frame, panel->Child(0));
    EXPECT_EQ(row->main->node->Rect().pivot, (Vec2{0, 1}));
    EXPECT_FALSE(panel->Find("frame/Row/Light1/Inner")->IsActiveIgnoringParents());
    RunActions(row->lamps[1]->actions);
    EXPECT_EQ(row->tapped, 1);
    EXPECT_EQ(Templates::Check().Count(), 0);
}

TEST_F(TemplateTest, SaysWhatIsWrongWithFileAndLine) {
    struct {
        const char *text, *error;
    } cases[] = {
        {"panel P\n  lamp A", "t.ui:2: there is no kind \"lamp\""},
        {"panel P +Lampe", "t.ui:1: there is no component class Lampe"},
        {"panel P +Lamp\n  .size big", "t.ui:2: \"big\" does not fit the field size"},
        {"panel P\n  node A sise=4", "t.ui:2: A has no field \"sise\""},
        {"panel P +LampRow\n  opt lamps main extra", "t.ui:1: LampRow.frame is bound to nothing"},
        {"panel P +LampRow\n  opt lamps main extra\n  node A @frame\n  node B @frame", "t.ui:4: frame is bound twice"},
        {"panel P +LampRow\n  opt lamps extra frame\n  node A @main", "t.ui:3: A does not fit the field main"},
        {"panel P +LampRow +Lamp\n  opt lamps extra frame main\n  node A +Lamp >OnTap(\"x\")",
         "t.ui:3: the arguments do not fit OnTap(\"x\")"},
        {"panel P +Lamp >Fly", "t.ui:1: nothing lists an operation Fly"},
        {"panel P +Lamp >Say(\"a\\\",b,\")", "t.ui:1: nothing lists an operation Say(\"a\",b,\")"},
        {"panel P\n  use Light t=A >Fly", "t.ui:2 in shared.ui:5: nothing lists an operation Fly"},
        {"panel P\n  node A layer=ghosts", "t.ui:2: no file names a layer ghosts"},
        {"def Full\n  node A\npanel P\n  use Full\n    node B", "t.ui:5: the def Full has no slot for this"},
        {"panel P\n  use Nothing", "t.ui:2: there is no def \"Nothing\""},
        {"def Twins\n  use Twins\n  use Twins\npanel P\n  use Twins", "t.ui:2: this def uses itself"},
        {"style round round\npanel P round", "t.ui:2: the style round uses itself"},
    };
    for (auto& [text, error] : cases) {
        Templates::Read(text, "t.ui");
        auto errors = Templates::Check();
        EXPECT_TRUE(errors.Contains(error)) << text << "\n  gave: " << (errors.empty() ? "nothing" : errors[0]);
    }
    Templates::Read("def Shade\n  node A", "first.ui");
    Templates::Read("def Shade\n  node B", "second.ui");
    EXPECT_TRUE(Templates::Check().Contains("second.ui:1: first.ui:1 has defined Shade already"));
    EXPECT_THROW(Templates::Read("panel P\n     node A", "t.ui"), Failure);
    EXPECT_THROW(Templates::Read("panel P \"open", "t.ui"), Failure);
}

TEST_F(TemplateTest, ScenesBecomeRootsThatKnowEachOther) {
    struct Seeker : Component {
        bool found = false;
        void OnCreated() override { found = bool(Node::FindActive("Later")); }
    };
    static bool listed = false;
    if (!listed) {
        listed = true;
        classInfo<Seeker>.base = &classInfo<Component>;
        detail::Register(classInfo<Seeker>);
    }
    Templates::Read("scene Lobby\n  obj First 1,2,3 tag=Player +Seeker\n  obj Later", "t.ui");
    Scenes::SetBuilder(Templates::BuildScene);
    Scenes::Load("Lobby");
    Loop::Run(1);
    EXPECT_EQ(Scenes::Roots().Count(), 2);
    EXPECT_EQ(Node::FindTagged("Player")->Position(), Vec3(1, 2, 3));
    EXPECT_TRUE(Node::FindActive("First")->Get<Seeker>()->found);
}
