#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "engine/net/events/EventClient.h"
#include "sandbox/Sandbox.h"

using namespace engine;

TEST(Chat, LinesReachTheirReadersAndAreRemembered) {
    sandbox::Sandbox world("");
    EventClient ann, bo;
    std::string heard;
    for (auto* client : {&ann, &bo}) {
        std::string name = client == &ann ? "Ann" : "Bo";
        auto write = [&heard, name](const JSONNode& line) {
            heard += name + "<" + line["sender"].AsText() + ":" + line["chat"].AsText() + " ";
        };
        client->SetAddress(world.WebAddress());
        client->On("1:Channel1", write), client->On("SENDMSG", write);
        client->On("CHAT_LIST", [&](const JSONNode& all) { heard += all["chatList"][0]["chat"].AsText() + " "; });
        client->On("PUSH_ONLINE", [&](const JSONNode& answer) { heard += answer["response"].AsText() + " "; });
        client->Connect();
        client->Emit("USER_CONNECT", "{\"name\":\"" + name + "\",\"activeServerId\":\"1\"}");
    }
    auto expect = [&](const std::string& text) {
        for (int i = 0; i < 3000 && heard.size() < text.size(); i++) world.Poll(), ann.Poll(), bo.Poll(), Loop::Step();
        EXPECT_EQ(heard, text);
        heard.clear();
    };
    expect("OK OK ");
    // Who speaks is known from the link, whatever the line says.
    ann.Emit("SENDMSG", R"({"name":"Bo","msg":"hi","tochat":"","ch":"1:Channel1"})");
    expect("Ann<(1)Ann:hi Bo<(1)Ann:hi ");
    ann.Emit("FRIEND_SENDMSG", R"({"name":"Ann","msg":"psst","tochat":"Bo"})");
    expect("Bo<(1)Ann:psst ");
    auto answered = [&](const std::string& text) { heard += text.substr(0, 23); };
    ann.Emit("FRIEND_SENDMSG", R"({"name":"Ann","msg":"psst","tochat":"Cy"})", answered);
    expect("System-Cy is offline.-2");
    bo.Emit("CHAT_LIST", "1");
    expect("hi ");
}
