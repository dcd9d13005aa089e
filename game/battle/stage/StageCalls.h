// What stages ask of the game server. Stages count from 0 here, from 1 there.
#pragma once
#include "game/battle/stage/DropItem.h"
#include "game/net/Ask.h"

struct ClearedStage {
    int stage = 0;
    int seconds = 0;
};

struct renewForest {
    // --- Before it
    using StaminaOfParty =
        std::function<void(bool someoneLacks, const std::map<int, int>& by, const std::map<int, std::string>& names)>;
    static Task PartyStaminaCheck(int stage, std::string PartyName, StaminaOfParty action);
    static Task DropPreviewMap(int MapNumber, std::function<void()> action = {});
    static Task DropPreview(int stage);
    static Task SetRequiredStamina();  // of the chosen stage

    // --- After it. What was paid for is given once, however often it is asked for.
    static Task DropZone(ClearedStage cleared);  // drops, then the clear, then the panel that shows them
    static Task StageClear(ClearedStage cleared);
    static Task PlayerLevelUP(int charLevelholder);
    static TaskOf<Answer> Revive();

    static void ResetAchievementValue();
    static void BackToLobby();
    static Task textErrorPhp(std::string phpName, std::string json);
};
