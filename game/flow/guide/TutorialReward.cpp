// Loads the character's values again after a lesson's reward. Other requests do not need this: their answers contain
// the changed values.
#include "game/flow/guide/TutorialReward.h"

#include "engine/net/rooms/RoomClient.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Party.h"
#include "game/core/state/Records.h"
#include "game/core/state/Stats.h"
#include "game/core/state/Tutorial.h"
#include "game/flow/guide/Guide.h"
#include "game/net/InfoAndStats.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static void ReadCharacterStats(const JSONNode& row) {  // values that the answer lacks stay as they are
    std::pair<const char*, int*> counts[] = {
        {"STR", &BaseStrength},
        {"INT", &BaseIntelligence},
        {"VIT", &BaseVitality},
        {"DEX", &BaseDexterity},
        {"PlayerLevel", &PlayerLevel},
        {"PlayerSkillPoints", &SkillsDataHandler::Instance().playerAvailableSP},
        {"Current_Stamina", &PlayerStamina},
        {"Max_Stamina", &PlayerMaxStamina},
        {"Weapon_UnlockedInventory_Count", &Weapon_UnlockInventory_Count},
        {"Armor_UnlockedInventory_Count", &Armor_UnlockInventory_Count},
        {"Consumables_UnlockedInventory_Count", &Consumables_UnlockInventory_Count},
        {"Material_UnlockedInventory_Count", &Material_UnlockInventory_Count},
        {"Companion_UnlockedInventory_Count", &Companion_UnlockInventory_Count}};
    for (auto& [key, value] : counts)
        if (row.HasKey(key)) *value = row[key].AsInt();
    std::pair<const char*, float*> measures[] = {{"AGI", &BaseAgility},
                                                 {"CRIT_DMG", &BaseCriticalDamage},
                                                 {"Stamina_Time", &CurrentStaminaTimer},
                                                 {"Cooldown", &MaxStaminaTimer},
                                                 {"Movement_Speed", &PlayerMovementSpeed},
                                                 {"Movement_Speed_Scale", &PlayerMovementSpeedTimescale},
                                                 {"Attack_Speed_Scale", &PlayerAttackSpeed},
                                                 {"Chat_RepPointsTime", &Chat_RepPoints_CurrentCooldown},
                                                 {"Chat_RepPointsCooldown", &Chat_RepPoints_ConstCooldown}};
    for (auto& [key, value] : measures)
        if (row.HasKey(key)) *value = row[key].AsFloat();

    if (row.HasKey("PlayerClass")) PlayerClassRank = row["PlayerClass"].AsText();
    if (!row["PlayerGold"].AsText().empty()) SetPlayerGold(row["PlayerGold"].AsLong());
    if (row.HasKey("Gem")) SetPlayerGem(row["Gem"].AsInt());
    if (row.HasKey("PlayerExperience")) Expirience = row["PlayerExperience"].AsLong();
    if (row["isShowEventMessage"].AsInt() == 1) IsEventImageShow = true;
    if (!row["Party_ID"].AsText().empty()) PartyID = row["Party_ID"].AsText();
    isChat_RepPoints_Ready =
        Chat_RepPoints_CurrentCooldown <= 0 || Chat_RepPoints_CurrentCooldown == Chat_RepPoints_ConstCooldown;
    if (isChat_RepPoints_Ready) Chat_RepPoints_CurrentCooldown = Chat_RepPoints_ConstCooldown;
}

Task TutorialReward::Load_Info_and_Stats() {
    auto isRead = std::make_shared<bool>(false);
    co_await RequestCharacterInfoAndStats([isRead](const JSONNode& data) {
        ReadCharacterStats(data["Character_Info_Data"][0]);
        if (data.HasKey("CharacterStat")) GameStatsInfo::UpdateStatsInfo(data["CharacterStat"]);
        *isRead = true;
    });
    if (!*isRead || !UIScreenManager::isInstance()) co_return;
    UIScreenManager::Instance()->AllBack();
    // A newcomer whom the guide still leads goes on from here, without a reload.
    if (TutorialDone() && !RoomClient::Game().GetRoom()) Guide::ReloadVillage();
}
