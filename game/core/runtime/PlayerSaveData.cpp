#include "game/core/runtime/PlayerSaveData.h"

#include "game/core/runtime/CustomUtility.h"
#include "game/core/state/Account.h"

RECORD(StoryPlaying, area, number, timing, classJob)
RECORD(EventCheckDate, date, name)
RECORD(PlayerSaveData, PartyNoApply, TitleApply, BossRaidNoApply, MinePopup, Character_Shadow, Female_AutoPlay,
       Male_AutoPlay, PushMessage, CompanionSkillCutApply, AuraApply, CompanionAutoPickGradeOptionIndex,
       InventoryAutoPickGradeOptionIndex, InventotyAutoPickTierOptionIndex, InventoryAutoPickPotionOptionIndex,
       GradeSelecteIndex, isStoryPlaying, EventPanelCheckDate, ForestSpeedType, giftWaits)

static constexpr std::string_view key = "PlayerSaveData";

PlayerSaveData PlayerSaveData::playerSaveData;

void PlayerSaveData::init() {
    bool push = PushMessage;
    *this = PlayerSaveData();
    PushMessage = push;
}

void PlayerSaveData::Save() { CustomUtility::Save(key, playerSaveData); }

bool PlayerSaveData::Load() {
    if (auto stored = CustomUtility::Load<PlayerSaveData>(key)) {
        playerSaveData = *stored;
        return true;
    }
    bool damaged = Settings::Has(key);
    if (damaged) LogError("the stored options cannot be read, so the defaults hold");
    playerSaveData.init();
    Save();
    return !damaged;
}

bool PlayerSaveData::Reload(int playerLevel) {
    constexpr int mineOpensAt = 10;
    bool wasToldBefore = playerSaveData.MinePopup;  // that the mine is open
    bool isUndamaged = Load();
    bool wasTold = isUndamaged && wasToldBefore;
    bool tellsNow = !wasTold && playerLevel >= mineOpensAt;
    playerSaveData.MinePopup = wasTold || tellsNow;
    Save();
    return tellsNow;
}

static bool& AutoPlayOfCurrentCharacter() {
    PlayerSaveData& data = PlayerSaveData::playerSaveData;
    return GameInformation::Gender() == 0 ? data.Male_AutoPlay : data.Female_AutoPlay;
}
bool PlayerSaveData::AutoPlay() { return AutoPlayOfCurrentCharacter(); }
void PlayerSaveData::SetAutoPlay(bool on) {
    AutoPlayOfCurrentCharacter() = on;
    Save();
}
