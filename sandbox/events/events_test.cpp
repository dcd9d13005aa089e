#include <gtest/gtest.h>

#include <csignal>

#include "engine/core/Loop.h"
#include "engine/data/Files.h"
#include "engine/net/Http.h"
#include "engine/net/events/EventClient.h"
#include "sandbox/Sandbox.h"

using namespace engine;
using namespace sandbox;

EVENT_OF_ANYBODY("TEST_ECHO") {
    Json back;
    back["text"] = call.data["text"].AsText() + "!";
    call.from.Emit("TEST_ECHO", back);
    call.acknowledgement = "refused";
}
struct Saved {
    int count = 0;
};
RECORD(Saved, count)
SCRIPT("Test/Count", "count") {
    auto saved = call.store.Get<Saved>("x").value_or(Saved());
    saved.count++;
    call.store.Put("x", saved);
    if (call.Field("fail") == "1") call.Refuse(-7);
    call.answer["count"] = saved.count;
}

static bool RunBoth(Sandbox& world, const std::function<bool()>& until, int frames = 3000) {
    for (int i = 0; i < frames && !until(); i++) {
        world.Poll();
        Loop::Step();
    }
    return until();
}

TEST(Events, QueueBeforeOpeningAndComeBackAfterALoss) {
    auto world = std::make_unique<Sandbox>("");
    EventClient client;
    int hook = Loop::On(Loop::Phase::Receive, [&client] { client.Poll(); });
    std::string log;
    client.SetAddress(world->WebAddress());
    client.On("TEST_ECHO", [&](const JSONNode& data) { log += data["text"].AsText() + " "; });
    client.On("YOUR_NAME", [&](const JSONNode&) { log += "named "; });
    EXPECT_FALSE(client.Emit("TEST_ECHO"));
    client.Connect();
    EXPECT_TRUE(client.Emit("TEST_ECHO", "{\"text\":\"안녕 \\\"x\\\"\"}",
                            [&](const std::string& value) { log += value + " "; }));
    EXPECT_TRUE(RunBoth(*world, [&] { return log.size() > 20; }));
    EXPECT_EQ(log, "named 안녕 \"x\"! refused ");
    for (auto& [id, guest] : world->events.guests) guest.link->Close();
    EXPECT_TRUE(RunBoth(*world, [&] { return !client.IsOpen(); }));
    EXPECT_FALSE(client.Emit("TEST_ECHO"));
    EXPECT_TRUE(RunBoth(
        *world, [&] { return client.IsOpen(); }, 30000));
    client.Close();
    Loop::Off(hook);
}

TEST(GameServer, KeepsWhatItAnsweredAndForgetsWhatItRefused) {
    Sandbox world("");
    auto post = [&](FormFields fields) {
        auto request = Http::Post("http://" + world.WebAddress() + "/DatabasePhp_Divevuv/Test/Count.php", fields, {3});
        RunBoth(world, [&] { return request->Done(); });
        return request->Answer();
    };
    EXPECT_EQ(post({}).body, "{\"count\":{\"count\":1,\"retCode\":1}}");
    EXPECT_EQ(post({{"fail", "1"}}).body, "{\"count\":{\"retCode\":-7}}");
    EXPECT_EQ(post({}).body, "{\"count\":{\"count\":2,\"retCode\":1}}");
    auto with = [&](GameServer::InjectedFault trouble) {
        // The web library itself repeats a request on a connection that was kept open, so more than one answer must be
        // spoiled.
        trouble.path = "Count";
        trouble.times = 9;
        world.game.injectedFaults = {trouble};
        HttpAnswer answer = post({});
        world.game.injectedFaults.clear();
        return answer;
    };
    EXPECT_TRUE(with({"", Fault::Close}).NetworkError());
    EXPECT_TRUE(with({"", Fault::CutShort}).NetworkError());
    EXPECT_TRUE(with({"", Fault::None, 500, "x"}).StatusError());
    EXPECT_EQ(with({"", Fault::None, 200, ""}).error, "");
    EXPECT_FALSE(post({}).NetworkError());
    auto content = Http::Get("http://" + world.WebAddress() + "/Divevuv/NewVer3/arenabundle");
    EXPECT_TRUE(RunBoth(world, [&] { return content->Done(); }));
    EXPECT_EQ(content->Answer().body.substr(0, 2), "PK");
}

// Tests the event client with the server program that most games with this protocol use.
TEST(Events, AgreeWithTheUsualServer) {
    ASSERT_EQ(std::system("command -v npm >/dev/null"), 0) << "npm is missing; ./test installs it";
    std::string folder = Files::ContentFolder() + "/../build/socketio";
    // The server writes its port's number into a new file. An old file would name the port of an earlier run, which is
    // closed.
    std::string out = "/tmp/socketio_test." + std::to_string(getpid());
    ASSERT_EQ(std::system(("sandbox/events/usual_server.sh '" + folder + "' " + out).c_str()), 0);
    std::optional<std::string> port;
    for (int i = 0; i < 1200 && (!port || port->empty()); i++) {
        usleep(100000);
        port = Files::Read(out);
    }
    std::remove(out.c_str());
    ASSERT_TRUE(port);
    EventClient client;
    std::string log;
    client.SetAddress("127.0.0.1:" + *port);
    client.On("ECHO", [&](const JSONNode& data) { log += data["n"].Value() + " "; });
    client.Connect();
    auto run = [&](auto&& until) {
        for (int i = 0; i < 6000 && !until(); i++) {
            client.Poll();
            Loop::Step(.001);
            usleep(1000);
        }
        return until();
    };
    client.Emit("ECHO", "{\"n\":1.50}", [&](const std::string& value) { log += value + " "; });
    EXPECT_TRUE(run([&] { return log.size() >= 9; }));
    EXPECT_EQ(log, "1.5 took ");
    EXPECT_TRUE(client.Emit("DROP"));
    EXPECT_TRUE(run([&] { return !client.IsOpen(); }));
    EXPECT_TRUE(run([&] { return client.IsOpen(); }));
    EXPECT_TRUE(run([&] {
        return log.find("pinged") != std::string::npos ||
               (client.Emit("PINGED", "", [&](auto& v) { log += v; }), false);
    }));
    client.Emit("STOP");
    run([&] { return !client.IsOpen(); });
    client.Close();
}
