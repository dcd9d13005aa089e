// Talk between players: in a channel, in a guild, from one to another.
#include "engine/data/Format.h"
#include "sandbox/Sandbox.h"

using namespace engine;
using namespace sandbox;

namespace {

struct ChatLine {
    std::string timest, sender, chat, reciever;  // spelled as the game reads it; "kind@target"
};
RECORD(ChatLine, timest, sender, chat, reciever)
struct ChatHistory {  // of one game server
    std::vector<ChatLine> chatList;
};
RECORD(ChatHistory, chatList)

constexpr const char *normal = "0", *guild = "2", *whisper = "3";
constexpr std::size_t remembered = 25;

// Who speaks is the character of this link; only lines of the game itself go under another name.
ChatLine LineOf(const EventCall& call, const char* kind) {
    std::string name = call.data["name"].AsText();
    bool ofTheGame = name == "JungleSystem" || name == "MineSystem" || name.starts_with("SystemGuild_");
    auto server = call.from.notes.find("server");
    std::string home = server == call.from.notes.end() ? "1" : server->second;
    return {DateTime::Now().ToString(), ofTheGame ? name : "(" + home + ")" + call.from.name, call.data["msg"].AsText(),
            std::string(kind) + "@" + call.data["tochat"].AsText()};
}

}  // namespace

static void Know(EventCall& call) {
    call.from.name = call.data["name"].AsText();
    call.from.notes["server"] = call.data["activeServerId"].AsText();
    call.server.Named(call.from);
}
EVENT("MY_NAME") { Know(call); }
EVENT("USER_CONNECT") {
    Know(call);
    Json answer;
    answer["response"] = "OK";
    call.from.Emit("PUSH_ONLINE", answer);
}

EVENT("CHAT_LIST") {
    auto history = call.world.store.Get<ChatHistory>(call.data.Value());
    call.from.Emit("CHAT_LIST", Json::Record(history.value_or(ChatHistory())));
}

EVENT("SENDMSG") {  // to everybody in the channel, the speaker too: a bubble shows what has come back
    ChatLine line = LineOf(call, normal);
    std::string server = call.from.notes["server"];
    auto history = call.world.store.Get<ChatHistory>(server).value_or(ChatHistory());
    history.chatList.push_back(line);
    if (history.chatList.size() > remembered) history.chatList.erase(history.chatList.begin());
    call.world.store.Put(server, history);
    call.server.EmitAll(call.data["ch"].AsText(), Json::Record(line));
}

EVENT("GUILD_SENDMSG") { call.server.EmitAll("GET_GUILDMSG", Json::Record(LineOf(call, guild))); }

EVENT("FRIEND_SENDMSG") {
    ChatLine line = LineOf(call, whisper);
    if (auto* friendly = call.server.ByName(call.data["tochat"].AsText()))
        friendly->Emit("SENDMSG", Json::Record(line));
    else
        call.acknowledgement = "System-" + call.data["tochat"].AsText() + " is offline.-" + line.timest;
}
