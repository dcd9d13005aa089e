// The example of engine/README.md, word for word.
#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"

using namespace engine;

class GreetingScreen : public Component {
public:
    Ref<Text> greeting;
    int waves = 0;

    void Wave() { StartTask(WaveBack()); }

private:
    Task WaveBack() {
        greeting->text = "You wave.";
        co_await Seconds(1);
        greeting->text = "They wave back " + std::to_string(++waves) + " times.";
    }
};
FIELDS(GreetingScreen, Component, greeting)
CALLS(GreetingScreen, Wave)

TEST(Example, TheScreenOfTheReadmeWorks) {
    std::string folder = Files::ContentFolder() + "/../engine/";
    std::string page = Files::Read(folder + "README.md").value(),
                source = Files::Read(folder + "template/Example_test.cpp").value();
    List<std::string> pieces;
    for (std::size_t at = 0; (at = page.find("```", at)) != page.npos;) {
        std::size_t start = page.find('\n', at) + 1, end = page.find("```", start);
        pieces.Add(page.substr(start, end - start));
        at = end + 3;
    }
    ASSERT_EQ(pieces.Count(), 3);
    for (int i : {1, 2})
        EXPECT_NE(source.find(pieces[i]), source.npos) << "the page and this file differ:\n" << pieces[i];

    Loop::Reset();
    Templates::Read(pieces[0], "README.md");
    EXPECT_EQ(Templates::Check(), List<std::string>());
    Ref<Node> root = Node::Create("UiRoot");
    root->SetRect({.sizeDelta = {1280, 720}});
    root->Add<Raycaster>();
    Ref<Node> panel = Templates::Find("GreetingPanel")->Copy(root);
    Input::Tap("Wave");
    Loop::RunUntil([&] { return panel->Get<GreetingScreen>()->waves == 1; }, 2);
    EXPECT_EQ(panel->Get<GreetingScreen>()->greeting->text, "They wave back 1 times.");
    Templates::Clear();
}
