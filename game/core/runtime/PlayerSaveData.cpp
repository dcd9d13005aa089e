#include "game/core/runtime/PlayerSaveData.h"

#include "game/core/runtime/CustomUtility.h"

RECORD(StoryPlaying, area, number, timing, classJob)
RECORD(EventCheckDate, date, name)
RECORD(PlayerSaveData, PartyNoApply, TitleApply, BossRaidNoApply, MinePopup, Character_Shadow, Female_AutoPlay,
       Male_AutoPlay, PushMessage, CompanionSkillCutApply, AuraApply, CompanionAutoPickGradeOptionIndex,
       InventoryAutoPickGradeOptionIndex, InventotyAutoPickTierOptionIndex, InventoryAutoPickPotionOptionIndex,
       GradeSelecteIndex, isStoryPlaying, EventPanelCheckDate, ForestSpeedType)

static constexpr std::string_view key = "PlayerSaveData";

PlayerSaveData PlayerSaveData::playerSaveData;

void PlayerSaveData::init() {
    bool push = PushMessage;
    *this = PlayerSaveData();
    PushMessage = push;
}

void PlayerSaveData::Save() { CustomUtility::Save(key, playerSaveData); }

void PlayerSaveData::Load() {
    auto stored = CustomUtility::Load<PlayerSaveData>(key);
    if (stored) {
        playerSaveData = *stored;
        return;
    }
    if (Settings::Has(key)) Log("the stored options cannot be read, so the defaults hold");
    playerSaveData = PlayerSaveData();
    Save();
}

bool PlayerSaveData::Reload(int playerLevel) {
    bool told = playerSaveData.MinePopup;
    Load();
    playerSaveData.MinePopup = told;
    bool tell = !told && playerLevel > 9;
    if (tell) playerSaveData.MinePopup = true;
    Save();
    return tell;
}

bool PlayerSaveData::AutoPlay() { return isFemale() ? playerSaveData.Female_AutoPlay : playerSaveData.Male_AutoPlay; }
void PlayerSaveData::SetAutoPlay(bool on) {
    (isFemale() ? playerSaveData.Female_AutoPlay : playerSaveData.Male_AutoPlay) = on;
    Save();
}
