#include "game/modes/older/OtherGameStatsInfo.h"

#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/formulas/EquipmentFormulas.h"
#include "game/core/formulas/GameFormulas.h"

using Stats = OtherGameStatsInfo;
using Share = float Stats::*;

static void AddNamedBonus(Stats& stats, std::string_view name, float value) {
    static constexpr std::pair<std::string_view, int Stats::*> attributes[] = {{"VIT", &Stats::VitalityBonus},
                                                                               {"INT", &Stats::IntelligenceBonus},
                                                                               {"STR", &Stats::StrengthBonus},
                                                                               {"DEX", &Stats::DexterityBonus}};
    static constexpr std::pair<std::string_view, Share> shares[] = {{"ADD_DMG", &Stats::AdditionalDamage},
                                                                    {"CRIT_DMG", &Stats::CriticalDamageBonus},
                                                                    {"CRIT_RATE", &Stats::CriticalRateBonus},
                                                                    {"HP", &Stats::HpBonus},
                                                                    {"MP", &Stats::MpBonus},
                                                                    {"RED_DMG", &Stats::PlayerDefensePercentageBonus},
                                                                    {"DEF", &Stats::DefenseBonus}};
    for (auto& [key, attribute] : attributes)
        if (key == name) stats.*attribute += int(value);
    for (auto& [key, share] : shares)
        if (key == name) stats.*share += value;
    if (name == "AGI") stats.AgilityBonus += float(int(value));
}
void Stats::AdditionalBonuses(std::string_view name, float value) {
    if (value > 0) AddNamedBonus(*this, name, value);
}
void Stats::ReductionBonuses(std::string_view name, float value) {
    if (value > 0) AddNamedBonus(*this, name, -value);
}

// The bonus that each of `AccessoryItem::ItemOptions` raises; null: none.
static constexpr Share accessoryShares[] = {nullptr,
                                            &Stats::AccessoryATK,
                                            &Stats::AccessoryDefenseBonus,
                                            &Stats::HpBonus,
                                            &Stats::MpBonus,
                                            &Stats::CriticalRateBonus,
                                            &Stats::CriticalDamageBonus,
                                            &Stats::SkillDamageBonus,
                                            &Stats::HitRate,
                                            &Stats::StunBonus,
                                            &Stats::FreezeBonus,
                                            &Stats::PoisonBonus,
                                            &Stats::GoldDropBonus,
                                            &Stats::ExpBonus,
                                            &Stats::Dodge,
                                            &Stats::ReturnDamage,
                                            nullptr};

void Stats::AccessoryBonuses(AccessoryItem::ItemOptions option, float value, bool plus) {
    Share share = accessoryShares[std::size_t(option)];
    if (!share) return;
    float& now = this->*share;
    now = plus ? now + value * .01f : std::max(now - value * .01f, 0.f);
}

// The bonus that each kind of gemstone raises. Attack and armour have none: `UpdateStatsInfo` reads these two from the
// pieces of equipment.
static constexpr Share gemstoneShares[] = {nullptr,
                                           nullptr,
                                           &Stats::HitRate,
                                           nullptr,
                                           &Stats::CriticalDamageBonus,
                                           &Stats::SkillDamageBonus,
                                           &Stats::StunBonus,
                                           &Stats::FreezeBonus,
                                           &Stats::PoisonBonus,
                                           nullptr,
                                           &Stats::Dodge,
                                           &Stats::MpBonus,
                                           &Stats::MpRegenBonus,
                                           &Stats::GoldDropBonus,
                                           &Stats::ExpBonus,
                                           &Stats::HpBonus,
                                           &Stats::HpRegenBonus,
                                           &Stats::ReturnDamage};

static Share GemstoneBonusField(int kind) {  // null: it raises none
    return kind >= 0 && kind < int(std::size(gemstoneShares)) ? gemstoneShares[kind] : nullptr;
}
void Stats::AddGemstoneBonus(int kind, float value) {
    if (Share share = GemstoneBonusField(kind); share && value > 0) this->*share += value;
}
void Stats::SubtractGemstoneBonus(int kind, float value) {
    if (Share share = GemstoneBonusField(kind); share && value > 0) this->*share -= value;
}

void Stats::UpdateStatsInfo(const WeaponItem& weapon, const ArmorItem& shirt, const ArmorItem& pants,
                            const ArmorItem& gauntlet, const ArmorItem& shoes) {
    using namespace GameFormulas;
    Strength = PlayerStr(BaseStrength, StrengthBonus);
    Intelligence = PlayerInt(BaseIntelligence, IntelligenceBonus);
    Vitality = PlayerVit(BaseVitality, VitalityBonus);
    Dexterity = PlayerDex(BaseDexterity, DexterityBonus);
    Agility = PlayerAgi(BaseAgility, AgilityBonus);
    CriticalDamage = PlayerCritDamage(BaseCriticalDamage, CriticalDamageBonus);
    CurHp = MaxHp = PlayerHP(PlayerLevel, Vitality, HpBonus) + double(SkillAdditionalHP);
    CurMp = MaxMp = float(PlayerMP(PlayerLevel, Intelligence, MpBonus));
    AttackMin = ArenaSetAttack(weapon, true, Strength, AccessoryATK);
    AttackMax = ArenaSetAttack(weapon, false, Strength, AccessoryATK);
    auto armor = [](const ArmorItem& piece) { return piece.defValue + armorPointsGemstoneBonus(piece, 0); };
    double total = PlayerTotalArmorDef(armor(shirt), armor(pants), armor(gauntlet), shoes.defValue, 0);
    ArmorPoints = total + (total * double(GuildDefenseBonus) + total * double(AccessoryDefenseBonus));
    Defense = PlayerTotalDefense(PlayerBaseDefense(float(Strength), DefenseBonus), std::trunc(ArmorPoints)) +
              std::trunc(double(SkillAdditionalDefense));
}

void Stats::InitializeSkillData() {
    allSkillsSlotArray = SkillsDataHandler::Instance().AllSkillsSlotList;
    equippedSkillsSlotArray.resize(
        std::max<std::size_t>(equippedSkillsSlotArray.size(), SkillsDataHandler::equippedSlotCount));
    for (int i = 0; i < equippedSkillsSlotArray.Count(); i++) {
        SkillsSlotData& slot = equippedSkillsSlotArray[i];
        if (slot.skillItemData) continue;
        slot = {SkillsSlotData::SlotState::EMPTY, -1, Shared<SkillsItem>::New()};
        slot.skillItemData->skillEquipSlotIndex = i;
    }
    petEquipSlotArray.clear();
    for (int i = 0; i < PetPVEEquipmentDataHandler::teamSize; i++) {
        petEquipSlotArray.Add({});
        petEquipSlotArray[i].nMySlotIndex = i;
        petEquipSlotArray[i].petItemData = Shared<PetItem>::New();
    }
}
