// All chat of this run: receives messages from the event server and sends what the player writes. Windows draw them:
//
//   auto& chat = ChatUI::Instance();
//   if (seen != chat.changes) lines->Show(chat.Lines(tab), ChatUI::Draw);
//   seen = chat.changes;
#pragma once
#include <array>
#include <deque>

#include "engine/data/Json.h"
#include "game/core/Game.h"

struct ChatMessage {
    std::string Sender, Message, TimeofMessage;  // Sender: a player's name without his server's number
    // "party", "whisper"; "system": the game speaks; "sending": the server hasn't passed on the player's own words yet
    std::string type = "normal";
    std::string ForPm = "";  // the other player of a whisper
    int number = 0;          // counts the lines of this run
};

class ChatUI : public Component {
public:
    enum Tab { Normal, Party, Guild, Whisper, System, CooperativeDungeon, Tabs };
    static ChatUI& Instance();

    // The last 25 lines, none of blocked players; behind them what the player says and the server hasn't passed on yet.
    std::deque<ChatMessage> Lines(int tab) const;
    int changes = 0;  // grows with each change: windows compare it each frame
    // Sends a message. False: it was refused, and the player has read why. A whisper is written "Name#words".
    bool Say(int tab, const std::string& words);
    // Adds a line of the game itself, which only this player sees.
    void AddLocalMessage(const std::string& sender, const std::string& message, int tab = System);
    static Tab SceneTab();    // everything that is said here: the line over the scene shows it
    static Tab DefaultTab();  // the tab in which prepared messages are sent
    static void Draw(Text& text, const ChatMessage& line);

    // Sends a system message that only the members of `guild` in this channel see. The server takes it only from the
    // guild's officers.
    static void C_GuildMessage(const std::string& guild, const std::string& message);

    void Clear();
    bool isPlayerRegistered = false;  // the server knows the player; before that it ignores his messages

    void OnCreated() override;
    void OnFrame() override;  // follows the player into channels, parties and the temple's hall

private:
    bool CanSendMessages() const;  // registered, and in a channel
    void Announce();
    Task RegisterPlayer();
    void AddServerEventHandlers();  // for the server's events other than chat
    void OnRegistrationAnswered(const JSONNode& data);
    void ReceiveMessage(const JSONNode& entry, bool isFromHistory = false);
    struct Addressee {
        std::string kind, name;  // `name`: that of a player or a guild, or ""
    };
    static Addressee ReadAddressee(const std::string& reciever);
    void AddFor(const Addressee& addressee, ChatMessage message);
    void AddWhisper(const std::string& reader, ChatMessage message);
    bool ReceiveGameMessage(const std::string& sender, const std::string& words, bool isFromHistory);
    void ReceiveHistory(const JSONNode& data);
    int FirstMissed(const JSONNode& history) const;
    void ForgetUnanswered();
    void EnterChannel();
    void EnterOrLeaveTempleHall();
    void ForgetFormerParty();
    void RemoveLinesOfBlocked();
    void Add(std::initializer_list<int> tabs, ChatMessage message);
    void Notice(const std::string& words);
    void TakeAnswer(int tab, const ChatMessage& line, const std::string& answer);

    std::array<std::deque<ChatMessage>, Tabs> lines;
    struct Outgoing {  // what the player says, until the server passes it on or refuses it
        int tab;
        ChatMessage line;
        double sent = 0;  // when; 0: not yet on this connection
    };
    std::deque<Outgoing> outgoing;
    void Send(Outgoing& message);
    void RemoveOutgoing(const std::string& words);
    // the last line's number; the channel's event handler; how many players are blocked
    int lastLineNumber = 0, channelHandlerId = 0, blocked = 0;
    std::string registeredPlayerName, channel, party;
    // server time of the last message; and of the last one before this connection
    std::string newest, lastMessageTimeBeforeReconnect;
    TaskHandle registration;
    // the history and the greeting were shown; the player is in the temple's hall
    bool hasShownWelcome = false, isInCooperativeLobby = false;
    static inline Ref<ChatUI> chatUi;
};
