// The tables that are the same for every player: items, companions, dungeons, recipes, prices. The server sends them
// once, when the first character starts to play; they stay until the game ends. Each topic has its own header:
//
//   #include "game/core/tables/Companions.h"
//   for (auto& companion : GameDictionary::companionInfoList) ...
#pragma once
#include "game/core/Game.h"

namespace GameDictionary {

inline bool IsLoadedAll = false;

// Throws if the server refuses, or if a table that the game cannot do without is damaged. Call it again later to try
// once more.
Task LoadAllData();
Task LoadLimitedShop();  // loads only the limited shop again, which opens and closes while the game runs

// Replaces all tables by those of an answer.
void gameData(const JSONNode& tables);

inline std::vector<std::function<void(const JSONNode&)>> onBuffData;  // called with the answer's table of buffs

}  // namespace GameDictionary
