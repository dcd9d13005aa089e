// Friends, requests and blocked players, as the server keeps them.
#pragma once
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/social/friends/Friend.h"

struct Friend_Instance : ServerRequestArea {
    enum Answering { Accept, Cancel, Reject };  // accepts or rejects a received request, cancels a sent one

    // Each loads one list of `FriendData`.
    TaskOf<Answer> PlayerFriendsList();
    TaskOf<Answer> RecommendedFriends();
    TaskOf<Answer> FriendRequest();
    TaskOf<Answer> FriendAddList();
    TaskOf<Answer> FriendBlockList();
    TaskOf<Answer> SearchPlayer(std::string name);

    TaskOf<Answer> AddFriends(Friend who);
    TaskOf<Answer> AcceptFriends(Friend who, Answering type);
    TaskOf<Answer> RemoveFriend(std::string name);
    TaskOf<Answer> UnBlock(std::string name);
    TaskOf<Answer> FriendBlockPlayer(std::string name);  // neither sees the other any more
};
