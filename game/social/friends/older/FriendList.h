// Friends' names as an older script tells them, and the list that was asked for last.
#pragma once
#include "game/core/Game.h"

struct FriendList {
    enum class PlayerFriendsMainButtonState { MyFriends, Recommended, FriendRequest, Blocked, Invite };
    static inline PlayerFriendsMainButtonState friendsMainButtonState = PlayerFriendsMainButtonState::MyFriends;
    static Task InitializeFriendsData();  // loads the names into `friendPlayersList`
};
