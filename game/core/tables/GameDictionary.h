// The tables that are the same for every player: items, companions, dungeons, recipes, prices. The server sends them
// once, when the first character starts to play; they stay until the game ends. Each topic has its own header:
//
//   #include "game/core/tables/Companions.h"
//   for (auto& companion : GameDictionary::companionInfoList) ...
#pragma once
#include "game/core/Game.h"

namespace GameDictionary {

inline bool IsLoadedAll = false;

// Fails if the server refuses or a table comes damaged that nobody can play without; then it can be tried again.
Task LoadAllData();
Task LoadLimitedShop();  // that alone once more: it is open for a time, and then again

// Takes tables from an answer, in place of all that were there.
void gameData(const JSONNode& tables);

inline std::vector<std::function<void(const JSONNode&)>> onBuffData;  // the same answer brings the kinds of buffs

}  // namespace GameDictionary
