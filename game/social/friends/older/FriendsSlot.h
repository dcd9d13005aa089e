// A row of an older list of players. It disappears once one of its buttons has done its work.
#pragma once
#include "game/core/Game.h"

class FriendsSlot : public Component {
public:
    Ref<Text> playerNameText, playerLevelText;  // the latter "LV 12"
    int playerID = 0;

    void OnSendFriendRequestClick();
    void OnAcceptClick();
    void OnDeclineClick();
    void OnRemoveClick();
    void OnUnblockClick();

private:
    Task Post(std::string script, bool withAccount, std::function<void()> done = {});
    Task Remove();
    Task Unblock();
};
