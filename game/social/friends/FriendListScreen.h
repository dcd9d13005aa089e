// The panel of friends, recommended players, requests, blocked players, and a search.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/ListScreen.h"
#include "game/social/friends/renewFriend.h"

class FriendListScreen : public ListScreen {
public:
    Ref<Node> searchBar, hint;
    Ref<InputField> searchField;
    Ref<Text> hintText;

    void OnSearchButtonClick();
    void ShowChanges();  // by another player
    void Redraw() override;

protected:
    TaskOf<bool> Load(int tab) override;

private:
    void PlaceListAndHint();
    void Draw(ListRow& row, const Friend& person);
    void DrawButtons(ListRow& row, const Friend& person);
    Task Do(TaskOf<Answer> deed);
    Task RefreshFriendRequestCount();
};
