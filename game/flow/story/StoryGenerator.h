// Stories before a stage and after its clear: which the server offers, and the lines of the chosen one.
#pragma once
#include "game/core/Game.h"
#include "game/core/runtime/PlayerSaveData.h"

struct StoryLine {                           // as the server tells it
    std::string L_SpriteName, R_SpriteName;  // "No Image": nobody
    int L_AnimKinds = 0, R_AnimKinds = 0;    // 1 comes in, 2 is shaken, 3 all is shaken
    float L_AnimValue = 0, R_AnimValue = 0;  // for so many seconds
    float L_SizeX = 0, L_SizeY = 0, R_SizeX = 0, R_SizeY = 0;
    std::string m_FoucsName, m_StoryString;  // who speaks; with colours
    int m_Focus = 0;                         // on the side: 0 left
    std::string m_BGMSound, m_SFXSound;
    float m_BGMSoundpitch = 1, m_SFXSoundpitch = 1;
    int m_SFX_URLNumber = 0;
};

struct StoryGenerator {
    static inline int Area = 0, Number = 0, Timing = 0;  // counted from 1; 0 before the stage, 1 after it
    static inline List<StoryLine> storyLines;
    static inline List<StoryPlaying> offered;

    static Task StoryChechk();         // what there is for this character
    static TaskOf<bool> StoryStart();  // fetches the chosen one; false: there is none, and one goes on without it
    static bool HasUnseenStory();      // offered, and not seen yet
    static void MarkStorySeen();
};

// So many letters of a text with colours: none is cut apart, and what is open is closed.
std::string FirstLetters(const std::string& text, int letterCount);
