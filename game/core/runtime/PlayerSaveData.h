// Options that belong to the phone, not to the account. Whoever changes one saves the record at once.
#pragma once
#include "game/core/Game.h"

enum class SpeedType { NONE, X1, X2, X3 };  // of a stage

struct StoryPlaying {  // a story scene that was played
    int area = 0, number = 0, timing = 0, classJob = 0;
};
struct EventCheckDate {  // an event banner hidden for a day, since when
    std::string date, name;
};

class PlayerSaveData {
public:
    bool PartyNoApply = false, TitleApply = true, BossRaidNoApply = false, MinePopup = false, Character_Shadow = false;
    bool Female_AutoPlay = false, Male_AutoPlay = false, PushMessage = false, CompanionSkillCutApply = true,
         AuraApply = true;
    int CompanionAutoPickGradeOptionIndex = 0, InventoryAutoPickGradeOptionIndex = 0,
        InventotyAutoPickTierOptionIndex = 0;
    int InventoryAutoPickPotionOptionIndex = 0, GradeSelecteIndex = 1;
    List<StoryPlaying> isStoryPlaying;
    List<EventCheckDate> EventPanelCheckDate;
    SpeedType ForestSpeedType = SpeedType::NONE;
    std::string giftWaits;  // whom the day's gift has not been shown yet, and the day: intro and guide may come first

    static PlayerSaveData playerSaveData;  // the one that everybody reads and writes
    void init();                           // the defaults; keeps PushMessage
    static bool Load();                    // at start-up; false if it was damaged, so that the defaults hold
    // When the own character appears in a shared scene: read anew. True if the gathering place is now to be announced.
    static bool Reload(int playerLevel);
    static void Save();

    static bool AutoPlay();  // of the current character
    static void SetAutoPlay(bool on);
};
