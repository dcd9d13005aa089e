// Small files in which the phone keeps what it knows of its player between two starts.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

struct CharInfo {
    bool intro = false;         // "/GameCut.skip": the intro was left early
    bool accept = false;        // "/GameAgre.skip": the terms were accepted
    int CharGen = 0;            // "/GameAgre.skip": the character played last, 0 or 1
    int CurrentPlayTime = 0;    // "/PlayTime.time": in seconds
    bool haveAccLogin = false;  // "/Acc.logs": an account has signed in here
};

// Saves the game state to these files, and loads it again. A missing or damaged file changes nothing.
struct Skip {
    static void SkipScene();
    static void SaveScene();
    static void SkipAgre();
    static void SaveSkip();
    static void SaveLastCharGen();
    static void GetPlayTime();
    static void SavePlayTime();
    static void LoadAccountStat();
    static void SaveAccountStat();
    static void SignOut();  // the next start asks for the account
};

// For tests: signs in without a player's account, by a random number that the phone keeps.
class RandIdGenStat : public Component {
public:
    static inline Ref<RandIdGenStat> GetId;
    void UserID();
    void OnFirstFrame() override { GetId = this; }
};
