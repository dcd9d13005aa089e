// Talk between players: in a channel, in a guild, from one to another.
#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "sandbox/Sandbox.h"
#include "sandbox/modes/Mine.h"
#include "sandbox/social/Guilds.h"

using namespace engine;
using namespace sandbox;

namespace {

struct ChatLine {
    std::string timest, sender, chat, reciever;  // spelled as the game reads them; reciever: "kind@target"
    std::string ch = "";                         // the channel where it was said, if any
};
RECORD(ChatLine, timest, sender, chat, reciever, ch)
struct ChatHistory {  // the last chat lines of one game server
    std::vector<ChatLine> chatList;
};
RECORD(ChatHistory, chatList)

constexpr const char *normal = "0", *guild = "2", *whisper = "3", *dungeon = "5";
constexpr std::size_t maxHistoryLines = 25;

// The sender's name comes from the connection, never from the message.
ChatLine MakeChatLine(const EventCall& call, const char* kind, const std::string& to) {
    auto server = call.from.notes.find("server");
    std::string home = server == call.from.notes.end() ? "1" : server->second;
    return {DateTime::Now().ToString(), "(" + home + ")" + call.from.name, ToCleanSingleLine(call.data["msg"].AsText()),
            std::string(kind) + "@" + to};
}

// Shows a text to the sender alone.
void AnswerSender(EventCall& call, const std::string& words) {
    call.acknowledgement = "System-" + words + "-" + DateTime::Now().ToString();
}

bool MaySendMessage(EventCall& call) {
    if (ToCleanSingleLine(call.data["msg"].AsText()).empty()) return false;
    bool may = EventServer::TryUseChatAllowance(call.from);
    if (!may) AnswerSender(call, "Please wait a moment before your next message.");
    return may;
}

// Returns whether this is a channel's name, such as "2:Channel7" or "MineChannel1". A line is sent as an event with its
// channel's name, so players must not choose the name of any other event.
bool IsChannel(std::string_view name) {
    constexpr std::string_view word = "Channel";
    constexpr std::size_t longest = 39;
    const std::size_t at = name.rfind(word);
    if (at == name.npos || name.size() > longest) return false;
    const std::string_view place = name.substr(0, at), number = name.substr(at + word.size());
    auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    auto isPlaceSign = [](char c) { return c == ':' || std::isalnum(static_cast<unsigned char>(c)); };
    return !number.empty() && std::ranges::all_of(number, isDigit) && std::ranges::all_of(place, isPlaceSign);
}

int GuildOf(Store& store, const std::string& player) {
    auto owner = store.Get<NameOwner>(player);
    auto character = owner ? store.Get<Character>(owner->character) : std::nullopt;
    auto member = character ? store.Get<GuildMember>(std::to_string(character->number)) : std::nullopt;
    return member ? member->guild : 0;
}

}  // namespace

static void IdentifySender(EventCall& call) {
    call.server.IdentifyGuest(call.from, call.data["name"].AsText(), call.data["uuid"].AsText());
    call.from.notes["server"] = std::to_string(call.data["activeServerId"].AsInt());
}
EVENT_OF_ANYBODY("MY_NAME") { IdentifySender(call); }
EVENT_OF_ANYBODY("USER_CONNECT") {
    IdentifySender(call);
    if (call.from.name.empty()) return;  // the game repeats this event until its name is accepted
    Json answer;
    answer["response"] = "OK";
    call.from.Emit("PUSH_ONLINE", answer);
}

EVENT("CHAT_LIST") {
    auto history = call.world.store.Get<ChatHistory>(call.data.Value());
    call.from.Emit("CHAT_LIST", Json::Record(history.value_or(ChatHistory())));
}

// Sends a line to all players of the sender's game server. The others have channels with the same names.
static void EmitChannel(EventCall& call, const std::string& channel, const ChatLine& line) {
    for (auto& [id, guest] : call.server.guests)
        if (guest.notes["server"] == call.from.notes["server"]) guest.Emit(channel, Json::Record(line));
}

// Announces a rare find with the words and colours from the finder's game. Announcements don't get into the chat's
// history.
static void Announce(EventCall& call, const std::string& channel, const std::string& place) {
    constexpr std::size_t maxLetters = 240;
    std::string words = call.data["msg"].AsText(), uncolored = words;
    for (std::string_view color : {"<color=red>", "<color=yellow>", "</color>"})
        for (std::size_t at; (at = uncolored.find(color)) != uncolored.npos;) uncolored.erase(at, color.size());
    bool isPlain = uncolored == ToCleanSingleLine(uncolored) && uncolored.find('<') == uncolored.npos;
    bool namesFinder = uncolored.find(call.from.name) != uncolored.npos;
    if (words.size() > maxLetters || !isPlain || !namesFinder) return;
    const bool isFound = TakeUnannouncedRareFind(call.world.store, call.from.name);  // each find is announced once
    if (!isFound) return;
    EmitChannel(call, channel, {DateTime::Now().ToString(), place, words, "0@"});
}

// Announces that a guild has expelled a member. Only the games of its master and sub-masters can do this.
static void SendKickNotice(EventCall& call, const std::string& channel, const std::string& place) {
    auto officer = Players::FindByName(call.world.store, call.from.name);
    auto own = officer ? Guilds::Of(call.world.store, *officer) : std::nullopt;
    if (!own || own->second.role == Guilds::Member || place != "SystemGuild_" + own->first.name) return;
    EmitChannel(call, channel, {DateTime::Now().ToString(), place, "It's been kicked out.", "0@"});
}

EVENT("SENDMSG") {  // to everybody in the channel, also to the sender, whose speech bubble waits for it
    std::string channel = call.data["ch"].AsText(), place = call.data["name"].AsText();
    if (!IsChannel(channel)) return;
    if (place == "MineSystem" || place == "JungleSystem") return Announce(call, channel, place);
    if (place.starts_with("SystemGuild_")) return SendKickNotice(call, channel, place);
    if (!MaySendMessage(call)) return;
    ChatLine line = MakeChatLine(call, normal, "");
    line.ch = channel;
    std::string server = call.from.notes["server"];
    auto history = call.world.store.Get<ChatHistory>(server).value_or(ChatHistory());
    history.chatList.push_back(line);
    if (history.chatList.size() > maxHistoryLines) history.chatList.erase(history.chatList.begin());
    call.world.store.Put(server, history);
    EmitChannel(call, channel, line);
}

EVENT("GUILD_SENDMSG") {  // sends a line to the guild's members
    Store& store = call.world.store;
    int own = GuildOf(store, call.from.name);
    if (!own) return AnswerSender(call, "You're not in a guild.");
    if (!MaySendMessage(call)) return;
    Json line = Json::Record(MakeChatLine(call, guild, ToCleanSingleLine(call.data["tochat"].AsText())));
    for (auto& [id, guest] : call.server.guests)
        if (!guest.name.empty() && GuildOf(store, guest.name) == own) guest.Emit("GET_GUILDMSG", line);
}

EVENT("FRIEND_SENDMSG") {
    if (!MaySendMessage(call)) return;
    std::string to = ToCleanSingleLine(call.data["tochat"].AsText());
    auto* reader = to.empty() ? nullptr : call.server.FindGuest(to);
    if (!reader) return AnswerSender(call, to + " is offline.");
    Json line = Json::Record(MakeChatLine(call, whisper, to));
    reader->Emit("SENDMSG", line);
    if (reader != &call.from) call.from.Emit("SENDMSG", line);
}

// The chat in the temple's hall, where parties for the temple meet.
constexpr const char* together = "together";
EVENT("COOPERATIVEMISSION_CHAT_JOIN") { call.from.notes[together] = "1"; }
EVENT("COOPERATIVEMISSION_CHAT_LEAVE") { call.from.notes.erase(together); }
EVENT("COOPERATIVEMISSION_CHAT") {
    if (!call.from.notes.contains(together) || !MaySendMessage(call)) return;
    Json line = Json::Record(MakeChatLine(call, dungeon, ""));
    for (auto& [id, guest] : call.server.guests)
        if (guest.notes.contains(together)) guest.Emit("COOPERATIVEMISSION_CHAT", line);
}
