// What stages ask of the game server. Stages count from 0 here, from 1 there.
#pragma once
#include "game/battle/results/DropItem.h"
#include "game/net/Ask.h"

struct StageResult;

struct renewForest {
    // --- Before it
    using StaminaOfParty = std::function<void(bool someoneLacks, const std::map<int, int>& enoughByMember,
                                              const std::map<int, std::string>& names)>;
    static Task PartyStaminaCheck(int stage, std::string PartyName, StaminaOfParty action);
    static Task DropPreviewMap(int MapNumber, std::function<void()> action = {});
    static Task DropPreview(int stage);
    static Task SetRequiredStamina();                    // of the chosen stage
    static inline void (*enterChosenStage)() = nullptr;  // the world map's way in, for replays and runs

    // --- After it, as `StageResult` has it. What was paid for is given once, however often it is asked for.
    static Task DropZone();  // drops, then the clear
    static Task StageClear(StageResult result);
    static void ShowDrops(const JSONNode& data);
    static void UnlockNextStage(int clearedStage);  // alone says how far the character has come; the party hears of it
    static Task PlayerLevelUP(int charLevelholder);
    static TaskOf<Answer> Revive();

    static void ResetAchievementValue();
    static void BackToLobby();
    static Task textErrorPhp(std::string phpName, std::string json);
};
