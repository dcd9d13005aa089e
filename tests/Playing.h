// A character in the village, and what the server holds of it.
#pragma once
#include "engine/net/events/EventClient.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/SamplePlayers.h"
#include "tests/World.h"

struct Playing : ::World {  // the tests' own, whatever was included before
    void Play() {
        Hands::SignInAsGuest();
        Hands::MakeCharacter("Marigold");
        WaitForVillage();
    }
    void PlayAs(const std::string& resident) {  // see SamplePlayers.h
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(resident));
        ContinueWithCharacter();
    }
    void ContinueWithCharacter() {  // with the character that is there
        Hands::SignInAsGuest();
        Hands::Tap("StartButton");
        WaitForVillage();
    }
    static void WaitForVillage() {
        Hands::WaitForScene("Lobby");
        Hands::WaitFor("the own character",
                       [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }
    // Else it comes in the middle of a test that writes one of its own.
    void WaitForPartyState() {
        static bool isTold;
        Hands::WaitFor("the link", [this] { return servers.events.FindGuest(Character().name) != nullptr; });
        isTold = false;
        int listens = EventClient::Game().On("PARTY_DATA", [](auto&) { isTold = true; });
        EventClient::Game().Emit("PARTY_DATA", "{}");
        Hands::WaitFor("the party's state", [] { return isTold; });
        EventClient::Game().Off(listens);
        Loop::Run(2);
    }
    void Wait(Task task) {
        TaskHandle running = CoroutineHandler::Instance()->RunCoroutine(std::move(task));
        Hands::WaitFor("the answer", [&] { return !running.Running(); });
    }
    // The next time, by a part of the script's path and its name in the answer.
    void Refuse(const std::string& script, const std::string& name, int code = -10) {
        std::string body = "{\"" + name + "\":{\"retCode\":" + std::to_string(code) + "}}";
        servers.game.injectedFaults = {{script, sandbox::Fault::None, 200, body}};
    }
    sandbox::Character Character() {
        auto account = servers.store.All<sandbox::Account>().at(0);
        return *sandbox::Players::Find(servers.store, account, account.place);
    }
};
