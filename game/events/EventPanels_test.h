// For tests of events: opens an event's panel as the sample player "rich", and closes the window with the prizes.
#pragma once
#include "engine/ui/Input.h"
#include "game/flow/hub/Greetings.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Deal.h"
#include "tests/Playing.h"

struct EventPanels : Playing {
    void TearDown() override {
        sandbox::Deal::forcedLuck = 0;
        Greetings::isEnabled = false;
        Playing::TearDown();
    }
    void Open(int event) {
        PlayAs("rich");
        Hands::Tap("rouletteEventButton");
        Hands::Tap("Row" + std::to_string(event) + "/Open");
    }
    static constexpr const char* prizes = "DynamicMultiImagePopUpPanelForEvent";
    static void CloseRewards() {
        Hands::WaitToSee(prizes);
        Loop::Run(20);
        Input::Tap(prizes + std::string("/window/Confirm"));
        Hands::WaitFor("the window to close", [] { return !Node::FindActive(prizes); });
    }
    int Held(int kind) { return sandbox::Belongings::Of(servers.store, Character()).OwnedCount(kind); }
    bool HasCostume(int kind) {
        auto costumes = sandbox::Belongings::Of(servers.store, Character()).costumes;
        return std::ranges::find(costumes, kind, &sandbox::OwnedCostume::kind) != costumes.end();
    }
};
