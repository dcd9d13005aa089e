// How fast a character and a stage's monsters are, asked for alone. Usually both come with all the rest.
#include "game/battle/stage/StageSpeeds.h"

#include "engine/data/Format.h"
#include "game/core/state/Account.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/net/OlderRequest.h"

using namespace GameInformation;

Task StageSpeeds::Load_Info_and_Stats() {
    int tag = CEncryption::createEncode(UserIDRandNumber + CharacterPlayer);
    co_await WWWUtility::Post("LoadPlayerData_SP/Player_Equipment/renew_Character_InfoAndStats",
                              {{"uuid", userUniqueID},
                               {"encodeClient", std::to_string(tag)},
                               {"idnum", std::to_string(UserIDRandNumber)},
                               {"chargen", std::to_string(CharacterPlayer)}},
                              [](const std::string& answer) {
                                  JSONNode row =
                                      WWWUtility::Open(answer, "Character_InfoAndStats")["Character_Info_Data"][0];
                                  PlayerMovementSpeed = row["Movement_Speed"].AsFloat();
                                  PlayerMovementSpeedTimescale = row["Movement_Speed_Scale"].AsFloat();
                                  PlayerAttackSpeed = row["Attack_Speed_Scale"].AsFloat();
                              });
}

Task StageSpeeds::LoadSpawnMonsterDetails() {
    co_await OlderRequest::Post("MonsterSpawn/SpawnMonsterPerStage/midSpawn_Monster",
                                {{"stage", std::to_string(StageAvailable + 1)}}, [](const std::string& answer) {
                                    auto fields = Split(answer, '@');
                                    for (auto [list, field] : {std::pair(&Monster_MovementSpeed, 8),
                                                               {&Monster_MovementSpeedTimescale, 11},
                                                               {&Monster_AttackSpeedTimescale, 12}}) {
                                        list->clear();
                                        for (auto& number : Split(fields[field], ','))
                                            list->Add(float(ParseDouble(number)));
                                    }
                                });
}
