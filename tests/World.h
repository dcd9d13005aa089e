// The game and its servers in one process, from the first frame on.
#pragma once
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/core/Loop.h"
#include "engine/core/Time.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/data/Settings.h"
#include "engine/net/rooms/RoomClient.h"
#include "engine/template/Templates.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/ui/SceneView.h"
#include "game/Hands.h"
#include "game/Start.h"
#include "game/battle/rules/Here.h"
#include "game/core/Game.h"
#include "game/core/Settings.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/text/Localization.h"
#include "game/net/Ask.h"
#include "game/ui/Connecting.h"
#include "sandbox/Protocol.h"
#include "sandbox/Sandbox.h"

struct World : testing::Test {
    sandbox::Sandbox servers{""};
    int poll = 0;
    LogWatcher before;
    List<std::string> errors;  // error lines of the log; a test that expects some clears them

    World() { sandbox::Protocol::isStrict = true; }
    ~World() override { sandbox::Protocol::isStrict = false; }

    void SetUp() override {
        std::string folder = std::filesystem::temp_directory_path() / "worldXXXXXX";
        Files::SetDataFolder(mkdtemp(folder.data()));
        GameStart::UseServers(servers.WebAddress(), servers.rooms.Address());
        // `RealSecondsSinceStart` adds up the lengths of the frames here. So the game's date does not depend on the
        // machine's clock.
        DateTime::SetClock([start = DateTime::Of(2026, 12, 24, 12), since = Time::RealSecondsSinceStart()] {
            return start.AddSeconds(Time::RealSecondsSinceStart() - since);
        });
        poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
        before = SetLogWatcher([this](bool isError, std::string_view line) {
            if (isError) errors.Add(std::string(line));
            return isError;
        });
        const char* patience = std::getenv("PATIENCE");  // in seconds
        Hands::patience = patience ? std::atof(patience) : 60;
        Hands::picture =
            std::string("/tmp/stuck-") + testing::UnitTest::GetInstance()->current_test_info()->name() + ".png";
        Hands::error = [this] { return errors.empty() ? "" : errors[0]; };
        GameStart::Prepare();
        Hands::RestartGame();
        Settings::SetInt("PatchVersion", 1);  // so that the comic over the title does not open
    }
    void TearDown() override {
        EXPECT_EQ(errors, List<std::string>());
        Hands::error = {};
        Loop::Off(poll);
        CancelRequests();
        // otherwise the next test would find greetings and lessons skipped
        constexpr bool characterLeaves = true;
        StateResets::RunCharacterResets(characterLeaves);
        StateResets::RunAccountResets();
        Loop::Reset();
        RoomClient::Game().ResetConnection();
        RoomClient::Game().HoldMessages(false);
        GameInformation::emailID.clear();  // otherwise the game would go on asking servers that have ended
        Here::room.clear();
        GameInformation::SceneName.clear();
        GameInformation::forestType = GameInformation::ForestType::NONE;
        Templates::Clear();
        Localization::SetDictionary({});
        SetLogWatcher(before);
        DateTime::SetClock({});
    }
    // Taps a button while the servers don't answer, until the game says that it waits for them.
    void TapOverSlowLine(const std::string& button) {
        Loop::Off(poll);
        Hands::Tap(button);
        Hands::WaitFor("the sign that the game waits", Connecting::IsAnyActive);
        poll = Loop::On(Loop::Phase::Receive, [this] { servers.Poll(); });
    }
    // Waits for the popup with a message, and returns its text.
    std::string Message() {
        Hands::WaitToSee("messageLabel");
        return Node::FindActive("messageLabel")->Get<Text>()->text;
    }
};
