// Another player to trade with: only a connection that sends what his game would send. He is the sample player
// "second".
#pragma once
#include <map>
#include <thread>

#include "engine/core/Loop.h"
#include "engine/net/events/EventClient.h"
#include "game/Hands.h"
#include "sandbox/Sandbox.h"
#include "sandbox/flow/SamplePlayers.h"
#include "sandbox/items/Belongings.h"

struct TradePartner {
    sandbox::Sandbox& servers;
    engine::EventClient link;
    std::string name;
    int hook = 0, trade = 0;
    bool agrees = false;  // if true, he becomes ready as soon as this game's player is
    std::map<std::string, engine::JSONNode> heard;

    explicit TradePartner(sandbox::Sandbox& servers) : servers(servers) {
        auto account =
            sandbox::SamplePlayers::CreateAccount(servers.store, sandbox::SamplePlayers::DeviceIdOf("second"));
        name = sandbox::Players::Find(servers.store, *account, account->place)->name;
        for (const char* event : {"TRADE_INVITE", "TRADE_INVITE_ACCEPT", "TRADE_INVITE_CANCEL", "TRADE_ADDITEM",
                                  "TRADE_SETREADY", "TRADE_LASTCHECK", "TRADE_EXIT", "TRADE_CHAT"})
            link.On(event, [this, event = std::string(event)](const engine::JSONNode& data) {
                heard[event] = data;
                if (data.HasKey("tradeId")) trade = data["tradeId"].AsInt();
                bool isAsked = event == "TRADE_SETREADY" && data["other"].AsInt() > data["me"].AsInt();
                if (agrees && isAsked) Say("TRADE_SETREADY", "\"ready\":1");
            });
        link.On("YOUR_NAME",
                [this, uuid = sandbox::Players::NewUuid(servers.store, *account)](const engine::JSONNode&) {
                    link.Emit("MY_NAME", "{\"name\":\"" + name + "\",\"uuid\":\"" + uuid + "\"}");
                });
        link.SetAddress(servers.WebAddress());
        link.Connect();
        hook = engine::Loop::On(engine::Loop::Phase::Receive, [this] {
            link.Poll();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // connections need real time to pass
        });
        Hands::WaitFor("the partner", [&] { return this->servers.events.FindGuest(name) != nullptr; });
    }
    ~TradePartner() {
        engine::Loop::Off(hook);
        link.Close();
    }

    void Say(const char* event, const std::string& fields) {
        link.Emit(event, "{\"tradeId\":" + std::to_string(trade) + "," + fields + "}");
    }
    void Put(int type, int id, int count = 1) {  // `type` is the number that the trade events use
        Say("TRADE_ADDITEM", "\"inventoryType\":" + std::to_string(type) + ",\"itemID\":" + std::to_string(id) +
                                 ",\"itemCount\":" + std::to_string(count));
    }
    void StartTradeWith(const std::string& player) {
        link.Emit("TRADE_INVITE", "{\"target\":\"" + player + "\"}");
        Hands::WaitToSee("yesButton");
        Hands::Tap("yesButton");
        Hands::WaitToSee("MyPlayerTradePanel");
    }
    sandbox::Belongings Own() {
        return sandbox::Belongings::Of(servers.store, *sandbox::Players::FindByName(servers.store, name));
    }
};
