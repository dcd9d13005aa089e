// The requests of stages to the game server. The first stage is 0 in the game, and 1 on the server.
#pragma once
#include "game/battle/results/DropItem.h"
#include "game/net/Ask.h"

struct StageResult;

struct renewForest {
    // --- Before a stage
    using StaminaOfParty = std::function<void(bool someoneLacks, const std::map<int, int>& enoughByMember,
                                              const std::map<int, std::string>& names)>;
    static Task PartyStaminaCheck(int stage, std::string PartyName, StaminaOfParty action);
    static Task DropPreviewMap(int MapNumber, std::function<void()> action = {});
    static Task DropPreview(int stage);
    static Task SetRequiredStamina();                    // sets PlayerRequiredStamina for the chosen stage
    static inline void (*enterChosenStage)() = nullptr;  // starts the chosen stage again; the world map sets it

    // --- After a stage, with the values of `StageResult`. The server gives a reward once, however often it is asked
    // for it.
    static Task DropZone();  // asks for the drops, then reports the clear
    static Task StageClear(StageResult result);
    static void ShowDrops(const JSONNode& data);
    // Names the drops at the top of the next scene, for a player whose party goes on before he has seen them.
    static Task TellDropsInNextScene();
    // opens the next stage for the character, and tells the party
    static void UnlockNextStage(int clearedStage);
    static Task PlayerLevelUP(int charLevelholder);
    static TaskOf<Answer> Revive();

    static void ResetAchievementValue();
    static void BackToLobby();
    static Task textErrorPhp(std::string phpName, std::string json);
};
