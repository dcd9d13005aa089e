// The player's character in fights between players: its combat stats, and the damage that other players do to it.
#include "engine/net/rooms/RoomClient.h"
#include "game/battle/hits/Hits.h"
#include "game/battle/player/PlayerControlEvent.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/rules/Here.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/records/ArenaPlayerData.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

using namespace GameInformation;

double PlayerController::Hp() const { return IsMine() ? CurHp : playerHp; }

// What another player's game has told of him.
static Numbers StatsOf(const ArenaPlayerData& player) {
    Numbers stats;
    stats.attackMin = player.AttackMin;
    stats.attackMax = player.AttackMax;
    stats.level = player.Level;
    stats.critical = player.CriticalRate;
    stats.criticalDamage = player.CriticalDamage;
    stats.hit = player.HitRate;
    stats.dodge = player.Dodge;
    stats.skillDamageBonus = player.SkillDamageBonus + player.AddSkillBonusDMG;
    return stats;
}
static Numbers OwnStats() {
    const double attackFactor = 1 + PetAdditionalAttackDamageToPlayer;
    Numbers stats;
    stats.attackMin = AttackMin * attackFactor;
    stats.attackMax = AttackMax * attackFactor;
    stats.level = PlayerLevel;
    stats.defence = Defense + Defense * PetAdditionalDefToPlayer;
    stats.critical = CriticalRate + PetAdditionalCritRateToPlayer;
    stats.criticalDamage = float(CriticalDamage) + PetAdditionalCritDamageToPlayer;
    stats.hit = hitRate + PetAdditionalHitRateToPlayer + EquipmentDataHandlerVer2::Instance().GetItemHitRate();
    stats.dodge = Dodge + PetAdditionalDodgeRateToPlayer;
    stats.skillDamageBonus = skillDamageBonus + PetAdditionalSkillBonusDamageToPlayer;
    stats.reflectedDamageShare = returnDamage + PetAdditionalReturnDamageToPlayer;
    return stats;
}
Numbers PlayerController::CombatStats() const { return IsMine() ? OwnStats() : StatsOf(Data()); }

const ArenaPlayerData& PlayerController::Data() const {
    if (knownData) return *knownData;
    if (IsMine()) {
        knownData = std::make_shared<ArenaPlayerData>(OwnArenaData());
        return *knownData;
    }
    auto* owner = parentPhotonView->client->FindPlayer(parentPhotonView->owner);
    const Value* data = owner ? FindProp(owner->props, "ArenaData") : nullptr;
    if (!data || !std::holds_alternative<std::string>(*data)) return PhotonControl::Data();
    // set before the text is read: if that fails, it is not tried again
    knownData = std::make_shared<ArenaPlayerData>();
    *knownData = ArenaPlayerData::Converter(std::get<std::string>(*data));
    return *knownData;
}

static void AddEquippedSkills(ArenaPlayerData& data) {
    for (auto& slot : SkillsDataHandler::Instance().EquippedSkillsSlotList) {
        auto& skill = *slot.skillItemData;
        data.EquipSkills.Add(
            {skill.skillID, skill.skillLevel, skill.currentSkillDamageMultiplier, skill.skillAttackMethod});
    }
}
static void AddCompanions(ArenaPlayerData& data) {
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray) {
        auto& pet = *slot.petItemData;
        if (pet.itemID != 0) data.petItem.Add({pet.itemID, pet.equipmentId, pet.petLevel, pet.petName, pet.petType});
    }
}

ArenaPlayerData PlayerController::OwnArenaData() {
    ArenaPlayerData data;
    data.Level = PlayerLevel;
    data.Def = ArmorPoints;
    data.MaxHp = data.Hp = MaxHp;
    data.MaxMp = data.Mp = MaxMp;
    data.AttackMin = AttackMin;
    data.AttackMax = AttackMax;
    data.HitRate = hitRate + EquipmentDataHandlerVer2::Instance().GetItemHitRate();
    data.Dodge = Dodge;
    data.CriticalRate = CriticalRate;
    data.CriticalDamage = float(CriticalDamage);
    data.StunRate = stunBonus + PetAdditionalStunToPlayer;
    data.FreezenRate = freezeBonus + PetAdditionalFreezeToPlayer;
    data.PoisonRate = poisonBonus + PetAdditionalPoisonToPlayer;
    data.SkillDamageBonus = skillDamageBonus;
    data.AddSkillBonusDMG = PetAdditionalSkillBonusDamageToPlayer;
    data.AddCritRate = PetAdditionalCritRateToPlayer;
    AddEquippedSkills(data);
    AddCompanions(data);
    return data;
}

void PlayerController::TakeDamage(double damage, bool isHitFront, bool isCrit) {
    auto body = node->Get<PlayerControlEvent>();
    if (!body) return;
    if (damage > 0) {
        double before = CurHp;
        body->PlayerTakeDamage(damage, isHitFront, "", "", {}, isCrit);
        auto sounds = MemoryPool_Sound::Instance();
        if (CurHp < before) sounds->NewItem("SlashHitEffect");
        if (CurHp < 1 && before >= 1) sounds->NewItem(std::to_string(CharacterPlayer) + "_Die");
        return;
    }
    body->PlayerDodgeDamage();
    SendDamageText("DodgeDamage");
}
void PlayerController::ShowShieldHit() {
    if (auto body = node->Get<PlayerControlEvent>()) body->PlayerAbsorbDamage();
    SendDamageText("AbsorbDamage");
}
void PlayerController::SendDamageText(const std::string& kind) {
    Here::SendCall(*this, "PlayerInstantiateDamageText", {parentPhotonView ? parentPhotonView->id : 0, kind, 0.});
}
