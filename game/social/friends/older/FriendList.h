// Loads friends' names from an older script, and keeps which list was opened last.
#pragma once
#include "game/core/Game.h"

struct FriendList {
    enum class PlayerFriendsMainButtonState { MyFriends, Recommended, FriendRequest, Blocked, Invite };
    static inline PlayerFriendsMainButtonState friendsMainButtonState = PlayerFriendsMainButtonState::MyFriends;
    static Task InitializeFriendsData();  // loads the names into `friendPlayersList`
};
