#include "game/flow/signin/ServerSelectListener.h"

#include "engine/core/Loop.h"
#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Channels.h"
#include "game/core/state/PlayTime.h"
#include "game/core/text/Localization.h"
#include "game/flow/select/Character_Generator.h"
#include "game/flow/signin/AccountLogin.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

FIELDS(ServerSelectListener, Component, ServerScreenObj, RecentlyConnectServer, ServerListParent, ServerListItemObj,
       SelectedServerText, ServerListInfoText)
CALLS(ServerSelectListener, OnClickShowSelectServerWindow, OnClickCloseSelectServerWindow, OnClickServerStart,
      OnSelectServer)
FIELDS(ChangeServerSelectScreen, ActiveScreen, selectedText, optionContents, optionObjList)
CALLS(ChangeServerSelectScreen, OnShowOptions, OnUseButton, OnCloseButton)

ServerSelectListener::ServerData::ServerData(const JSONNode& entry)
    : ServerId(entry["serverId"].AsInt()),
      MaxPlayer(entry["maxPlayer"].AsInt()),
      CurPlayer(entry["onlinePlayer"].AsInt()),
      CharacterCount(entry["charCount"].AsInt()),
      ServerName(entry["serverName"].AsText()),
      ServerState(entry["serverState"].AsText()),
      IsRecentlyConnect(entry["isMine"].AsInt() == 1),
      IsNewServer(entry["isNew"].AsInt() == 1) {}

void ServerSelectListener::LoadServerData(List<ServerData> serverDataList) {
    ServerList = std::move(serverDataList);
    auto first = [](bool ServerData::*flag) -> const ServerData* {
        for (auto& server : ServerList)
            if (server.*flag) return &server;
        return nullptr;
    };
    const ServerData* server = first(&ServerData::IsRecentlyConnect);
    if (!server) server = first(&ServerData::IsNewServer);
    Choose(server ? *server : ServerList[0]);
}

void ServerSelectListener::Choose(const ServerData& server) {
    currentServerId = server.ServerId;
    SelectedServerText->text = server.ServerName;
    if (onServerChosen) onServerChosen();
}

void ServerSelectListener::Fill(Ref<Node> button, int serverIndex) {
    const ServerData& data = ServerList[serverIndex];
    auto isCalled = [&](const char* state) { return data.ServerState == Localization::Localize(state); };
    const char* icon = "icon_SmoothChannel";
    if (isCalled("Crowded")) icon = "icon_ComplexChannel";
    if (isCalled("Full Crowd")) icon = "icon_FullChannel";
    button->SetActive(true);
    button->Child(0)->Get<Image>()->sprite = Sprites::Find("renewuiresource", icon);
    button->Child(1)->Get<Text>()->text = data.ServerName;
    button->Child(2)->SetActive(data.IsNewServer);
    button->Child(3)->GetInChildren<Text>(true)->text = Format("X{0}", data.CharacterCount);
    auto& tapped = button->Get<Button>()->onClick;
    tapped.Clear();
    tapped.Add([self = Ref<ServerSelectListener>(this), serverIndex] { self->OnSelectServer(serverIndex); });
}

void ServerSelectListener::OnClickShowSelectServerWindow() {
    SoundManager::PlaySFX("ButtonTap");
    // The first server with `IsRecentlyConnect` has a place of its own above the others.
    const auto recent = std::ranges::find(ServerList, true, &ServerData::IsRecentlyConnect);
    const bool hasRecent = recent != ServerList.end();
    const int recentIndex = int(recent - ServerList.begin());
    RecentlyConnectServer->SetActive(false);
    if (hasRecent) {
        RecentlyConnectServer->SetActive(true);
        Fill(RecentlyConnectServer->Child(0), recentIndex);
    }
    ListAllBut(recentIndex);
    ServerScreenObj->SetActive(true);
}

void ServerSelectListener::ListAllBut(int recentIndex) {
    int shown = 0;
    for (int i = 0; i < ServerList.Count(); i++) {
        if (i == recentIndex) continue;
        if (shown == ServerListParent->ChildCount()) ServerListItemObj->Copy(ServerListParent);
        Fill(ServerListParent->Child(shown), i);
        shown++;
    }
    ServerListInfoText->node->SetActive(shown > 0);
    for (int i = shown; i < ServerListParent->ChildCount(); i++) ServerListParent->Child(i)->SetActive(false);
}

void ServerSelectListener::OnSelectServer(int serverIndex) {
    Choose(ServerList[serverIndex]);
    OnClickCloseSelectServerWindow();
}
void ServerSelectListener::OnClickCloseSelectServerWindow() {
    SoundManager::PlaySFX("ButtonTap");
    ServerScreenObj->SetActive(false);
}

void ServerSelectListener::OnClickServerStart() {
    SoundManager::PlaySFX("StartButton");
    Log(Format("Select {0} Server",
               currentServerId ? std::to_string(currentServerId) : Localization::Localize("Existing")));
    currentServerName = SelectedServerText->text;
    node->SetActive(false);
    UIScreenManager::Instance()->Show("LoadingWindowPanel");
    auto runner = CoroutineHandler::Instance();
    runner->RunCoroutine(AccountLogin::Get()->CharacterData());
    runner->RunCoroutine(Character_Generator::Update_Plyer_Playtime(CharacterPlayer, Player_PlayTime));
}

// --- Moving the account to another server

void ChangeServerSelectScreen::Show() {
    ActiveScreen::Show();
    int shown = 0;
    for (auto& server : ServerSelectListener::ServerList) {
        if (server.ServerId == currentServerId) continue;
        ShowOption(shown, server);
        shown++;
    }
    for (int i = shown; i < optionObjList.Count(); i++) optionObjList[i]->SetActive(false);
    optionContents->SetActive(false);
    if (shown) return;
    DynamicErrorScreen::Say("Not available at this time");  // there is no other server
    UIScreenManager::Instance()->ForceHide(ScreenName());
}
void ChangeServerSelectScreen::ShowOption(int index, const ServerSelectListener::ServerData& server) {
    constexpr bool alsoHidden = true;
    if (index == optionObjList.Count()) optionObjList.Add(optionObjList[0]->Copy(optionContents));
    Ref<Node> option = optionObjList[index];
    option->SetActive(true);
    option->GetInChildren<Text>(alsoHidden)->text = Localization::Localize(server.ServerName);
    SetMarked(index, false);
    auto& tapped = option->Get<Button>()->onClick;
    tapped.Clear();
    tapped.Add([self = Ref<ChangeServerSelectScreen>(this), index, server] { self->OnCheckOption(index, server); });
}
void ChangeServerSelectScreen::SetMarked(int option, bool on) { optionObjList[option]->Find("Check")->SetActive(on); }

void ChangeServerSelectScreen::OnShowOptions() {
    PlayButtonSFX();
    optionContents->SetActive(!optionContents->IsActiveIgnoringParents());
    if (selectedIndex != -1) SetMarked(selectedIndex, true);
}
void ChangeServerSelectScreen::OnCheckOption(int index, const ServerSelectListener::ServerData& server) {
    PlayButtonSFX();
    optionContents->SetActive(false);
    if (selectedIndex != -1) SetMarked(selectedIndex, false);
    selectedIndex = index;
    selectedServerId = server.ServerId;
    selectedText->text = Localization::Localize(server.ServerName);
}
void ChangeServerSelectScreen::OnUseButton() {
    PlayButtonSFX();
    if (selectedServerId == -1) return void(DynamicErrorScreen::Say("Please select a server"));
    if (processing) return;
    processing = true;
    CoroutineHandler::Instance()->RunCoroutine(ChangeServer(this, selectedServerId));
}
void ChangeServerSelectScreen::OnCloseButton() {
    PlayButtonSFX();
    OnBack();
}

Task ChangeServerSelectScreen::ChangeServer(Ref<ChangeServerSelectScreen> screen, int server) {
    co_await Ask({.script = "Login/ChangeServer",
                  .root = "ChangeServer",
                  .form = {{"targetServer", std::to_string(server)}},
                  .words = {{-690, "It cannot be used because there is a character of the same gender on the server."},
                            {-691, "You can't use it because you're currently in a guild."},
                            {-692, "No have tickets"}},
                  .take = [](const JSONNode&) {
                      DynamicErrorScreen::Say("Server change is complete. Please run the game again.", Loop::Quit);
                  }});
    if (screen) screen->processing = false;
}
