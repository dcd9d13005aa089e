// Reads the sections of the character's data that belong to no other feature: stats, purse, blocked players, stages.
#include "engine/data/Format.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/records/ChatBlockList.h"
#include "game/core/reports/StaminaTimer.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/PlayTime.h"
#include "game/core/state/Records.h"
#include "game/core/state/Speed.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Stats.h"
#include "game/flow/select/CharacterLook.h"
#include "game/net/CharacterData.h"

using namespace GameInformation;

static void ReadWholeNumbers(const JSONNode& section) {
    const std::pair<const char*, int*> fields[] = {
        {"Char_ID", &UserCharacterID},
        {"Char_STR", &BaseStrength},
        {"Char_INT", &BaseIntelligence},
        {"Char_VIT", &BaseVitality},
        {"Char_DEX", &BaseDexterity},
        {"Char_LEVEL", &PlayerLevel},
        {"Char_SKILLPOINTS", &SkillsDataHandler::Instance().playerAvailableSP},
        {"Char_CurSta", &PlayerStamina},
        {"Char_MaxSta", &PlayerMaxStamina},
        {"Char_Weapon_Inventory", &Weapon_UnlockInventory_Count},
        {"Char_Armor_Inventory", &Armor_UnlockInventory_Count},
        {"Char_Items_Inventory", &Consumables_UnlockInventory_Count},
        {"Char_Material_Inventory", &Material_UnlockInventory_Count},
        {"Char_Pet_Inventory", &Companion_UnlockInventory_Count},
        {"Char_Accessory_Inventory", &Accessory_UnlockInventory_Count},
        {"Char_Costume_Inventory", &Costum_UnlockInventory_Count}};
    for (auto& [key, field] : fields) *field = section[key].AsInt();
    const std::pair<const char*, float*> floatFields[] = {
        {"Char_AGI", &BaseAgility}, {"Char_TimeSta", &CurrentStaminaTimer}, {"Char_CooldownSta", &MaxStaminaTimer}};
    for (auto& [key, field] : floatFields) *field = std::trunc(section[key].AsFloat());
}

static void ReadFractions(const JSONNode& section) {
    const std::pair<const char*, float*> fields[] = {{"Char_CRITDMG", &BaseCriticalDamage},
                                                     {"Movement_Speed", &PlayerMovementSpeed},
                                                     {"Movement_Speed_Scale", &PlayerMovementSpeedTimescale},
                                                     {"Attack_Speed_Scale", &PlayerAttackSpeed},
                                                     {"Chat_RepPointsCooldown", &Chat_RepPoints_CurrentCooldown},
                                                     {"Total_ReputationEvent_Points", &Chat_RepPoints_ConstCooldown}};
    for (auto& [key, field] : fields) *field = section[key].AsFloat();
}

CHARACTER_SECTION(Character_Basic_Stat) {
    ReadWholeNumbers(section);
    ReadFractions(section);
    constexpr int mineLevel = 10;
    const bool knowsOfMine = PlayerLevel >= mineLevel;  // otherwise the village will tell him
    PlayerSaveData::playerSaveData.MinePopup = knowsOfMine;
    PlayerClassRank = section["Char_PVPCLASS"].ToString();
    SetPlayerGold(section["Char_GOLD"].AsLong());
    SetPlayerGem(section["Char_GEM"].AsInt());
    Expirience = section["Char_EXP"].AsLong();
    if (section["isEventMessage"].AsInt() == 1) IsEventImageShow = true;
    if (std::string party = section["Party_ID"].AsText(); !party.empty() && party != "null") PartyID = party;
    StaminaTimer::Restart();
    const bool hasCooldownBegun = Chat_RepPoints_CurrentCooldown != Chat_RepPoints_ConstCooldown;
    isChat_RepPoints_Ready = Chat_RepPoints_CurrentCooldown <= 0 || !hasCooldownBegun;
    if (isChat_RepPoints_Ready) Chat_RepPoints_CurrentCooldown = Chat_RepPoints_ConstCooldown;
}

CHARACTER_SECTION(CharacterStat) { GameStatsInfo::UpdateStatsInfo(section); }

CHARACTER_SECTION(Character_BlockLists) {
    blockedPlayersList.clear();
    friendPlayersList.clear();  // its panel loads the names again
    ChatBlockList.clear();
    for (int i = 0; section.kind() == JSONNode::Kind::Array && i < section.Count(); i++) {
        BlockedPlayer player{.name = section[i]["name"].ToString(),
                             .level = section[i]["PlayerLevel"].ToString(),
                             .id = section[i]["PlayerRandId"].ToString(),
                             .gender = section[i]["PlayerCharacterGender"].ToString()};
        if (!IsBlocked(player.name)) ChatBlockList.Add(player);
    }
}

CHARACTER_SECTION(EquippedCharacter_Style) {
    CharacterLook& look = CharacterLook::Of(CharacterPlayer);
    look.hair = section["Hair_Style"].AsInt();
    look.face = section["Face_Style"].AsInt();
}

CHARACTER_SECTION(Stage_Clear_Stars) {
    ChangeStageAvail = section[0]["unlockStage"].AsInt();
    StageAvailable = ChangeStageAvail;  // otherwise the last character's stage would stay chosen
    StageStarAcount = 0;
    StageStarCtr.assign(MAX_STAGENUM, "");
    if (ChangeStageAvail < 1) return;
    for (int i = 1; i < section.Count(); i++) {  // row 0 was the highest stage; row i is about stage i
        StageStarCtr[section[i]["unlockStage"].AsInt() - 1] = section[i]["starGrade"].Value();
        const std::string& grade = StageStarCtr[i - 1];  // of stage i, such as "3stars"
        if (!grade.empty() && grade[0] >= '1' && grade[0] <= '3') StageStarAcount += grade[0] - '0';
    }
}

CHARACTER_SECTION(Achievement_Notification) {
    AchievementsToNotify.clear();
    for (int i = 0; i < section.Count(); i++) AchievementsToNotify.Add(section[i]["Achievement_Title"].ToString());
}
