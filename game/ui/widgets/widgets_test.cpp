#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Controls.h"
#include "game/ui/older/ScreenFitting.h"
#include "game/ui/older/Steppers.h"
#include "game/ui/widgets/ItemCountChangeButton.h"
#include "game/ui/widgets/SmallWidgets.h"

struct Widgets : testing::Test {
    void TearDown() override { Loop::Reset(); }
};

TEST_F(Widgets, AHeldCountButtonGoesFaster) {
    Ref<Node> node = Node::Create();
    node->SetRect({});
    auto plus = node->Add<ItemCountChangeButton>();
    auto number = plus->targetText = Node::Create()->Add<Text>();
    Pointer finger;
    struct {
        int from, by, to;
    } taps[] = {{1, -1, 10}, {10, 1, 10}, {2, -5, 1}, {9, 4, 10}, {4, 1, 5}};
    int over = 0, told = 0;
    plus->CountChangeAction = [&](int count) { told = count; };
    plus->MaxCountOverAction = [&] { over++; };
    for (auto& tap : taps) {
        plus->SetMaxMinCount(10, 1);
        plus->basicCondition = {tap.by, 10, 10};
        number->text = std::to_string(tap.from);
        plus->OnDown(finger);
        plus->OnUp(finger);
        EXPECT_EQ(number->text, std::to_string(tap.to)) << tap.from << " by " << tap.by;
    }
    EXPECT_EQ(over, 1);
    EXPECT_EQ(told, 5);

    plus->SetMaxMinCount(1000, 1);
    plus->basicCondition = {1, .2f, 1};
    plus->conditions = {{10, .1f, 99}};
    number->text = "1";
    plus->OnDown(finger);
    Loop::Run(60);
    int slow = std::stoi(number->text);
    EXPECT_NEAR(slow, 6, 1);
    Loop::Run(60);
    EXPECT_GE(std::stoi(number->text), slow + 70);
    plus->OnUp(finger);
    std::string last = number->text;
    Loop::Run(60);
    EXPECT_EQ(number->text, last);
}

TEST_F(Widgets, SteppersEndAfterSoManySteps) {
    auto text = Node::Create()->Add<Text>();
    auto gradient = Node::Create()->Add<Gradient>();
    auto& alpha = AlphaTweener::Instance();
    auto& scale = ScaleTweener::Instance();
    struct {
        std::function<void()> begin, step;
        bool& hide;
        int steps;
    } cases[] = {
        {[&] {
             text->color = {1, 0, 0, 1};
         },
         [&] { alpha.TweenTextAlphaToZero(*text); }, alpha.isHide, 20},
        {[&] { alpha.SetTextAlphaToZero(*text); }, [&] { alpha.TweenTextAlphaToOne(*text); }, alpha.isHide, 20},
        {[] {}, [&] { alpha.TweenGradientAlphaToZero(*gradient); }, alpha.isHide, 20},
        {[&] { scale.SetTextScaleToInitial(*text); }, [&] { scale.TweenTextScaleToZero(*text); }, scale.isHide, 8},
        {[&] { text->node->SetLocalScale({}); }, [&] { scale.TweenTextScaleToOriginal(*text); }, scale.isHide, 1}};
    for (auto& one : cases) {
        one.begin();
        one.hide = false;
        int steps = 0;
        while (!one.hide && steps < 99) {
            one.step();
            steps++;
        }
        EXPECT_EQ(steps, one.steps) << "case " << &one - cases;
    }
    EXPECT_EQ(text->color.g, 1);  // the first step makes it white
}

TEST_F(Widgets, ScreensOfAnyShapeAreFitted) {
    struct {
        Vec2 screen;
        Box camera, main, side;
        float wide, down;
    } cases[] = {{{2400, 1080}, {.1f, 0, .9f, 1}, {.1f, 0, .9f, 1}, {.9f, 0, 1, 1}, 1.3888889f, .72f},
                 {{1024, 768}, {0, .125f, 1, .875f}, {-1.f / 6, 0, 7.f / 6, 1}, {7.f / 6, 0, 1, 1}, .8333333f, 1.2f},
                 {{1920, 1080}, {0, 0, 1, 1}, {0, 0, 1, 1}, {1, 0, 1, 1}, 1.1111111f, .9f}};
    auto near = [](const Box& a, const Box& b) {
        return std::max({std::fabs(a.left - b.left), std::fabs(a.bottom - b.bottom), std::fabs(a.right - b.right),
                         std::fabs(a.top - b.top)}) < 1e-5f;
    };
    for (auto& one : cases) {
        auto camera = Node::Create()->Add<Camera>();
        camera->node->Add<CameraResolution>()->RescaleCamera(one.screen);
        EXPECT_TRUE(near(camera->viewport, one.camera)) << one.screen.x;
        auto title = camera->node->Add<CameraResolution_Title>();
        camera->viewport = {0, 0, 1, 1};
        title->main = true;
        title->Fit(one.screen);
        EXPECT_TRUE(near(camera->viewport, one.main)) << one.screen.x;
        title->main = false;
        title->Fit(one.screen);
        EXPECT_TRUE(near(camera->viewport, one.side)) << one.screen.x;

        auto wide = Node::Create()->Add<PopUp_FitScreen>();
        wide->panelPopUp = wide->node;
        wide->Fit(one.screen);
        EXPECT_NEAR(wide->node->LocalScale().x, one.wide, 1e-6);
        auto down = Node::Create()->Add<Loading_FitScreen>();
        down->panelLoading = down->node;
        down->Fit(one.screen);
        EXPECT_NEAR(down->node->LocalScale().y, one.down, 1e-6);
    }
}
