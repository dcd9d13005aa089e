// Stories before and after a stage: which ones the server offers, and the lines of the chosen one.
#pragma once
#include "game/core/Game.h"
#include "game/core/runtime/PlayerSaveData.h"

struct StoryLine {                           // as the server sends it
    std::string L_SpriteName, R_SpriteName;  // "No Image": no character on this side
    int L_AnimKinds = 0, R_AnimKinds = 0;    // 1: the character moves in, 2: it shakes, 3: the whole picture shakes
    float L_AnimValue = 0, R_AnimValue = 0;  // seconds of this motion
    float L_SizeX = 0, L_SizeY = 0, R_SizeX = 0, R_SizeY = 0;
    std::string m_FoucsName, m_StoryString;  // the speaker's name; the text, with colour tags
    int m_Focus = 0;                         // the speaker's side: 0 left, otherwise right
    std::string m_BGMSound, m_SFXSound;
    float m_BGMSoundpitch = 1, m_SFXSoundpitch = 1;
    int m_SFX_URLNumber = 0;
};

struct StoryGenerator {
    // Area and Number count from 1; Timing: 0 before the stage, 1 after it.
    static inline int Area = 0, Number = 0, Timing = 0;
    static inline List<StoryLine> storyLines;
    static inline List<StoryPlaying> offered;

    static Task StoryChechk();         // asks which stories there are for this character
    static TaskOf<bool> StoryStart();  // loads the chosen story; false: there is none, and play goes on without it
    static bool HasUnseenStory();      // whether a story is offered that the player has not seen
    static void MarkStorySeen();
};
