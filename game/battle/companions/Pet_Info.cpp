#include "game/battle/companions/Pet_Info.h"

#include <cmath>

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/hits/Hits.h"
#include "game/core/records/RoomRecords.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stats.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"

FIELDS(Pet_Info, Component, foregroundHp)

constexpr double percent = .01f;

// Returns the share that a buff of the shop adds; 0: the player has not bought it.
static double BoughtBuffShare(BuffType buff) {
    return std::max(BuffManager::Instance().GetValueOfBuffType(buff), 0.f) * percent;
}

// What its accessories add to its attack on players and their companions. Runes do not count there.
static double AttackFactorAgainstPlayers(const PetItem& pet) {
    PetItem runeless = pet;
    runeless.petRuneAttack1 = runeless.petRuneAttack2 = 0;
    return 1 + percent * runeless.GetOptionValue(AccessoryItem::ItemOptions::ATK);
}

PetNumbers PetNumbers::Of(const PetItem& pet, bool withOwnBuffs) {
    const double attackUp = withOwnBuffs ? BoughtBuffShare(BuffType::COMPANIONATTACKUP) : 0;
    const double defenceUp = withOwnBuffs ? BoughtBuffShare(BuffType::COMPANIONDEFENSEUP) : 0;
    const double againstPlayers = AttackFactorAgainstPlayers(pet);
    PetNumbers numbers;
    numbers.origPetHp = pet.MaxHP();
    // `AttackMin()` includes what its gear adds. Bought buffs add a share of `petAttackMin`, its attack without gear.
    numbers.petAtkMin = pet.AttackMin() + pet.petAttackMin * attackUp;
    numbers.petAtkMax = pet.AttackMax() + pet.petAttackMax * attackUp;
    numbers.m_PVPpetAtkMin = pet.petPVPAttackMin * againstPlayers;
    numbers.m_PVPpetAtkMax = pet.petPVPAttackMax * againstPlayers;
    numbers.petDef = pet.petDefense;  // its own defence; `Defence` is what gear and bought buffs add
    numbers.Defence = pet.Defense() - pet.petDefense + pet.petDefense * defenceUp;
    numbers.petLevel = pet.petLevel;
    numbers.petStar = int(pet.petGrade);
    numbers.CriticalRate = float(pet.CritRate() * percent);
    numbers.CriticalDamage = pet.CritDamage() * percent;
    numbers.SkillDamage = pet.SkillDamage();
    numbers.HitRate = pet.HitRate();
    numbers.Dodge = pet.Dodge();
    numbers.DamageReflection = pet.ReturnDamage();
    return numbers;
}

void Pet_Info::InitPetData(int equippedIndex) {
    auto& slot = PetPVEEquipmentDataHandler::Instance().petEquipSlotArray[equippedIndex];
    if (slot.petEquipmentSlotStatus != PetEquipmentSlotData::SlotStatus::EQUIPPED) return;
    static_cast<PetNumbers&>(*this) = PetNumbers::Of(*slot.petItemData);
    tempPetHp = origPetHp;
}

Numbers Pet_Info::CombatStats() const {
    Numbers numbers;
    numbers.attackMin = petAtkMin;
    numbers.attackMax = petAtkMax;
    numbers.defence = petDef + Defence;
    numbers.level = petLevel;
    numbers.critical = CriticalRate;
    numbers.criticalDamage = float(CriticalDamage + .25);
    numbers.hit = HitRate * .01f;
    numbers.dodge = Dodge * .01f;
    numbers.skillDamageBonus = float(SkillDamage * .01);
    numbers.reflectedDamageShare = DamageReflection * .01f;
    return numbers;
}

// After the last monster's death the bar disappears.
void Pet_Info::OnFrame() {
    if (GameInformation::monsterNeedTokill >= 1 || !foregroundHp) return;
    bool inForest = GameInformation::SceneName == "Forest" || GameInformation::SceneName == "CooperativeForest";
    if (!inForest) return;
    if (Ref<Node> bar = foregroundHp->node->Parent(); bar->IsActiveIgnoringParents()) bar->SetActive(false);
}

// --- What the owner's game sends

Value Pet_Info::SerializationData() {
    auto companion = node->Get<Pet_ControlEvent>();
    return GameManager::ObjectToByte(
        PetStat{tempPetHp, companion && companion->isFreeze, GameInformation::PlayerLevel});
}

bool Pet_Info::MarshallingData(const Value& data) {
    PetStat received;
    if (!GameManager::ByteToObject(data, received) || !std::isfinite(received.tempPetHp)) return false;
    tempPetHp = std::clamp(received.tempPetHp, 0., origPetHp);
    ownerLevel = received.PlayerLevel;
    if (foregroundHp) foregroundHp->SetFillAmount(Left());  // for players who join later and have not seen the hits
    if (auto companion = node->Get<Pet_ControlEvent>()) companion->isFreeze = received.isFreeze;
    return true;
}

using Stat = std::variant<int Pet_Info::*, float Pet_Info::*, double Pet_Info::*>;
static constexpr Stat stats[] = {&Pet_Info::HitRate,          &Pet_Info::CriticalRate, &Pet_Info::CriticalDamage,
                                 &Pet_Info::SkillDamage,      &Pet_Info::Defence,      &Pet_Info::Dodge,
                                 &Pet_Info::DamageReflection, &Pet_Info::origPetHp,    &Pet_Info::tempPetHp,
                                 &Pet_Info::petDef,           &Pet_Info::petLevel,     &Pet_Info::petStar,
                                 &Pet_Info::petAtkMin,        &Pet_Info::petAtkMax};

std::string Pet_Info::GetStatString() const {
    std::string text;
    for (auto& stat : stats) {
        if (!text.empty()) text += ',';
        std::visit([&](auto member) { text += ToText(this->*member); }, stat);
    }
    return text;
}

void Pet_Info::SetStatString(const std::string& text) {
    auto parts = Split(text, ',');
    if (parts.Count() != int(std::size(stats))) Fail("a companion has " + std::to_string(parts.Count()) + " numbers");
    std::vector<double> told;
    for (auto& part : parts) told.push_back(ParseDouble(part));
    for (std::size_t i = 0; i < told.size(); i++)
        std::visit([&]<class T>(T Pet_Info::*member) { this->*member = T(told[i]); }, stats[i]);
}
