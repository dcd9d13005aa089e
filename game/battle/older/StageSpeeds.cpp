// Asks the server only for speeds and ranges: of the character, the stage's monsters and the own companions. Usually
// they come with the rest of the data.
#include "game/battle/older/StageSpeeds.h"

#include "engine/data/Format.h"
#include "game/battle/companions/PetRecord.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/state/Monsters.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/items/equipment/EquipmentAnswers.h"
#include "game/net/InfoAndStats.h"
#include "game/net/OlderRequest.h"
#include "game/ui/ReadOnlyValue.h"

using namespace GameInformation;

Task StageSpeeds::Load_Info_and_Stats() {
    return RequestCharacterInfoAndStats([](const JSONNode& answer) {
        const JSONNode row = answer["Character_Info_Data"][0];
        PlayerMovementSpeed = row["Movement_Speed"].AsFloat();
        PlayerMovementSpeedTimescale = row["Movement_Speed_Scale"].AsFloat();
        PlayerAttackSpeed = row["Attack_Speed_Scale"].AsFloat();
    });
}

Task StageSpeeds::LoadSpawnMonsterDetails() {
    co_await OlderRequest::Post("MonsterSpawn/SpawnMonsterPerStage/midSpawn_Monster",
                                {{"stage", std::to_string(StageAvailable + 1)}}, [](const std::string& answer) {
                                    auto fields = Split(answer, '@');
                                    for (auto [speed, field] : {std::pair(&MonsterKind::speed, 8),
                                                                {&MonsterKind::walkTimescale, 11},
                                                                {&MonsterKind::attackTimescale, 12}}) {
                                        auto numbers = Split(fields[field], ',');
                                        for (int i = 0; i < monsterKinds.Count(); i++)
                                            monsterKinds[i].*speed = float(ParseDouble(numbers[i]));
                                    }
                                });
}

// --- Companions

static Ref<Pet_ControlEvent> Companion(const std::string& name) {
    for (auto* one : Pet_ControlEvent::AllOnField())
        if (one->OriginalName == PetRecord::RemoveDigitsAndSpaces(name)) return one;
    LogError("No companion here is called " + name + ".");
    return {};
}

struct CompanionField {
    const char* key;
    int field;  // its index in older servers' answers
    float PetSupport::*member;
};
static constexpr CompanionField companionFields[] = {
    {"Companion_Attack1_Distance", 24, &PetSupport::petAttack1Distance},
    {"Companion_Attack2_Distance", 25, &PetSupport::petAttack2Distance},
    {"Companion_Skill_Distance", 26, &PetSupport::petSkillDistance},
    {"Companion_DistanceFromCharacter", 29, &PetSupport::petDistanceToPlayer},
    {"MinusDistance", 30, &PetSupport::petMinusMovementDistance},
    {"MS_Timescale", 31, &PetSupport::petMovementSpeedTimeScale},
    {"ASPD_Timescale", 32, &PetSupport::petAttackSpeedTimeScale}};

static void ReadTeam(const std::string& answer) {
    constexpr float ahead = 3;
    const JSONNode rows = JSONNode::Parse(answer)["Equipped_Items"]["EquippedCompanions"];
    for (int i = 0; i < rows.Count(); i++) {
        const JSONNode row = rows[i];
        auto pet = Companion(row["Companion_Name"].AsText());
        if (!pet) continue;
        pet->petTypeName = row["Companion_Type"].AsText();
        for (auto& [key, field, member] : companionFields) (*pet).*member = row[key].AsFloat();
        if (float speed = row["Companion_Movespeed"].AsFloat(); speed != 0) pet->petMovementSpeed = speed;
        pet->petMovementDistance = ahead + std::max({pet->petAttack1Distance, pet->petAttack2Distance,
                                                     pet->petSkillDistance, row["Companion_Range"].AsFloat()});
    }
}

static void ReadTeamFromOlderServer(const std::string& answer) {
    constexpr int kind = 18, speed = 19, distance = 28;
    if (answer == "2") return;
    auto sections = Split(answer, '+');
    if (ParseInt(Split(sections[0], ':')[3]) == 0) return;  // nobody is in the team
    List<List<std::string>> fields;
    for (auto& field : Split(sections[4], '@')) fields.Add(Split(field, ','));
    for (int i = 0; i < fields[0].Count(); i++) {
        auto pet = Companion(fields[0][i]);
        if (!pet) continue;
        auto number = [&](int field) { return float(ParseDouble(fields[field][i])); };
        pet->petTypeName = fields[kind][i];
        for (auto& [key, field, member] : companionFields) (*pet).*member = number(field);
        if (!fields[speed][i].empty()) pet->petMovementSpeed = number(speed);
        pet->petMovementDistance = number(distance);
    }
}

Task StageSpeeds::Equipped_Items() {
    if (ReadOnlyValue::LocalServer)
        co_await OtherPlayerEquipment::EquipmentItemRest(ReadTeam, -1, -1);
    else
        co_await OlderRequest::Post("LoadPlayerData_SP/Player_Equipment/Equipped_Items", {}, ReadTeamFromOlderServer);
}
