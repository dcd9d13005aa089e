// Players one knows, in five lists, and the one a search has found.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

struct Friend {  // as servers tell it; a list that knows nothing of a value leaves it empty
    std::string name, level, gender, id, online, channel, date;
    static Friend Read(const JSONNode& data);
    bool IsOnline() const { return !online.empty() && online.find("Off") == online.npos; }
};

struct FriendData {
    enum EDataKinds { FRIEND, RECOMMEND, REQUEST, SEND, BLOCK, SEARCH, END };
    static List<Friend>& Of(int kind);
};
