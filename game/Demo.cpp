#include "game/Demo.h"

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/core/Game.h"

using namespace Hands;

static int pictures = 0;
static std::string folder;

static void Shoot(const std::string& name) {
    std::string number = std::to_string(++pictures);
    SceneView::Capture(folder + "/" + (number.size() < 2 ? "0" : "") + number + "-" + name + ".png");
}

bool Demo::Play(const std::string& into) {
    folder = into;
    pictures = 0;
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    onStuck = [] { Shoot("stuck"); };
    return Guard("Playing by itself", [] {
        WaitToSee("Accept");
        Shoot("terms");
        Tap("m_Login_Toggle");
        Tap("Accept");
        Loop::Run(40);
        Shoot("title");
        SignInAsGuest();
        Tap("/UiRoot/Right");
        Tap("/UiRoot/Custom/Hair/Right");
        Loop::Run(30);
        Shoot("characters");
        MakeCharacter("Marigold");
        WaitForScene("LoadingScreen");
        Loop::Run(90);
        Shoot("loading");
        WaitFor("the own character in the village", [] { return bool(Node::FindTagged("Player")); });
        Loop::Run(60);
        Input::Press("Left", 50);
        Shoot("village");
        Tap("showHUDToggle");
        Loop::Run(10);
        Shoot("menu");
    });
}
