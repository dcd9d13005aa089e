#include "game/social/chat/ChatUI.h"

#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/data/JsonValue.h"
#include "engine/net/events/EventClient.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/records/ChatLink.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Channels.h"
#include "game/core/state/Party.h"
#include "game/core/state/Records.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/core/text/Localization.h"
#include "game/flow/hub/people/SpeechBubble.h"
#include "game/social/chat/window/ChatContent.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/TopNotification.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ChatUI, Component)

constexpr std::size_t maxLines = 25;  // of each tab

// Whom a message is for: what "reciever" has before the "@".
constexpr const char *toChannel = "0", *toParty = "1", *toGuild = "2", *toOnePlayer = "3", *fromServer = "4",
                     *toTempleHall = "5";

ChatUI& ChatUI::Instance() {
    if (!chatUi) Node::Create("ChatUI")->Add<ChatUI>();
    return *chatUi;
}

static const bool chatHooksRegistered = [] {
    ChatLink::AddChat = [](auto& sender, auto& text) { ChatUI::Instance().AddLocalMessage(sender, text); };
    return ResetOnCharacterChange([] { ChatUI::Instance().Clear(); });
}();

static int ActiveServer() {
    auto active = activeServerDictionary.find(currentServerId);
    return active == activeServerDictionary.end() ? currentServerId : active->second;
}

void ChatUI::OnCreated() {
    chatUi = this;
    node->KeepAcrossScenes();
    auto& events = EventClient::Game();
    auto on = [this, &events](const char* event, auto run) { events.On(event, run, this); };
    for (const char* message :
         {"SENDMSG", "PARTY_CHAT", "COOPERATIVEMISSION_CHAT", "GET_PARTYMSG", "GUILD_SENDMSG", "GET_GUILDMSG"})
        on(message, [this](const JSONNode& entry) { ReceiveMessage(entry); });
    on("CHAT_LIST", [this](const JSONNode& data) { ReceiveHistory(data); });
    on("YOUR_NAME", [this](const JSONNode&) { Announce(); });  // the server asks for it on each new connection
    on("PUSH_ONLINE", [this](const JSONNode& data) { OnRegistrationAnswered(data); });
    AddServerEventHandlers();
    if (events.IsOpen()) Announce();
    Scenes::OnLoaded(ChatContent::CreateIn, this);
    ChatContent::CreateIn(Scenes::Active());
}

void ChatUI::OnRegistrationAnswered(const JSONNode& data) {
    const bool isAccepted = data["response"].AsText() == "OK";
    if (!isAccepted) return Announce();
    if (isPlayerRegistered) return;
    isPlayerRegistered = true;
    if (!currentChannel.empty()) EventClient::Game().Emit("CHAT_LIST", std::to_string(ActiveServer()));
}

void ChatUI::Announce() {
    if (FinalUsername.empty()) return;
    registeredPlayerName = FinalUsername;
    isPlayerRegistered = isInCooperativeLobby = false;
    lastMessageTimeBeforeReconnect = newest;
    registration.Stop();
    registration = StartTask(RegisterPlayer());
}

// Repeats the request until the server has registered the player: before that the server ignores what he writes.
Task ChatUI::RegisterPlayer() {
    constexpr double pause = 2.5;
    JsonValue who;
    who["name"] = FinalUsername;
    who["uuid"] = userUniqueID;
    who["id"] = std::to_string(UserIDRandNumber);
    who["gen"] = std::to_string(Gender());
    who["level"] = std::to_string(PlayerLevel);
    who["serverId"] = std::to_string(currentServerId);
    who["activeServerId"] = std::to_string(ActiveServer());
    while (!isPlayerRegistered && EventClient::Game().IsOpen()) {
        EventClient::Game().Emit("USER_CONNECT", who.Text());
        co_await RealSeconds(pause);
    }
}

// --- Receiving messages

static std::string PlainName(const std::string& sender) {  // in a channel the sender is "(1)Ann"
    return sender.substr(sender.find(')') + 1);
}
static constexpr std::string_view guildSenderPrefix = "SystemGuild_";
static bool IsFromOtherGuild(const std::string& sender) {
    return sender.starts_with(guildSenderPrefix) && sender.substr(guildSenderPrefix.size()) != GuildNames;
}
static bool IsGameSender(const std::string& sender) {
    for (const char* name : {"System", "Error", "Notice", "MineSystem", "JungleSystem"})
        if (sender == name) return true;
    return sender.starts_with(guildSenderPrefix);
}

// Returns false if nothing remains to be shown in the chat.
bool ChatUI::ReceiveGameMessage(const std::string& sender, const std::string& words, bool isFromHistory) {
    if (sender == "Notice") {
        if (!isFromHistory) Notice(words);
        return false;
    }
    if (IsFromOtherGuild(sender)) return false;
    // A server can also say in the channel that a whisper's reader is not there.
    auto isUnheard = [&](auto& message) { return words == message.line.ForPm + " is offline."; };
    for (auto& message : outgoing)
        if (isUnheard(message)) ChatContent::GiveBack(message.tab, message.line);
    std::erase_if(outgoing, isUnheard);
    if (!isFromHistory && sender.starts_with(guildSenderPrefix) && UIScreenManager::isInstance())
        UIScreenManager::Instance()->CallScreen("GuildPanel", "SomebodyWasPutOut");
    return true;
}

ChatUI::Addressee ChatUI::ReadAddressee(const std::string& reciever) {  // such as "3@Ann": only Ann reads it
    const auto at = reciever.find('@');
    Addressee addressee{.kind = reciever.substr(0, at), .name = ""};
    if (addressee.kind.empty()) addressee.kind = toChannel;
    if (at != reciever.npos) addressee.name = reciever.substr(at + 1);
    return addressee;
}

// The player's own words also appear over his character, if the others in the scene can read them.
static void ShowOverCharacter(const std::string& words, const std::string& addresseeKind) {
    const bool isSaidInChannel = addresseeKind == toChannel && (SceneName == "Lobby" || SceneName == "Mine");
    const bool isSaidInTempleHall = addresseeKind == toTempleHall && SceneName == "Lobby";
    if (isSaidInChannel || isSaidInTempleHall) SpeechBubble::Say(words);
}

void ChatUI::ReceiveMessage(const JSONNode& entry, bool isFromHistory) {
    const std::string sender = entry["sender"].AsText();
    const Addressee addressee = ReadAddressee(entry["reciever"].AsText());
    ChatMessage message{PlainName(sender), entry["chat"].AsText(), entry["timest"].AsText()};
    newest = std::max(newest, message.TimeofMessage);
    // No player can pose as the game: a player's name comes with his server's number.
    const bool isForAll = addressee.kind == toChannel || addressee.kind == fromServer;
    if (isForAll && IsGameSender(sender)) {
        if (!ReceiveGameMessage(sender, message.Message, isFromHistory)) return;
        message.type = "system";
    } else if (IsBlocked(message.Sender))
        return;
    const bool isOwn = message.Sender == FinalUsername;
    if (isOwn) RemoveOutgoing(message.Message);
    AddFor(addressee, message);
    if (isOwn && !isFromHistory) ShowOverCharacter(message.Message, addressee.kind);
}

// Adds the message to the tabs in which it can be read.
void ChatUI::AddFor(const Addressee& addressee, ChatMessage message) {
    const std::string& kind = addressee.kind;
    if (kind == toParty) message.type = "party";
    if (kind == fromServer) message.type = "system";
    if (kind == toChannel) Add({Normal}, message);
    if (kind == toParty) Add({Normal, SceneTab(), Party}, message);
    if (kind == toGuild && addressee.name == GuildNames) Add({Normal, SceneTab(), Guild}, message);
    if (kind == toOnePlayer) AddWhisper(addressee.name, message);
    if (kind == fromServer) Add({System}, message);
    if (kind == toTempleHall) Add({CooperativeDungeon}, message);
}

void ChatUI::AddWhisper(const std::string& reader, ChatMessage message) {
    const bool isOwn = message.Sender == FinalUsername;
    if (reader != FinalUsername && !isOwn) return;
    if (isOwn) message.Message = "@" + reader + " " + message.Message;
    message.type = "whisper";
    message.ForPm = isOwn ? reader : message.Sender;
    Add({Normal, SceneTab(), Whisper}, message);
}

// --- The history of a connection

// Removes the line that shows this message. Returns whether there was one.
static bool RemoveLineOf(const JSONNode& entry, std::deque<ChatMessage>& lines) {
    auto same = std::ranges::find_if(lines, [&](const ChatMessage& line) {
        return line.TimeofMessage == entry["timest"].AsText() && line.Message == entry["chat"].AsText() &&
               line.Sender == PlainName(entry["sender"].AsText());
    });
    if (same == lines.end()) return false;
    lines.erase(same);
    return true;
}
static bool IsHeardHere(const JSONNode& entry) {  // the history has the messages of all channels
    std::string channel = entry["ch"].AsText();
    return (channel.empty() || channel == currentChannel) && !IsBlocked(PlainName(entry["sender"].AsText()));
}

// Returns the index of the first message that the player missed without a connection.
int ChatUI::FirstMissed(const JSONNode& history) const {
    int next = 0;
    auto isOld = [&] { return history[next]["timest"].AsText() < lastMessageTimeBeforeReconnect; };
    while (hasShownWelcome && next < history.Count() && isOld()) next++;
    // Each shown line stands for one message, as players repeat their words.
    auto isKnown = [shown = lines[Normal]](const JSONNode& entry) mutable {
        const bool isShown = RemoveLineOf(entry, shown);
        return isShown || !IsHeardHere(entry);
    };
    while (next < history.Count() && isKnown(history[next])) next++;
    return next;
}

void ChatUI::ReceiveHistory(const JSONNode& data) {
    constexpr bool isFromHistory = true;
    const JSONNode history = data["chatList"];
    for (int i = FirstMissed(history); i < history.Count(); i++) {
        // A message that has arrived before this history is added again behind the missed ones, to keep the order.
        const bool wasShown = RemoveLineOf(history[i], lines[Normal]);
        if (wasShown || IsHeardHere(history[i])) ReceiveMessage(history[i], isFromHistory);
    }
    if (!hasShownWelcome) {
        hasShownWelcome = true;
        AddLocalMessage("System", "chat_notice");
    }
    // What the last connection has lost, and what was written before the server knew the player.
    for (auto& message : outgoing)
        if (!message.sent) Send(message);
}

// --- The lines of each tab

void ChatUI::Add(std::initializer_list<int> tabs, ChatMessage message) {
    lastLineNumber++;
    message.number = lastLineNumber;
    for (int tab : tabs) {
        auto& list = lines[std::size_t(tab)];
        if (!list.empty() && list.back().number == lastLineNumber) continue;  // the same tab was named twice
        list.push_back(message);
        if (list.size() > maxLines) list.pop_front();
    }
    changes++;
}

void ChatUI::AddLocalMessage(const std::string& sender, const std::string& message, int tab) {
    Add({Normal, System, tab}, {sender, message, "", "system"});
}
void ChatUI::Notice(const std::string& words) {
    constexpr const char* scenes[] = {"Lobby", "Forest", "CooperativeForest", "Mine"};
    if (std::find(std::begin(scenes), std::end(scenes), SceneName) != std::end(scenes))
        TopNotificationManager::ShowText(Localization::Localize("Notice") + " " + words);
}

std::deque<ChatMessage> ChatUI::Lines(int tab) const {
    auto all = lines.at(std::size_t(tab));
    for (auto& message : outgoing)
        if (tab == message.tab || tab == SceneTab()) all.push_back(message.line);
    return all;
}

void ChatUI::Clear() {
    registeredPlayerName.clear();
    registration.Stop();
    lines = {};
    outgoing.clear();
    hasShownWelcome = false;
    changes++;
}

static std::string LocalizeMessage(const std::string& words) {  // also translates "Ann is offline."
    for (const char* news : {" is online.", " is offline."})
        if (words.ends_with(news))
            return words.substr(0, words.size() - std::strlen(news)) + " " + Localization::Localize(news + 1);
    return Localization::Localize(words);
}

static Color ColorOf(const ChatMessage& line) {
    const bool isTrouble = line.Sender == "Error" || line.Sender.starts_with(guildSenderPrefix);
    if (line.type == "system") return isTrouble ? Color::Hex(0xFF8A80) : White;
    if (line.type == "sending") return Color::Hex(0x8FA6AC);
    if (line.type == "party") return Color::Hex(0x9BE08A);
    if (line.Sender == FinalUsername) return Color::Hex(0xA9D6FF);
    return line.type == "whisper" ? Color::Hex(0xE6B8FF) : White;
}

void ChatUI::Draw(Text& text, const ChatMessage& line) {
    bool isOfTheGame = line.type == "system";
    text.rich = isOfTheGame;  // tags in what players write must have no effect
    text.text = isOfTheGame ? LocalizeMessage(line.Message) : line.Sender + ": " + line.Message;
    text.color = ColorOf(line);
}

// --- Following the player

void ChatUI::OnFrame() {
    if (!EventClient::Game().IsOpen()) {  // on a new connection the player must register again
        isPlayerRegistered = isInCooperativeLobby = false;
        for (auto& message : outgoing) message.sent = 0;
    }
    ForgetUnanswered();
    if (channel != currentChannel) EnterChannel();
    if (isPlayerRegistered && isInCooperativeLobby != toCooperativeLobby) EnterOrLeaveTempleHall();
    if (party != PartyID) ForgetFormerParty();
    if (blocked != ChatBlockList.Count()) RemoveLinesOfBlocked();
}

void ChatUI::EnterOrLeaveTempleHall() {
    isInCooperativeLobby = toCooperativeLobby;
    EventClient::Game().Emit(isInCooperativeLobby ? "COOPERATIVEMISSION_CHAT_JOIN" : "COOPERATIVEMISSION_CHAT_LEAVE");
}

void ChatUI::ForgetFormerParty() {
    party = PartyID;
    lines[Party].clear();
    changes++;
}

void ChatUI::RemoveLinesOfBlocked() {
    blocked = ChatBlockList.Count();
    for (auto& list : lines) std::erase_if(list, [](auto& line) { return IsBlocked(line.Sender); });
    changes++;
}

// The server says nothing about words to a party that has just ended, or to a channel that the player has left. About a
// whisper it only speaks up if nobody can hear it.
void ChatUI::ForgetUnanswered() {
    auto isUnanswered = [now = Time::RealSecondsSinceStart()](const Outgoing& message) {
        const double patience = message.tab == Whisper ? 5 : 20;
        return message.sent && now > message.sent + patience;
    };
    for (auto& message : outgoing)
        if (message.tab == Whisper && isUnanswered(message)) AddWhisper(message.line.ForPm, message.line);
    if (std::erase_if(outgoing, isUnanswered)) changes++;
}

void ChatUI::EnterChannel() {
    auto& events = EventClient::Game();
    channel = currentChannel;
    if (channelHandlerId) events.Off(channelHandlerId);
    channelHandlerId = 0;
    if (!channel.empty())
        channelHandlerId = events.On(
            channel, [this](const JSONNode& entry) { ReceiveMessage(entry); }, this);
    // Another character may play on the same connection.
    if (registeredPlayerName != FinalUsername || !hasShownWelcome) Announce();
}

// --- Sending messages

ChatUI::Tab ChatUI::SceneTab() { return toCooperativeLobby ? CooperativeDungeon : Normal; }
ChatUI::Tab ChatUI::DefaultTab() {
    if (ChatLink::selectedItemIndex == Party && PartyLink::partyState != PartyState::NONE) return Party;
    return SceneTab();
}

static bool Refuse(const char* why) {
    DynamicErrorScreen::Say(why);
    return false;
}

void ChatUI::C_GuildMessage(const std::string& guild, const std::string& message) {
    JsonValue line;
    line["name"] = std::string(guildSenderPrefix) + guild;
    line["msg"] = message;
    line["tochat"] = "";
    line["ch"] = currentChannel;
    EventClient::Game().Emit("SENDMSG", line.Text());
}

// Shows why the server has not passed on these words, in the tab where they were written. The answer is the plain
// reason to a party's member, and like "System-Ann is offline.-2026-12-24 10:00:00" to others.
void ChatUI::TakeAnswer(int tab, const ChatMessage& line, const std::string& answer) {
    const auto parts = tab == Party ? List<std::string>({"System", answer, ""}) : Split(answer, '-');
    const bool isRefusal = parts.Count() > 2 && IsGameSender(parts[0]);
    if (!isRefusal) return;  // the server may also confirm the words
    RemoveOutgoing(line.Message);
    AddLocalMessage(parts[0], parts[1], tab);
    ChatContent::GiveBack(tab, line);
}

bool ChatUI::CanSendMessages() const { return isPlayerRegistered && !currentChannel.empty(); }

// Takes the reader's name from the words of a whisper, such as "Ann#Hello". False: there is no name, or no message.
static bool TakeReader(std::string& words, std::string& reader) {
    const auto nameEnd = words.find('#');
    if (nameEnd == words.npos || nameEnd == 0 || nameEnd + 1 == words.size()) return false;
    reader = words.substr(0, nameEnd);
    words = ToCleanSingleLine(words.substr(nameEnd + 1));
    return true;
}

bool ChatUI::Say(int tab, const std::string& written) {
    std::string words = ToCleanSingleLine(written), reader;
    if (words.empty()) return false;
    if (tab == Party && PartyLink::partyState == PartyState::NONE) return Refuse("You're not in a party.");
    if (tab == Guild && GuildNames.empty()) return Refuse("You're not in a guild.");
    if (tab == Whisper && !TakeReader(words, reader)) return Refuse("Type the player's name, then # and your message.");
    if (!EventClient::Game().IsOpen()) return Refuse("The connection to the server is unstable. please try again.");
    lastLineNumber++;
    ChatMessage line{
        .Sender = FinalUsername, .Message = words, .type = "sending", .ForPm = reader, .number = lastLineNumber};
    outgoing.push_back({tab == System ? Normal : tab, line});  // only the game writes in the tab "System"
    changes++;
    if (CanSendMessages()) Send(outgoing.back());
    return true;
}

// An event that passes on what is said in a tab. Its words are still to be added.
struct ChatRequest {
    const char* event;
    JsonValue fields;
};
static ChatRequest RequestFor(int tab, const std::string& whispersReader) {
    JsonValue fields;
    if (tab == ChatUI::CooperativeDungeon) return {"COOPERATIVEMISSION_CHAT", fields};  // the server knows the sender
    fields["name"] = FinalUsername;
    if (tab == ChatUI::Party) {
        fields["partyId"] = PartyID;
        return {"PARTY_CHAT", fields};
    }
    if (tab == ChatUI::Guild) {
        fields["tochat"] = GuildNames;
        return {"GUILD_SENDMSG", fields};
    }
    const bool isWhisper = tab == ChatUI::Whisper;
    fields["tochat"] = isWhisper ? whispersReader : "";
    fields["ch"] = currentChannel;
    return {isWhisper ? "FRIEND_SENDMSG" : "SENDMSG", fields};
}

void ChatUI::Send(Outgoing& message) {
    ChatRequest request = RequestFor(message.tab, message.line.ForPm);
    request.fields["msg"] = message.line.Message;
    auto answered = [self = Ref(this), tab = message.tab, line = message.line](const std::string& answer) {
        if (self) self->TakeAnswer(tab, line, answer);
    };
    EventClient::Game().Emit(request.event, request.fields.Text(), answered);
    message.sent = Time::RealSecondsSinceStart();
}

void ChatUI::RemoveOutgoing(const std::string& words) {
    auto said = std::ranges::find(outgoing, words, [](auto& message) { return message.line.Message; });
    if (said == outgoing.end()) return;
    outgoing.erase(said);
    changes++;
}
