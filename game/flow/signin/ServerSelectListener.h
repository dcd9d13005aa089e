// The choice of a game server, if the players are divided among several: the button on the title, and its window.
#pragma once
#include "engine/data/Json.h"
#include "game/ui/ActiveScreen.h"

class ServerSelectListener : public Component {
public:
    struct ServerData {
        int ServerId = 0, MaxPlayer = 0, CurPlayer = 0, CharacterCount = 0;
        std::string ServerName, ServerState;
        bool IsRecentlyConnect = false, IsNewServer = false;
        explicit ServerData(const JSONNode& entry);
    };
    Ref<Node> ServerScreenObj, RecentlyConnectServer, ServerListParent, ServerListItemObj;
    Ref<Text> SelectedServerText, ServerListInfoText;

    static inline List<ServerData> ServerList;
    static inline std::function<void()> onServerChosen;  // chooses a channel of this server

    void LoadServerData(List<ServerData> serverDataList);
    void OnClickShowSelectServerWindow();
    void OnClickCloseSelectServerWindow();
    void OnClickServerStart();
    void OnSelectServer(int serverIndex);

private:
    void Choose(const ServerData& server);
    void Fill(Ref<Node> button, int serverIndex);
    void ListAllBut(int recentIndex);
};

// Moves the account to another server, for a ticket.
class ChangeServerSelectScreen : public ActiveScreen {
public:
    Ref<Text> selectedText;
    Ref<Node> optionContents;
    List<Ref<Node>> optionObjList;
    int selectedServerId = -1, selectedIndex = -1;
    bool processing = false;

    void Show() override;
    void OnShowOptions();
    void OnCheckOption(int index, const ServerSelectListener::ServerData& server);
    void OnUseButton();
    void OnCloseButton();

private:
    void ShowOption(int index, const ServerSelectListener::ServerData& server);
    void SetMarked(int option, bool on);
    static Task ChangeServer(Ref<ChangeServerSelectScreen> screen, int server);
};
