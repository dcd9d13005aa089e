// Reads companions from the server's answers: the list of all companions, and the team when the character enters play.
// Both answers use mostly the same keys.
#include "game/core/records/AnswerFields.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Display.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/items/companions/CompanionTeam.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/net/Ask.h"
#include "game/net/CharacterData.h"
#include "game/net/WWWUtility.h"

using P = PetItem;
using Fields = AnswerField<PetItem>;

constexpr Fields commonFields[] = {
    {"Companion_Skill_DamageMultiplier", &P::petSkillDamageMultiplier},
    {"PvP_ATK_MIN", &P::petPVPAttackMin},
    {"PvP_ATK_MAX", &P::petPVPAttackMax},
    {"Companion_Attack1_Distance", &P::petAttack1Distance},
    {"Companion_Attack2_Distance", &P::petAttack2Distance},
    {"Companion_Skill_Distance", &P::petSkillDistance},
    {"MS_Timescale", &P::petMovementSpeedTimeScale},
    {"ASPD_Timescale", &P::petAttackSpeedTimeScale},
    {"Lobby_MovementSpeed", &P::PetMovementSpeedLobby},
    {"Lobby_TimeScale_MovementSpeed", &P::PetMovementSpeedTimescaleLobby},
};
constexpr Fields skillFields[] = {
    {"Buff_Skill_ID", &P::petBuff},
    {"Heal_HP_Req", &P::PetHpRequiredToPlayer},
    {"Regen_HP_Req", &P::PetHpRegenRequiredToPlayer},
    {"Heal_MP_Req", &P::PetMpRequiredToPlayer},
    {"Regen_MP_Req", &P::PetMpRegenRequiredToPlayer},
    {"Heal_HP", &P::PetAdditionalHpToPlayer},
    {"Heal_MP", &P::PetAdditionalMpToPlayer},
    {"Regen_HP", &P::PetAdditionalHpRegenToPlayer},
    {"HP_Regen_Skill_duration", &P::PetAdditionalHpRegenToPlayerDuration},
    {"Regen_MP", &P::PetAdditionalMpRegenToPlayer},
    {"MP_Regen_Skill_duration", &P::PetAdditionalMpRegenToPlayerDuration},
    {"Plus_Dmg", &P::PetAdditionalAttackDamageToPlayer},
    {"Plus_AttackDamage_duration", &P::PetAdditionalAttackDamageToPlayerDuration},
    {"Plus_Aspd", &P::PetAdditionalAttackSpeedToPlayer},
    {"Plus_ASPD_duration", &P::PetAdditionalAttackSpeedToPlayerDuration},
    {"Plus_CritD", &P::PetAdditionalCritDamageToPlayer},
    {"Plus_CritDamage_duration", &P::PetAdditionalCritDamageToPlayerDuration},
    {"Plus_CritR", &P::PetAdditionalCritRateToPlayer},
    {"Plus_CritRate_duration", &P::PetAdditionalCritRateToPlayerDuration},
    {"Plus_SkillDmge", &P::PetAdditionalSkillBonusDamageToPlayer},
    {"Plus_SkillDamage_duration", &P::PetAdditionalSkillBonusDamageToPlayerDuration},
    {"Plus_HitRate", &P::PetAdditionalHitRateToPlayer},
    {"Plus_HitRate_duration", &P::PetAdditionalHitRateToPlayerDuration},
    {"Plus_Def", &P::PetAdditionalDefToPlayer},
    {"Plus_Def_duration", &P::PetAdditionalDefToPlayerDuration},
    {"Plus_Dodge", &P::PetAdditionalDodgeRateToPlayer},
    {"Plus_Dodge_duration", &P::PetAdditionalDodgeRateToPlayerDuration},
    {"Plus_ArmorPoints", &P::PetAdditionalArmorPointsToPlayer},
    {"Plus_ArmorPoints_duration", &P::PetAdditionalArmorPointsToPlayerDuration},
    {"Plus_Reflect", &P::PetAdditionalReturnDamageToPlayer},
    {"Plus_Reflect_duration", &P::PetAdditionalReturnDamageToPlayerDuration},
    {"Plus_PoisonDamage", &P::PetAdditionalPoisonToPlayer},
    {"Plus_PoisonDamage_duration", &P::PetAdditionalPoisonToPlayerDuration},
    {"Plust_Stun", &P::PetAdditionalStunToPlayer},
    {"Plust_Stun_duration", &P::PetAdditionalStunToPlayerDuration},
    {"Plus_Freeze", &P::PetAdditionalFreezeToPlayer},
    {"Plus_Freeze_duration", &P::PetAdditionalFreezeToPlayerDuration},
    {"Pet_Absorb_Player_TakenDamage", &P::PetAdditionalAbsorbDamageToPlayer},
    {"Pet_Absorb_Player_TakenDamage_duration", &P::PetAdditionalAbsorbDamageToPlayerDuration},

    {"Pet_Heal", &P::PetAdditionalHpToCompanion},
    {"Pet_Def", &P::PetAdditionalDefToCompanion},
    {"Pet_Plus_Def_duration", &P::PetAdditionalDefToCompanionDuration},
    {"Pet_CritRate", &P::PetAdditionalCritRateToCompanion},
    {"Pet_Plus_CritRate_duration", &P::PetAdditionalCritRateToCompanionDuration},
    {"Pet_CritDamage", &P::PetAdditionalCritDamageToCompanion},
    {"Pet_Plus_CritDamage_duration", &P::PetAdditionalCritDamageToCompanionDuration},
    {"Pet_MS", &P::PetAdditionalMovementSpeedToCompanion},
    {"Pet_Plus_MS_duration", &P::PetAdditionalMovementSpeedToCompanionDuration},
    {"Pet_ASPD", &P::PetAdditionalAttackSpeedToCompanion},
    {"Pet_Plus_ASPD_duration", &P::PetAdditionalAttackSpeedToCompanionDuration},
    {"Pet_Plus_AttackDamage", &P::PetAdditionalAttackToCompanion},
    {"Pet_Plus_AttackDamage_duration", &P::PetAdditionalAttackToCompanionDuration},
    {"Pet_Plus_Reflect", &P::PetAdditionalReturnDamageToCompanion},
    {"Pet_Plus_Reflect_duration", &P::PetAdditionalReturnDamageToCompanionDuration},

    {"Monster_MinusDef", &P::PetSubtractDefToEnemy},
    {"Monster_MinusDef_duration", &P::PetSubtractDefToEnemyDuration},
    {"Monster_MinusCritRate", &P::PetSubtractCritRateToEnemy},
    {"Monster_MinusCritRate_duration", &P::PetSubtractCritRateToEnemyDuration},
    {"Monster_MinusCritDamage", &P::PetSubtractCritDamageToEnemy},
    {"Monster_MinusCritDamage_duration", &P::PetSubtractCritDamageToEnemyDuration},
    {"Monster_MinusMS", &P::PetSubtractMovementSpeedToEnemy},
    {"Monster_MinusMS_duration", &P::PetSubtractMovementSpeedToEnemyDuration},
    {"Monster_MinusASPD", &P::PetSubtractAttackSpeedToEnemy},
    {"Monster_MinusASPD_duration", &P::PetSubtractAttackSpeedToEnemyDuration},
    {"Monster_MinusAttackDamage", &P::PetSubtractAttackToEnemy},
    {"Monster_MinusAttackDamage_duration", &P::PetSubtractAttackToEnemyDuration},
};

constexpr Fields companionListFields[] = {{"Companion", &P::petName},
                                          {"CompanionID", &P::itemID},
                                          {"CompanionType", &P::petType},
                                          {"Price", &P::petPrice},
                                          {"CompanionSkill", &P::petSkillName},
                                          {"CompanionSkillCooldown", &P::petSkillTime},
                                          {"Level", &P::petLevel},
                                          {"CurExp", &P::pveCurrentEXP},
                                          {"ReqExp", &P::pveRequiredEXP},
                                          {"StrengthenLevel", &P::petStrengthenLevel},
                                          {"MaxStrengthenLevel", &P::petMaxStrengthenLevel},
                                          {"CurStrengthenExp", &P::strengthenCurrentEXP},
                                          {"ReqStrengthenExp", &P::strengthenRequiredEXP},
                                          {"StrengthenExpRate", &P::strengthenEXPGiven},
                                          {"Loyalty", &P::petLoyalty},
                                          {"AttackMin", &P::petAttackMin},
                                          {"AttackMax", &P::petAttackMax},
                                          {"HP", &P::petMaxHP},
                                          {"Defense", &P::petDefense},
                                          {"CritRate", &P::petCritRate},
                                          {"CompanionMovementSpeed", &P::petMovementSpeed},
                                          {"Starting_Point", &P::petPositionIndex}};

constexpr Fields teamFields[] = {{"Companion_Name", &P::petName},
                                 {"Companion_InventoryID", &P::itemID},
                                 {"Companion_Type", &P::petType},
                                 {"Companion_SellPrice", &P::petPrice},
                                 {"Companion_Skill", &P::petSkillName},
                                 {"Companion_Skill_Cooldown", &P::petSkillTime},
                                 {"Companion_Level", &P::petLevel},
                                 {"Companion_CurExp", &P::pveCurrentEXP},
                                 {"Companion_ReqExp", &P::pveRequiredEXP},
                                 {"Companion_StrengthenLevel", &P::petStrengthenLevel},
                                 {"Companion_StrengthenMaxLevel", &P::petMaxStrengthenLevel},
                                 {"Companion_StrengthenCurExp", &P::strengthenCurrentEXP},
                                 {"Companion_StrengthenReqExp", &P::strengthenRequiredEXP},
                                 {"Companion_ExpRate", &P::strengthenEXPGiven},
                                 {"Companion_Loyalty", &P::petLoyalty},
                                 {"Companion_AtkMin", &P::petAttackMin},
                                 {"Companion_AtkMax", &P::petAttackMax},
                                 {"Companion_HP", &P::petMaxHP},
                                 {"Companion_Defense", &P::petDefense},
                                 {"Companion_CritRate", &P::petCritRate},
                                 {"Companion_Movespeed", &P::petMovementSpeed},
                                 {"Companion_StartingPoint", &P::petPositionIndex},
                                 {"MinusDistance", &P::petMinusMovementDistance},
                                 {"Companion_DistanceFromCharacter", &P::petDistanceToPlayer}};

constexpr Fields upgradeFields[] = {{"ATK", &P::petBonusAttack},
                                    {"DEF", &P::petBonusDefense},
                                    {"CRIT_DMG", &P::petBonusCriticalDamage},
                                    {"CRIT_RATE", &P::petBonusCriticalRate}};
constexpr Fields runeFields[] = {{"ATK", &P::petRuneAttack1},  {"ATKLineValue", &P::petRuneAttack2},
                                 {"DEF", &P::petRuneDefense1}, {"DEFLineValue", &P::petRuneDefense2},
                                 {"HP", &P::petRuneHP1},       {"HPLineValue", &P::petRuneHP2}};

constexpr std::pair<const char*, bool P::*> flags[] = {{"is_SelfBuff", &P::skillBuffIncludeItself},
                                                       {"is_CompanionBuff", &P::skillBuffIncludeCompanion},
                                                       {"is_CharacterBuff", &P::skillBuffIncludePlayer},
                                                       {"is_MonsterBuff", &P::skillDebuff},
                                                       {"is_SkillBuff_Follow", &P::isBulletSkillFollowPosition},
                                                       {"is_AOE_Rebuff", &P::isSkillAOEOnAndOff},
                                                       {"Companion_Kind", &P::premiumCompanion}};

static void ReadGrade(PetItem& pet, const std::string& text) {
    if (ParseEnum(text, pet.petGrade)) return;
    Log("the companion " + pet.petName + " has an unknown grade: " + text);
    pet.petGrade = P::PetGrade::EMPTY;
}

template <std::size_t N>
static void ReadCompanion(PetItem& pet, const JSONNode& node, const Fields (&fields)[N], const char* gradeKey) {
    ReadFields(pet, node, fields);
    ReadFields(pet, node, commonFields);
    ReadFields<allowMissing>(pet, node, skillFields);  // each skill has only a few of these fields
    for (auto& [key, flag] : flags) pet.*flag = node[key].AsInt() == 1;
    pet.petSlotState = P::SlotState::FULL;
    pet.petCurHP = pet.petMaxHP;
    CompanionTeam::SetMovementDistance(pet, node["Companion_Range"].AsFloat());
    ReadGrade(pet, node[gradeKey].AsText());
}

static void ReadWornAccessory(PetItem& pet, const JSONNode& node) {
    int place = node["InventoryAccessoryNum"].AsInt();  // 1 amulet, 2 and 3 rings
    if (place < 1 || place > 3) return;
    auto& worn = *pet.Accessories()[std::size_t(place - 1)];
    if (!worn) worn = Shared<AccessoryItem>::New();
    constexpr bool isWorn = true;
    worn->Read(node, isWorn);
    worn->Status = AccessoryItem::ItemStatus::CEQUIPPED;
}

// --- The list of all

static void ReadStatus(const JSONNode& word, ItemStatus& status) {
    if (std::string text = word.AsText(); text.empty())
        status = ItemStatus::EMPTY;
    else
        ParseEnum(text, status);
}

void CompanionTeam::Dress(List<PetEquipmentSlotData>& team, const JSONNode& accessoryGroups) {
    for (int g = 0; g < accessoryGroups.Count(); g++)
        for (auto& slot : team) {
            PetItem& pet = *slot.petItemData;
            if (!pet.itemID || pet.itemID != accessoryGroups[g][0]["CompanionID"].AsInt()) continue;
            for (int i = 0; i < accessoryGroups[g].Count(); i++) ReadWornAccessory(pet, accessoryGroups[g][i]);
        }
}

static void TakeAllOutOfTeam(PetInventoryDataHandler& all) {
    for (auto& pet : all.petInventorySlotArray)
        if (pet->petEquipStatusPVE == ItemStatus::EQUIPPED) pet->petEquipStatusPVE = ItemStatus::UNEQUIPPED;
}

static void CopyPlaceInTeam(const PetItem& member, PetItem& pet) {
    pet.petEquipStatusPVE = member.petEquipStatusPVE;
    pet.petPositionIndex = member.petPositionIndex;
    pet.petDistanceToPlayer = member.petDistanceToPlayer;
    pet.petMinusMovementDistance = member.petMinusMovementDistance;
    pet.petMovementDistance = member.petMovementDistance;
}

// Makes the team use the records of the list. The team's members and positions stay as the player has chosen them,
// because the server learns about changes only when the team's panel closes.
void CompanionTeam::ShareRecordsWithInventory() {
    auto& all = PetInventoryDataHandler::Instance();
    bool isTeamFresh = all.isFirstEquipLoadPetInventory;
    if (isTeamFresh) TakeAllOutOfTeam(all);  // then only the team says who belongs to it
    bool isListFull = std::ranges::all_of(all.petInventorySlotArray, [](auto& pet) { return pet->itemID; });
    List<int> missing;
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray) {
        int id = slot.petItemData->itemID;
        if (!id) continue;
        if (auto pet = all.Find(id)) {
            CopyPlaceInTeam(*slot.petItemData, *pet);
            slot.petItemData = pet;
        } else
            missing.Add(id);
    }
    // A companion that is gone, for example after an evolution, leaves the team. If the list is full, it may lack some
    // companions that are still there, so nobody leaves.
    if (isListFull) return;
    for (int id : missing) Leave(id);
}

// Makes the other player's team use the records of his list, which hold more, such as the bonuses of the rings.
static void ShareOtherPlayersInventoryRecords(const PetInventoryDataHandler& all) {
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petOtherEquipSlotArray) {
        if (!slot.petItemData->itemID) continue;
        if (auto pet = all.Find(slot.petItemData->itemID)) slot.petItemData = pet;
    }
}

static void ReadCompanions(List<Shared<PetItem>>& list, const JSONNode& answer) {
    JSONNode rows = answer["CompanionInventoryData"];
    for (int i = 0; i < std::min(rows.Count(), list.Count()); i++) {
        PetItem& pet = *list[i];
        ReadCompanion(pet, rows[i], companionListFields, "Grade");
        ReadFields(pet, answer["companionUpgradeStatData"][i], upgradeFields);
        ReadFields(pet, answer["companionRuneApplycationStat"][i], runeFields);
        ReadStatus(rows[i]["StatusPvM"], pet.petEquipStatusPVE);
        ReadStatus(rows[i]["StatusPvP"], pet.petEquipStatusPVP);
    }
}

static void ReadWornAccessories(const PetInventoryDataHandler& all, const JSONNode& groups) {
    for (int g = 0; g < groups.Count(); g++)
        for (int i = 0; i < groups[g].Count(); i++)
            if (auto pet = all.Find(groups[g][i]["CompanionID"].AsInt())) ReadWornAccessory(*pet, groups[g][i]);
}

// The village's badge lights up when a later check finds another number.
static void CountForBadge(const List<Shared<PetItem>>& list) {
    bool isCounted = GameInformation::CompanionCount >= 1;
    if (isCounted) return;
    GameInformation::CompanionCount = int(std::ranges::count(list, PetItem::SlotState::FULL, &PetItem::petSlotState));
}

static void ReadCompanionList(const JSONNode& answer, bool isOwn) {
    auto& all = isOwn ? PetInventoryDataHandler::Instance() : PetInventoryDataHandler::ForOtherPlayer();
    all.InitializePetInventorySlot();
    auto& list = all.petInventorySlotArray;
    // The other player can have unlocked more places than this player.
    while (!isOwn && list.Count() < answer["CompanionInventoryData"].Count()) list.Add(Shared<PetItem>::New());
    ReadCompanions(list, answer);
    ReadWornAccessories(all, answer["CompanionAccessoryData"]);
    if (isOwn)
        CompanionTeam::ShareRecordsWithInventory();
    else
        ShareOtherPlayersInventoryRecords(all);
    all.isFirstLoadPetInventory = true;  // from now on, the list is known to be fresh
    all.SortPetDataHandler();
    if (isOwn) CountForBadge(list);
}

static bool IsStillViewed(const OtherCharacter& other) {
    auto& who = ViewedPlayer::who;
    return who && who->number == other.number && who->gender == other.gender && who->name == other.name;
}

Task PetInventoryDataHandler::LoadCompanionInventoryData(std::optional<OtherCharacter> other) {
    FormFields form{{"uuid", GameInformation::userUniqueID},
                    {"idnum", other ? other->number : std::to_string(GameInformation::UserIDRandNumber)},
                    {"chnum", other ? other->gender : std::to_string(GameInformation::CharacterPlayer)}};
    bool isOnlyNameKnown = other && other->number == "-1";
    if (isOnlyNameKnown) form.push_back({"name", other->name});
    auto read = [other](const std::string& text) {
        if (other && !IsStillViewed(*other)) return;
        bool isOwn = !other;
        ReadCompanionList(WWWUtility::Open(text, "Companion_Inventory"), isOwn);
    };
    co_await WWWUtility::PostQueued("LoadPlayerData_SP/Player_Companion/renew_Companion_Inventory", std::move(form),
                                    read);
}
ANSWER_PART(Companion_Inventory) {  // part of the answers to requests that change companions
    constexpr bool isOwn = true;
    if (part["retCode"].AsInt() > 0 && part.HasKey("CompanionInventoryData")) ReadCompanionList(part, isOwn);
}

// --- Entering play

static const bool companionResetRegistered = [] {
    ResetOnCharacterChange([] {
        PetInventoryDataHandler::Instance().Clear();
        CompanionTeam::savedLineUp.clear();
        PetPVEEquipmentDataHandler::Instance().InitializePetEquipSlotList();
        PetPVEEquipmentDataHandler::Instance().InitializePetOtherEquipSlotList();
    });
    CharacterData::tasksAfterInventoryLoad.push_back(
        [] { return PetInventoryDataHandler::Instance().LoadCompanionInventoryData(); });
    ViewedPlayer::forget.push_back([] {
        PetInventoryDataHandler::ForOtherPlayer().Clear();
        PetPVEEquipmentDataHandler::Instance().InitializePetOtherEquipSlotList();
    });
    LoadingFirst::companionTeamLoaders.push_back([]() -> Task {
        if (!PetInventoryDataHandler::Instance().isFirstEquipLoadPetInventory) co_await CompanionTeam::Load();
    });
    return true;
}();

static PetEquipmentSlotData& ReadTeamSlot(List<PetEquipmentSlotData>& team, const JSONNode& row, int order) {
    // Without this field the companions take the places in the order of the answer.
    constexpr const char* ownPlace = "PvM_Equipped_Order";
    PetEquipmentSlotData& slot = team[row.HasKey(ownPlace) ? row[ownPlace].AsInt() : order];
    ReadCompanion(*slot.petItemData, row, teamFields, "Companion_Grade");
    slot.petItemData->petEquipStatusPVE = ItemStatus::EQUIPPED;
    slot.petEquipmentSlotStatus = PetEquipmentSlotData::SlotStatus::EQUIPPED;
    return slot;
}
static List<PetEquipmentSlotData>& OwnTeam() { return PetPVEEquipmentDataHandler::Instance().petEquipSlotArray; }

CHARACTER_SECTION(EquippedCompanions) {
    auto& list = PetInventoryDataHandler::Instance();
    for (int i = 0; i < section.Count(); i++) {
        PetEquipmentSlotData& slot = ReadTeamSlot(OwnTeam(), section[i], i);
        PetItem& pet = *slot.petItemData;
        auto known = list.Find(pet.itemID);
        if (!known) Fail("the companion " + pet.petName + " is in the team but not in the list");
        slot.slotIndex = pet.slotIndex = known->slotIndex;
        if (!CharacterData::wasLoadedForTutorial) CompanionTeam::BeginBuff(pet.petBuff);
    }
    // If the section is empty, the team is loaded later by a request of its own.
    if (section.Count()) list.isFirstEquipLoadPetInventory = true;
}

// Reads each companion's values from the first row with its id, as whole numbers.
template <std::size_t N>
static void ReadStatBonuses(List<PetEquipmentSlotData>& team, const JSONNode& rows, const Fields (&fields)[N]) {
    for (auto& slot : team) {
        PetItem& pet = *slot.petItemData;
        if (!pet.itemID) continue;
        for (int i = 0; i < rows.Count(); i++) {
            if (pet.itemID != rows[i]["CompanionID"].AsInt()) continue;
            for (auto& [key, gain] : fields) pet.*std::get<float P::*>(gain) = float(rows[i][key].AsLong());
            break;
        }
    }
}
static void ReadTeamAccessories(List<PetEquipmentSlotData>& team, const JSONNode& rows) {
    for (int i = 0; i < rows.Count(); i++)
        for (auto& slot : team)
            if (int id = slot.petItemData->itemID; id && id == rows[i]["CompanionID"].AsInt())
                ReadWornAccessory(*slot.petItemData, rows[i]);
}
CHARACTER_SECTION(companionUpgradeStatData) { ReadStatBonuses(OwnTeam(), section, upgradeFields); }
CHARACTER_SECTION(companionRuneApplycationStat) { ReadStatBonuses(OwnTeam(), section, runeFields); }
CHARACTER_SECTION(EquippedCompanions_Accssorys) {  // the last section about companions, so all their values are known
    ReadTeamAccessories(OwnTeam(), section);
    CompanionTeam::ShareRecordsWithInventory();
}

void CompanionTeam::ReadOpponentTeam(List<PetEquipmentSlotData>& team, const JSONNode& answer) {
    const JSONNode rows = answer["EquippedCompanions"];
    for (int i = 0; i < rows.Count(); i++)
        ReadTeamSlot(team, rows[i], i).petItemData->premiumCompanion = rows[i]["Companion_Kind"].AsInt() != 0;
    ReadStatBonuses(team, answer["companionUpgradeStatData"], upgradeFields);
    ReadStatBonuses(team, answer["companionRuneApplycationStat"], runeFields);
    const JSONNode worn = answer["EquippedCompanions_Accssorys"];
    ReadTeamAccessories(team, worn);
    // Some servers send a list for each place in the team instead.
    for (int place = 0; place < std::min(worn.Count(), team.Count()); place++)
        if (worn[place].kind() == JSONNode::Kind::Array)
            for (int i = 0; i < worn[place].Count(); i++) ReadWornAccessory(*team[place].petItemData, worn[place][i]);
}
