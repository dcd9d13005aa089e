// Reports to the analytics service what players do, with one function for each event.
#pragma once
#include <string_view>

#include "game/core/Game.h"

class FirebaseAnalyticsManager {
public:
    static void Login(std::string_view method);  // method: the kind of account
    static void SignUp(std::string_view method);
    static void TutorialBegin();
    static void TutorialComplete(bool skip);
    static void LevelUp(int level);
    static void Level10();
    static void Level20();
    static void StageClear(int level, int stage, int firstClear);
    static void Achievement(int id);
    static void SelectContent(int type);  // 1 village, 2 stage or daily dungeon, 3 forest mine, 4 cave mine
    static void RouletteEvent(int type);  // 1 opened, 2 spun, 3 and 4 costumes exchanged
    static void InAppItemPurchase(std::string_view productId);
    static void SpendDia(int id, int value);
    static void EarnDia(int value);
    static void PlayTime(int minutes);
    static void Test1();
    static void Test2();
};
