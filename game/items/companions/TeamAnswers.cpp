// Reads a team of companions from the server's answer: another player's team, or the player's own when it is loaded
// again.
#include "game/core/records/AnswerFields.h"
#include "game/core/state/Account.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/net/WWWUtility.h"

using P = PetItem;

constexpr AnswerField<PetItem> fields[] = {
    {"Equipment_Name", &P::petName},
    {"Skill_Name", &P::petSkillName},
    {"Cooldown", &P::petSkillTime},
    {"Effect_Rate", &P::petSkillDamageMultiplier},
    {"Inventory_Companion_ItemID", &P::itemID},
    {"Sell_Price", &P::petPrice},
    {"Attack_Min", &P::petAttackMin},
    {"Attack_Max", &P::petAttackMax},
    {"PvP_ATK_MIN", &P::petPVPAttackMin},
    {"PvP_ATK_MAX", &P::petPVPAttackMax},
    {"HP", &P::petCurHP},
    {"HP", &P::petMaxHP},
    {"Defense", &P::petDefense},
    {"Crit_Rate", &P::petCritRate},
    {"Companion_Level", &P::petLevel},
    {"Current_Exp", &P::pveCurrentEXP},
    {"Required_Exp", &P::pveRequiredEXP},
    {"Companion_Loyalty", &P::petLoyalty},
    {"Strengthen_Level", &P::petStrengthenLevel},
    {"Current_Strengthen_Exp", &P::strengthenCurrentEXP},
    {"Required_Strengthen_Exp", &P::strengthenRequiredEXP},
    {"Strengthen_Exp_Rate", &P::strengthenEXPGiven},
    {"Max_Strengthen_Level", &P::petMaxStrengthenLevel},
    {"Companion_Type", &P::petType},
    {"Companion_MovementSpeed", &P::petMovementSpeed},
    {"Attack1_Distance", &P::petAttack1Distance},
    {"Attack2_Distance", &P::petAttack2Distance},
    {"Skill_Distance", &P::petSkillDistance},
    {"Dungeon_StartingPoint", &P::petPositionIndex},
    {"Range", &P::petMovementDistance},
    {"Extended_Value", &P::petMinusMovementDistance},
    {"MovementSpeed_Timescale", &P::petMovementSpeedTimeScale},
    {"ASPD_Timescale", &P::petAttackSpeedTimeScale},
    {"Distance_FromCharacter", &P::petDistanceToPlayer},
    {"Lobby_MovementSpeed", &P::PetMovementSpeedLobby},
    {"Lobby_TimeScale_MovementSpeed", &P::PetMovementSpeedTimescaleLobby},
};
constexpr AnswerField<PetItem> skillFields[] = {
    {"Heal_HP_Skill_val", &P::PetAdditionalHpToPlayer},
    {"HP_Regen_Skill_val", &P::PetAdditionalHpRegenToPlayer},
    {"HP_RequiredPercent", &P::PetHpRequiredToPlayer},
    {"HP_Regen_RequiredPercent", &P::PetHpRegenRequiredToPlayer},
    {"Heal_MP_Skill_val", &P::PetAdditionalMpToPlayer},
    {"MP_Regen_Skill_val", &P::PetAdditionalMpRegenToPlayer},
    {"MP_RequiredPercent", &P::PetMpRequiredToPlayer},
    {"MP_Regen_RequiredPercent", &P::PetMpRegenRequiredToPlayer},
    {"Plus_AttackDamage", &P::PetAdditionalAttackDamageToPlayer},
    {"Plus_ASPD", &P::PetAdditionalAttackSpeedToPlayer},
    {"Plus_CritDamage", &P::PetAdditionalCritDamageToPlayer},
    {"Plus_CritRate", &P::PetAdditionalCritRateToPlayer},
    {"Plus_HitRate", &P::PetAdditionalHitRateToPlayer},
    {"Plus_Def", &P::PetAdditionalDefToPlayer},
    {"Plus_Dodge", &P::PetAdditionalDodgeRateToPlayer},
    {"Plus_ArmorPoints", &P::PetAdditionalArmorPointsToPlayer},
    {"Plus_Reflect", &P::PetAdditionalReturnDamageToPlayer},
    {"Plus_PoisonDamage", &P::PetAdditionalPoisonToPlayer},
    {"Plust_Stun", &P::PetAdditionalStunToPlayer},
    {"Plus_Freeze", &P::PetAdditionalFreezeToPlayer},
    {"Monster_MinusDef", &P::PetSubtractDefToEnemy},
    {"Monster_MinusCritRate", &P::PetSubtractCritRateToEnemy},
    {"Monster_MinusCritDamage", &P::PetSubtractCritDamageToEnemy},
    {"Monster_MinusMS", &P::PetSubtractMovementSpeedToEnemy},
    {"Monster_MinusASPD", &P::PetSubtractAttackSpeedToEnemy},
    {"Pet_Heal", &P::PetAdditionalHpToCompanion},
    {"Pet_Plus_Def", &P::PetAdditionalDefToCompanion},
    {"Pet_Plus_CritRate", &P::PetAdditionalCritRateToCompanion},
    {"Pet_Plus_CritDamage", &P::PetAdditionalCritDamageToCompanion},
    {"Pet_Plus_MS", &P::PetAdditionalMovementSpeedToCompanion},
    {"Pet_Plus_ASPD", &P::PetAdditionalAttackSpeedToCompanion},
    {"HP_Regen_Skill_duration", &P::PetAdditionalHpRegenToPlayerDuration},
    {"MP_Regen_Skill_duration", &P::PetAdditionalMpRegenToPlayerDuration},
    {"Plus_AttackDamage_duration", &P::PetAdditionalAttackDamageToPlayerDuration},
    {"Plus_ASPD_duration", &P::PetAdditionalAttackSpeedToPlayerDuration},
    {"Plus_CritDamage_duration", &P::PetAdditionalCritDamageToPlayerDuration},
    {"Plus_CritRate_duration", &P::PetAdditionalCritRateToPlayerDuration},
    {"Plus_HitRate_duration", &P::PetAdditionalHitRateToPlayerDuration},
    {"Plus_Def_duration", &P::PetAdditionalDefToPlayerDuration},
    {"Plus_Dodge_duration", &P::PetAdditionalDodgeRateToPlayerDuration},
    {"Plus_ArmorPoints_duration", &P::PetAdditionalArmorPointsToPlayerDuration},
    {"Plus_Reflect_duration", &P::PetAdditionalReturnDamageToPlayerDuration},
    {"Plus_PoisonDamage_duration", &P::PetAdditionalPoisonToPlayerDuration},
    {"Plust_Stun_duration", &P::PetAdditionalStunToPlayerDuration},
    {"Plus_Freeze_duration", &P::PetAdditionalFreezeToPlayerDuration},
    {"Monster_MinusDef_duration", &P::PetSubtractDefToEnemyDuration},
    {"Monster_MinusCritRate_duration", &P::PetSubtractCritRateToEnemyDuration},
    {"Monster_MinusCritDamage_duration", &P::PetSubtractCritDamageToEnemyDuration},
    {"Monster_MinusMS_duration", &P::PetSubtractMovementSpeedToEnemyDuration},
    {"Monster_MinusASPD_duration", &P::PetSubtractAttackSpeedToEnemyDuration},
    {"Pet_Plus_Def_duration", &P::PetAdditionalDefToCompanionDuration},
    {"Pet_Plus_CritRate_duration", &P::PetAdditionalCritRateToCompanionDuration},
    {"Pet_Plus_CritDamage_duration", &P::PetAdditionalCritDamageToCompanionDuration},
    {"Pet_Plus_MS_duration", &P::PetAdditionalMovementSpeedToCompanionDuration},
    {"Pet_Plus_ASPD_duration", &P::PetAdditionalAttackSpeedToCompanionDuration},
    {"Pet_Plus_AttackDamage", &P::PetAdditionalAttackToCompanion},
    {"Pet_Plus_Reflect", &P::PetAdditionalReturnDamageToCompanion},
    {"Monster_MinusAttackDamage", &P::PetSubtractAttackToEnemy},
    {"Pet_Plus_AttackDamage_duration", &P::PetAdditionalAttackToCompanionDuration},
    {"Pet_Plus_Reflect_duration", &P::PetAdditionalReturnDamageToCompanionDuration},
    {"Monster_MinusAttackDamage_duration", &P::PetSubtractAttackToEnemyDuration},
    {"Pet_Absorb_Player_TakenDamage", &P::PetAdditionalAbsorbDamageToPlayer},
    {"Pet_Absorb_Player_TakenDamage_duration", &P::PetAdditionalAbsorbDamageToPlayerDuration},
    {"Plus_SkillDamage", &P::PetAdditionalSkillBonusDamageToPlayer}};
constexpr std::pair<const char*, bool P::*> flags[] = {{"Companion_KindID", &P::premiumCompanion},
                                                       {"is_SelfBuff", &P::skillBuffIncludeItself},
                                                       {"is_CompanionBuff", &P::skillBuffIncludeCompanion},
                                                       {"is_CharacterBuff", &P::skillBuffIncludePlayer},
                                                       {"is_MonsterBuff", &P::skillDebuff},
                                                       {"is_SkillBuff_Follow", &P::isBulletSkillFollowPosition},
                                                       {"is_AOE_Rebuff", &P::isSkillAOEOnAndOff}};
constexpr AnswerField<PetItem> upgrades[] = {{"ATK", &P::petBonusAttack},
                                             {"DEF", &P::petBonusDefense},
                                             {"CRIT_DMG", &P::petBonusCriticalDamage},
                                             {"CRIT_RATE", &P::petBonusCriticalRate}};
constexpr AnswerField<PetItem> runes[] = {{"runeATK", &P::petRuneAttack1},  {"runeATKLine", &P::petRuneAttack2},
                                          {"runeDEF", &P::petRuneDefense1}, {"runeDEFLine", &P::petRuneDefense2},
                                          {"runeHP", &P::petRuneHP1},       {"runeHPLine", &P::petRuneHP2}};

void CompanionTeam::SetMovementDistance(PetItem& pet, float range) {
    constexpr float beyondReach = 3;
    pet.petMovementDistance =
        std::max({pet.petAttack1Distance, pet.petAttack2Distance, pet.petSkillDistance, range}) + beyondReach;
}

void CompanionTeam::ReadTeamMember(List<PetEquipmentSlotData>& team, const JSONNode& entry, int slotIndex,
                                   const JSONNode& upgradeTable) {
    int order = entry["PvM_Equipped_Order"].AsInt();
    PetEquipmentSlotData& slot = team[order];
    PetItem& pet = *slot.petItemData;
    slot.slotIndex = pet.slotIndex = slotIndex;
    ReadFields(pet, entry, fields);
    ReadFields<allowMissing>(pet, entry, skillFields);  // each skill has only a few of these fields
    for (auto& [key, flag] : flags) pet.*flag = entry[key].AsInt() == 1;
    if (!upgradeTable.IsMissing()) {
        ReadFields(pet, upgradeTable[order], upgrades);
        ReadFields<allowMissing>(pet, upgradeTable[order], runes);  // not every answer tells them
    }
    if (!entry.HasKey("Pet_Absorb_Player_TakenDamage_duration"))  // then the one field stands for both
        pet.PetAdditionalAbsorbDamageToPlayerDuration = pet.PetAdditionalAbsorbDamageToPlayer;
    pet.petCurHP = pet.petMaxHP;
    CompanionTeam::SetMovementDistance(pet, entry["Range"].AsFloat());
    if (!ParseEnum(entry["Star_Grade"].AsText(), pet.petGrade)) {
        Log("the companion " + pet.petName + " has an unknown grade: " + entry["Star_Grade"].AsText());
        pet.petGrade = P::PetGrade::EMPTY;
    }
    pet.petEquipStatusPVE = ItemStatus::EQUIPPED;
    slot.petEquipmentSlotStatus = PetEquipmentSlotData::SlotStatus::EQUIPPED;
}

// The server sends accessories, runes and buffs only with the list of all companions.
static void AddWhatOnlyTheListTells(List<PetEquipmentSlotData>& team) {
    auto& all = PetInventoryDataHandler::Instance();
    bool isListFresh = all.isFirstLoadPetInventory;
    if (isListFresh) return CompanionTeam::ShareRecordsWithInventory();
    for (auto& slot : team)  // the rest of a stale list can be out of date
        if (auto known = all.Find(slot.petItemData->itemID)) {
            PetItem& pet = *slot.petItemData;
            pet.AmuletData = known->AmuletData;
            pet.Ring1Data = known->Ring1Data;
            pet.Ring2Data = known->Ring2Data;
            pet.petBuff = known->petBuff;
            for (auto& [key, rune] : runes) {
                auto member = std::get<float P::*>(rune);
                pet.*member = (*known).*member;
            }
        }
}

// The server's team can differ from the one here, for example after a refused save. Then the buffs of companions that
// left the team end, and those of new members begin.
static void UpdateTeamBuffs(const List<PetEquipmentSlotData>& before, const List<PetEquipmentSlotData>& now) {
    auto brings = [](auto& team, int buff) {
        return std::any_of(team.begin(), team.end(), [&](auto& slot) { return slot.petItemData->petBuff == buff; });
    };
    for (auto& slot : before)
        if (int buff = slot.petItemData->petBuff; !brings(now, buff)) CompanionTeam::EndBuff(buff);
    for (auto& slot : now)
        if (int buff = slot.petItemData->petBuff; !brings(before, buff)) CompanionTeam::BeginBuff(buff);
}

static JSONNode ParseTeam(const std::string& text, bool isOwn) {
    JSONNode answer;
    int code = JSON::Parse(text, "allyEquipped", answer);
    if (code < 0 || answer.IsMissing()) {  // the own team stays, and is loaded again later
        if (isOwn) PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory = false;
        Fail("the companions in the team could not be loaded");
    }
    return answer;
}

static void ReadMembers(List<PetEquipmentSlotData>& team, const JSONNode& answer) {
    JSONNode members = answer["craftingEvoStone_Data"];
    for (int i = 0; i < members.Count(); i++)
        CompanionTeam::ReadTeamMember(team, members[i], i, answer["companionUpgradeStatData"]);
}

static void ReadOtherTeam(const JSONNode& answer) {
    auto& handler = PetPVEEquipmentDataHandler::Instance();
    handler.InitializePetOtherEquipSlotList();
    ReadMembers(handler.petOtherEquipSlotArray, answer);
}

static void ReadOwnTeam(const JSONNode& answer) {
    auto& handler = PetPVEEquipmentDataHandler::Instance();
    auto& team = handler.petEquipSlotArray;
    auto before = team;
    std::string lineUp = CompanionTeam::LineUpText();
    handler.InitializePetEquipSlotList();
    ReadMembers(team, answer);
    PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory = true;
    AddWhatOnlyTheListTells(team);
    if (CompanionTeam::LineUpText() == lineUp) return;
    UpdateTeamBuffs(before, team);
    if (CompanionTeam::onTeamChanged) CompanionTeam::onTeamChanged();
}

static void ReadTeam(const std::string& text, bool isOwn) {
    JSONNode answer = ParseTeam(text, isOwn);
    if (isOwn)
        ReadOwnTeam(answer);
    else
        ReadOtherTeam(answer);
}

Task CompanionTeam::Load(std::optional<OtherCharacter> other) {
    FormFields form{{"uuid", GameInformation::userUniqueID},
                    {"idnum", other ? other->number : std::to_string(GameInformation::UserIDRandNumber)},
                    {"chnum", other ? other->gender : std::to_string(GameInformation::CharacterPlayer)}};
    if (other) form.push_back({"name", other->name});
    if (other)  // even if no answer comes, the team that was shown before is gone
        PetPVEEquipmentDataHandler::Instance().InitializePetOtherEquipSlotList();
    else
        co_await WaitUntilSaved();
    co_await WWWUtility::PostQueued("LoadPlayerData_SP/Other_Players/renew_Ally_Equipped", form,
                                    [isOwn = !other](const std::string& text) { ReadTeam(text, isOwn); });
}
