#include "game/Demo.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/core/Game.h"

namespace {

int pictures = 0;
std::string folder;

void Shoot(const std::string& name) {
    std::string number = std::to_string(++pictures);
    SceneView::Capture(folder + "/" + std::string(2 - std::min<std::size_t>(2, number.size()), '0') + number + " " +
                       name + ".png");
}

void WaitFor(const std::string& what, const std::function<bool()>& holds) {
    auto start = std::chrono::steady_clock::now();
    while (!holds()) {
        if (std::chrono::steady_clock::now() - start > std::chrono::seconds(60)) {
            Shoot("stuck");
            Fail("The game did not get to " + what + "; the last picture shows where it stands.");
        }
        Loop::Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));  // the servers need their time too
    }
}
void WaitToSee(const std::string& widget) {
    WaitFor(widget, [&] { return bool(Node::FindActive(widget)); });
    Loop::Run(20);
}
void Tap(const std::string& widget) {
    WaitToSee(widget);
    Input::Tap(widget);
}

void SignIn() {
    WaitToSee("Accept");
    Shoot("terms");
    Tap("m_Login_Toggle");
    Tap("Accept");
    Loop::Run(40);
    Shoot("title");
    Tap("tapToFadeIn");
    Tap("kakaoLoginBtn");
}

void MakeCharacter() {
    WaitFor("the characters", [] { return Scenes::Active() == "CharacterSelect" && !Node::FindActive("TitleRoot"); });
    Loop::Run(90);
    Shoot("characters");
    Tap("/UiRoot/Right");
    Tap("/UiRoot/Custom/Hair/Right");
    Tap("StartButton");
    Tap("nameField");
    Input::Type("Marigold");
    Shoot("name");
    Tap("OkButton");
}

}  // namespace

bool Demo::Play(const std::string& into) {
    folder = into;
    pictures = 0;
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    return Guard("Playing by itself", [] {
        SignIn();
        MakeCharacter();
        WaitFor("the loading scene", [] { return Scenes::Active() != "CharacterSelect"; });
        Loop::Run(60);
        Shoot("loading");
    });
}
