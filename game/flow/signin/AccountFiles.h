// What the phone remembers of its player between two starts, in small files of its own.
#pragma once
#include "engine/core/Component.h"
#include "game/core/Game.h"

struct CharInfo {
    bool intro = false;         // "/GameCut.skip": the intro was left early
    bool accept = false;        // "/GameAgre.skip": the terms were accepted
    int CharGen = 0;            // "/GameAgre.skip": the place played last
    int CurrentPlayTime = 0;    // "/PlayTime.time": in seconds
    bool haveAccLogin = false;  // "/Acc.logs": an account has signed in here
};

// Between these files and the game state. A missing or damaged file changes nothing.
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
    static void SignOut();  // the next start asks who plays
};

// Signs in with a number that this phone has made up once, for trials without a player's account.
class RandIdGenStat : public Component {
public:
    static inline Ref<RandIdGenStat> GetId;
    void UserID();
    void OnFirstFrame() override { GetId = this; }
};
