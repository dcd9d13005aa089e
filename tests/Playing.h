// For tests that begin with a character in the village. They can also read what the server stores of the character.
#pragma once
#include "engine/net/events/EventClient.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "sandbox/flow/Players.h"
#include "sandbox/flow/SamplePlayers.h"
#include "tests/World.h"

struct Playing : ::World {  // not `engine::World`
    void Play() {
        Hands::SignInAsGuest();
        Hands::MakeCharacter("Marigold");
        WaitForVillage();
    }
    void PlayAs(const std::string& resident) {  // a sample player, see SamplePlayers.h
        Files::Write(Files::DataPath("device.id"), sandbox::SamplePlayers::DeviceIdOf(resident));
        ContinueWithCharacter();
    }
    void ContinueWithCharacter() {  // enters play with the character that the account already has
        Hands::SignInAsGuest();
        Hands::Tap("StartButton");
        WaitForVillage();
    }
    static void WaitForVillage() {
        Hands::WaitForScene("Lobby");
        Hands::WaitFor("the own character",
                       [] { return Node::FindTagged("Player") && !Node::FindActive("LoadingWindowPanel"); });
    }
    // Asks the server for the party's state. Otherwise its first message could arrive later and overwrite the state
    // that a test sets.
    void WaitForPartyState() {
        static bool isTold;  // static, because the listener stays if a wait below fails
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
    // The server refuses the next request to a script with `script` in its path. `name` is the object of the answer
    // that holds the code.
    void Refuse(const std::string& script, const std::string& name, int code = -10) {
        std::string body = "{\"" + name + "\":{\"retCode\":" + std::to_string(code) + "}}";
        servers.game.injectedFaults = {{script, sandbox::Fault::None, 200, body}};
    }
    sandbox::Character Character() {
        auto account = servers.store.All<sandbox::Account>().at(0);
        return *sandbox::Players::Find(servers.store, account, account.place);
    }
};
