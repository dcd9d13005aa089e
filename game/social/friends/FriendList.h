// The player's friends, and which of the lists about them is open.
#pragma once
#include "game/core/runtime/Endings.h"

struct FriendList {
    enum class PlayerFriendsMainButtonState { MyFriends, Recommended, FriendRequest, Blocked, Invite };
    struct playerFriendsInfo {
        std::string playerFriendsName;
        int playerFriendLevel = 0;
        std::string playerState;
        int playerFriendGender = 0, playerID = 0;
    };
    static inline PlayerFriendsMainButtonState friendsMainButtonState = PlayerFriendsMainButtonState::MyFriends;
    static inline List<playerFriendsInfo> playerFriendsList;
    static inline int totalOnline = 0, totalFriends = 0;
};
inline const bool friendsEnd =
    EndsWithCharacter(FriendList::playerFriendsList, FriendList::totalOnline, FriendList::totalFriends);
