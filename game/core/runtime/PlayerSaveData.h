// Options that belong to the phone, not to the account. Call Save after changing one.
#pragma once
#include "game/core/Game.h"

enum class SpeedType { NONE, X1, X2, X3 };  // how fast a stage runs

struct StoryPlaying {  // a story scene that was played
    int area = 0, number = 0, timing = 0, classJob = 0;
};
struct EventCheckDate {  // an event banner that the player has hidden for a day, and that day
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
    std::string giftWaits;  // the character and the day whose attendance gift has not been shown yet; "": none

    static PlayerSaveData playerSaveData;  // the options in use
    void init();                           // sets the defaults, but keeps PushMessage
    static bool Load();                    // called at start-up; false if the record was damaged, and the defaults hold
    // Reads the options again as the village opens. Returns true once, from level 10 on: the caller then tells the
    // player that the mine and the jungle are open.
    static bool Reload(int playerLevel);
    static void Save();

    static bool AutoPlay();  // whether the current character has auto play on
    static void SetAutoPlay(bool on);
};
