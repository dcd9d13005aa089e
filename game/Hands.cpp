#include "game/Hands.h"

#include <chrono>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/data/Settings.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/Game.h"
#include "game/core/runtime/CustomUtility.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Stage.h"
#include "game/flow/hub/Greetings.h"
#include "game/net/Ask.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

namespace Hands {

struct WaitTimer {
    std::chrono::steady_clock::time_point start = std::chrono::steady_clock::now();
    int frames = 0;  // frames count, too, because a busy machine draws fewer of them in the same time
    bool IsLongerThan(double seconds) {
        std::chrono::duration<double> waited = std::chrono::steady_clock::now() - start;
        return ++frames > seconds * Loop::minFramesPerSecondOfWaiting && waited.count() > seconds;
    }
};
static std::string DescribeProblems() {
    std::string first = error ? error() : "", trouble = first.empty() ? "" : " Before that: " + first;
    if (!first.empty() && !first.ends_with('.')) trouble += '.';
    if (UIScreenManager::isInstance())
        for (std::string panel : {"DynamicErrorPanel", "DynamicYesPopUpPanel"})
            if (UIScreenManager::Instance()->IsVisible(panel))
                if (auto message = Node::FindActive(panel + "/messageLabel"))
                    trouble += " This message is still open: \"" + message->Get<Text>()->text + "\".";
    return trouble;
}

// Saves a picture of where the game is stuck, and fails with all that may explain it.
[[noreturn]] static void FailToReach(const std::string& description, const std::string& problems, Line caller) {
    if (!picture.empty()) SceneView::Capture(picture);
    std::string message = caller.file_name() + (":" + std::to_string(caller.line()));
    message += ": The game never reached " + description + "." + problems;
    if (!lastRefusedRequest.empty()) message += " The last refusal: " + lastRefusedRequest + ".";
    if (!picture.empty()) message += " Screenshot: " + picture;
    if (!lastAnswer.empty()) message += "\nThe last answer was " + lastAnswer;
    Fail(message);
}

void WaitFor(const std::string& description, const std::function<bool()>& condition, Line caller) {
    constexpr double longestProblem = 5;  // seconds; after that, waiting longer would not help
    WaitTimer sinceStart, sinceProblemsChanged;
    std::string problems;
    while (!condition()) {
        if (Loop::HasQuit()) Fail("The game was closed before it reached " + description + ".");
        if (std::string now = DescribeProblems(); now != problems) {
            problems = now;
            sinceProblemsChanged = {};
        }
        const bool isTooLate = sinceStart.IsLongerThan(patience);
        if (isTooLate || (!problems.empty() && sinceProblemsChanged.IsLongerThan(longestProblem)))
            FailToReach(description, problems, caller);
        Loop::Step();
        std::this_thread::sleep_for(std::chrono::microseconds(500));  // the servers need their time too
    }
}
void WaitForScene(const std::string& name, Line caller) {
    WaitFor(
        "the scene " + name, [&] { return Scenes::Active() == name; }, caller);
    Loop::Run(2);
}
// Looks for open requests, too, because a panel that is at work may be waiting for the player instead of an answer.
static bool IsWaitingForAnswer() {
    bool asks = UIScreenManager::working && !CustomUtility::g_setURL.empty();
    return asks || Node::FindActive("LoadingWindowPanel2");
}
void WaitForAnswers() {
    // Number of frames without an open request after which no further one is expected: one request may follow another.
    constexpr int atEase = 20;
    Loop::Run(atEase);
    if (!IsWaitingForAnswer()) return;
    int free = 0;
    auto isAtEase = [&] {
        free = IsWaitingForAnswer() ? 0 : free + 1;
        return free > atEase;
    };
    Loop::RunUntil(isAtEase, 10);
}
void WaitToSee(const std::string& widget, Line caller) {
    WaitFor(
        widget, [&] { return bool(Node::FindActive(widget)); }, caller);
    if (widget.starts_with("LoadingWindow"))
        Loop::Run(20);
    else
        WaitForAnswers();
}
void Tap(const std::string& widget, Line caller) {
    WaitToSee(widget, caller);
    Input::Tap(widget);
}
void WaitForWave(Line caller) {
    auto hasMonsters = [] {
        auto stage = GeneratorParent::forestGenerator;
        return stage && !stage->AllEnemyPool.empty();
    };
    WaitFor("the first wave", hasMonsters, caller);
}

void RestartGame() {
    // A new process has no open requests.
    CancelRequests();
    WWWUtility::AbandonOpenRequests();
    Settings::Reload();
    GameInformation::IsAgreementDone = GameInformation::setUp_CharacterSelect = false;
    GameInformation::isExitSelect = GameInformation::isLogout = GameInformation::isCharSelect = false;
    GameInformation::loginType = GameInformation::LoginType::Guest;
    GameInformation::userUniqueID.clear();
    GameInformation::toCooperativeLobby = false;
    GameInformation::CharacterPlayer = 0;
    RoomClient::Game().Disconnect();
    Scenes::Load("TitleScreenVersion2");
    // At once: for another frame, the old scene would ask the server without its account.
    if (!Scenes::Active().empty()) Scenes::Change();
}
void SignInAsGuest() {
    Greetings::isEnabled = false;
    WaitToSee("tapToFadeIn");
    if (Node::FindActive("Comic")) Tap("Comic");
    if (Node::FindActive("Accept")) {
        Tap("m_Login_Toggle");
        Tap("Accept");
    }
    Tap("tapToFadeIn");
    Loop::Run(2);
    if (Node::FindActive("kakaoLoginBtn")) Tap("kakaoLoginBtn");
    WaitForCharacterSelect();
}
void WaitForCharacterSelect() {
    WaitFor("the characters", [] { return !Node::FindActive("TitleRoot"); });
    Loop::Run(70);
}

void MakeCharacter(const std::string& name) {
    Tap("StartButton");
    Tap("nameField");
    Input::Type(name);
    Tap("OkButton");
}

}  // namespace Hands
