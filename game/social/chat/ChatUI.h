// All talk of the run: it hears what the event server tells, and sends what the player writes. Windows draw its lines.
//
//   if (auto& chat = ChatUI::Instance(); std::exchange(seen, chat.changes) != chat.changes)
//       lines->Show(chat.Lines(tab), ChatUI::Draw);
#pragma once
#include <array>
#include <deque>

#include "engine/data/Json.h"
#include "game/core/Game.h"

struct ChatMessage {
    std::string Sender, Message, TimeofMessage;  // a player's name stands alone, without the number of its server
    std::string type = "normal";                 // "party", "whisper"; "system": the game speaks
    std::string ForPm = "";                      // the other one, of a whisper
    int number = 0;                              // of this run's lines
};

class ChatUI : public Component {
public:
    enum Tab { Normal, Party, Guild, Whisper, System, CooperativeDungeon, Tabs };
    static ChatUI& Instance();

    const std::deque<ChatMessage>& Lines(int tab) const;  // 25 at most, none of blocked players
    int changes = 0;                                      // windows look once a frame
    // False: the words stay in the field, and the player knows why. A whisper is "Name#words".
    bool Say(int tab, const std::string& words);
    void AddLocalMessage(const std::string& sender, const std::string& message,
                         int tab = System);  // the game itself, only here
    static Tab DefaultTab();                 // who hears what is said with one tap
    static void Draw(Text& text, const ChatMessage& line);

    static void C_GuildMessage(const std::string& guild, const std::string& message);  // only its officers may

    void Clear();
    bool isRegistered = false;  // by the server, which hears nobody else

    void OnCreated() override;
    void OnFrame() override;  // it follows the player: into channels, parties, the village of those who fight together

private:
    bool CanSendMessages() const;  // known, and in a channel
    void Announce();
    Task RegisterPlayer();
    void AddEventHandlers();  // what is no talk
    void ReceiveMessage(const JSONNode& entry, bool isFromHistory = false);
    void ReceiveHistory(const JSONNode& data);
    void Add(std::initializer_list<int> tabs, ChatMessage message);
    void Notice(const std::string& words);
    void OnMessageAcknowledged(int tab, const std::string& answer);
    void MarkDelivered(const std::string& words);

    std::array<std::deque<ChatMessage>, Tabs> lines;
    struct Words {
        int tab;
        std::string written;
        bool wasDisconnected = false;  // the link was lost before they came back
    };
    std::deque<Words> unsent;       // one is heard a moment after the link opens
    std::deque<Words> unconfirmed;  // said, and not yet come back
    int last = 0, channelHandlerId = 0,
        blocked = 0;  // the newest number; who hears the channel; how many are not heard
    std::string registeredName, channel, party;
    std::string newest,
        lastReceivedBeforeReconnect;  // the server's time of what was heard last; on the links before this one
    TaskHandle registration;
    bool hasShownWelcome = false,
         isInCooperativeLobby = false;  // with what was said before; among those who fight together
    static inline Ref<ChatUI> chatUi;
};
