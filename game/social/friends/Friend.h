// Lists of players: friends, recommended players, requests, blocked players, and the result of a search.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct Friend {  // as the server describes a player; fields that a list does not have are empty
    std::string name, level, gender, id, online, channel, date;
    static Friend Read(const JSONNode& data);
    bool IsOnline() const { return !online.empty() && online.find("Off") == online.npos; }
};

struct FriendData {
    enum EDataKinds { FRIEND, RECOMMEND, REQUEST, SEND, BLOCK, SEARCH, END };
    static List<Friend>& Of(int kind);
};
