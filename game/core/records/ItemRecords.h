// What a player can own, one record for each piece. A record is a slot of its bag as well: a free slot is a record
// without a name. Bags, worn slots and screens share records, so a change is seen everywhere.
#pragma once
#include <array>
#include <map>

#include "engine/core/Shared.h"
#include "game/core/Game.h"

enum class ItemStatus { EMPTY, UNEQUIPPED, EQUIPPED, SELECT, SIZE };
enum class ItemGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SEVENSTAR };
enum class ItemIdentification { EMPTY, IDENTIFIED, UNIDENTIFIED, SIZE };
enum class GenderType { NONE, MAN, WOMAN };

struct ParentInventorySlotData {
    enum class SlotState { EMPTY, OCCUPIED, FULL, LOCKED, SIZE };
    enum class SlotSelect { EMPTY, SELECT, SIZE };

    int itemID = 0;       // identifies this one piece; given by the server
    int equipmentId = 0;  // its kind in the catalogue, the same for all such pieces
    int slotIndex = 0;
    SlotState slotState = SlotState::EMPTY;
    SlotSelect slotSelected = SlotSelect::EMPTY;
};

// --- Weapons, armour and gemstones

struct GemStoneItem {
    enum class GemStoneStatus { EMPTY, FULL, LOCKED, OPENED, SIZE };
    enum class GemStoneGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SIZE };
    enum class GemStoneType {
        EMPTY,
        AVAIL_WEAPON_COMPANION_ONLY,
        AVAIL_ARMOR_COMPANION_ONLY,
        AVAIL_WEAPON_ARMOR_COMPANION_ONLY,
        AVAIL_ARMOR_ONLY,
        AVAIL_WEAPON_ONLY,
        SIZE
    };
    enum class Attribute {
        EMPTY,
        INCREASE_MAX_HP,
        INCREASE_MAX_MP,
        INCREASE_HP_REGEN,
        INCREASE_MP_REGEN,
        INCREASE_ARMOR_POINTS,
        INCREASE_HIT_RATE,
        INCREASE_CRIT_RATE,
        INCREASE_CRIT_DAMAGE,
        INCREASE_DODGE_RATE,
        INCREASE_ATK,
        INCREASE_ATTACK_SPEED,
        INCREASE_SKILL_BONUS_DAMAGE,
        BONUS_GOLD_DROP_EFFECT,
        BONUS_EXP_EFFECT,
        POISON_EFFECT_CHANCE,
        STUN_EFFECT_CHANCE,
        FREEZE_EFFECT_DECREASE_DEF_CHANCE,
        RETURN_DAMAGE,
        SIZE
    };

    std::string gemStoneName, gemStoneFragmentName, gemStoneDescription;
    int gemStoneID = 0;
    GemStoneStatus gemStoneStatus = GemStoneStatus::EMPTY;
    GemStoneGrade gemStoneGrade = GemStoneGrade::EMPTY;
    GemStoneType gemStoneType = GemStoneType::EMPTY;  // what it may be set into
    Attribute gemStoneAttribute = Attribute::EMPTY, gemStoneEffectTypeTwo = Attribute::EMPTY;
    float minStatEffectPercentage = 0, maxStatEffectPercentage = 0, primaryEffectPercentage = 0,
          secondaryEffectPercentage = 0, effectAmount = 0, effectDuration = 0;
    int gemStoneIndex = 0;
};

// A socket of a weapon or armour piece. In the server's answers and in what players' games send each other, the keys of
// the six sockets end with these words: "gemstoneName_One"...
struct GemstoneSocket {
    static constexpr const char* words[] = {"One", "Two", "Three", "Four", "Five", "Six"};

    std::string gemstoneName;
    int gemstoneID = 0;
    int gemstoneAttrbID = 0;  // kind of the bonus: 2 hit rate, 3 critical rate...
    float gemstoneAttrbStat = 0;
    std::string gemstoneStatus;  // "OPENED", "FULL", or "" while it is closed
    int gemstoneUpgradeValue = 0, gemstoneUpgradeCount = 0;
};

// An extra bonus of a weapon or armour piece, which the server draws at random.
enum class TierOptionType { EMPTY, WEAPON, ARMOR, COMMON, SIZE };

struct TierOption {
    struct Line {
        int index = 0;  // its position on the piece, from 1
        int level = 0;
        float value = 0;  // a share: 0.05 is 5 %
        int type = 0;
        std::string optionName;  // a text's key; no two lines of a piece have the same
        TierOptionType kind = TierOptionType::EMPTY;
    };
    int inventoryType = 0;  // 1 weapon, 2 shirt, 3 trousers, 4 gauntlet, 5 shoes
    int inventoryId = 0;    // the piece's `itemID`
    int addOptionCount = 0;
    List<Line> lines;

    void AddOption(const Line& line);  // replaces a line with the same name
};

struct EquipmentItem : ParentInventorySlotData {
    enum class EquipmentType { Weapon, Armor };
    enum class BonusNames { EMPTY, HP, MP, ATK_SPD, MVM_SPD, CRIT_DMG, CRIT_RATE, ADD_DMG, RED_DMG, SIZE };

    std::string itemName, itemDescription;
    int itemPrice = 0;
    ItemStatus itemStatus = ItemStatus::EMPTY;
    ItemGrade itemGrade = ItemGrade::EMPTY;
    ItemIdentification itemIdentification = ItemIdentification::EMPTY;
    EquipmentType equipType = EquipmentType::Weapon;
    int requiredLevel = 0, itemLevel = 0;
    int itemUpgradeLevel = 0, itemMaxUpgradeLevel = 0;
    int currentExp = 0, requiredExp = 0, expGiven = 0;  // expGiven: what another piece gains by using this one up
    int displayType = 0;                                // 0 ordinary, 1 to 4 the higher tiers
    std::string bonusOneName, bonusTwoName, bonusThreeName, bonusFourName, bonusFiveName;
    float bonusOneStat = 0, bonusTwoStat = 0, bonusThreeStat = 0, bonusFourStat = 0, bonusFiveStat = 0;

    bool isCostume = false, isCostumeUpgrade = false;
    bool isCostumMaxGrade = false;  // true while it is still below its highest grade
    float costumeUpgradeChance = 0;

    int maxGemstoneSlot = 0, currentGemstoneSlot = 0;  // sockets it can have, and has open
    std::array<GemstoneSocket, 6> sockets;
    List<GemStoneItem> gemStoneItemData;
    float hitRate = 0;

    List<TierOption::Line> lines;  // filled only for other players' pieces

    void OpenSockets();  // marks the first `currentGemstoneSlot` sockets as open
    void SetGemstone(int socketNumber, const GemstoneSocket& gem);  // 1 to 6
};

struct WeaponItem : EquipmentItem {
    double attackMinValue = 0, attackMaxValue = 0, nextAttackMinValue = 0, nextAttackMaxValue = 0;
    double PvPMinAttackValue = 0, PvPMaxAttackValue = 0;
    float critRate = 0;

    void SetGemstone(int socketNumber, const GemstoneSocket& gem);
};

struct ArmorItem : EquipmentItem {  // armour and costumes
    enum class ItemType {
        EMPTY,
        SHIRT,
        PANTS,
        GAUNTLET,
        SHOES,
        HEAD,
        WEAPONCOSTUME,
        BACK,
        AURAEFFECT,
        FOLLOWER,
        TITLECOSTUME,
        SIZE
    };

    ArmorItem() { equipType = EquipmentType::Armor; }

    ItemType itemType = ItemType::EMPTY;
    GenderType genderType = GenderType::NONE;  // who can wear it; none: both
    double defValue = 0, nextDefValue = 0, attackValue = 0, nextAttackValue = 0;
    float DamageBonus = 0, CritDmgBonus = 0, GoldBonus = 0, ExpBonus = 0, endAttackBonus = 0, DefenseBonus = 0,
          hPBonus = 0, mPBonus = 0;
    int StaminaBonus = 0;
    // At the next upgrade level:
    float nextDamageBonus = 0, nextCritDmgBonus = 0, nextGoldBonus = 0, nextExpBonus = 0, nextendAttackBonus = 0,
          nextDefenseBonus = 0, nexthPBonus = 0, nextmPBonus = 0;
    int nextStaminaBonus = 0;

    // Reads what the answers on worn costumes and on those in the bag have in common; `type` is the server's word for
    // the part of the body.
    void ReadCostume(const JSONNode& node, std::string_view type, const std::string& name, int gender);
    // Reads this costume's bonuses from a list that has those of all costumes.
    void ReadBonuses(const JSONNode& list, bool forNextLevel);
};

// --- Potions, materials and jewels

struct Item : ParentInventorySlotData {  // mostly potions
    enum class ItemStatus { EMPTY, UNEQUIPPED, EQUIPPED, SIZE };
    enum class ItemType { EMPTY, CONSUMEABLE, MISC, USEABLE, SIZE };
    enum class ItemGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SIZE };
    enum class EffectType { EMPTY, REVIVEREGEN, SPECIAL, HPREGEN, MPREGEN, SIZE };

    std::string itemName, itemDescription;
    int itemPrice = 0;
    ItemStatus itemStatus = ItemStatus::EMPTY;
    ItemType itemType = ItemType::EMPTY;
    ItemGrade itemGrade = ItemGrade::EMPTY;
    EffectType effectType = EffectType::EMPTY;
    float effectRate = 0;  // share of the health or mana that it adds
    int itemCount = 0;
    float itemCooldown = 0, itemMaxCooldown = 0;  // seconds still to wait, and in all

    void SetCount(int count) { itemCount = std::max(0, count); }
};

struct MaterialItem : ParentInventorySlotData {
    enum class MaterialStatus { EMPTY, UNEQUIPPED, EQUIPPED, SIZE };
    enum class MaterialGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SIZE };
    enum class ItemType { EMPTY, CONSUMEABLE, MISC, USEABLE, SIZE };
    enum class EffectType {
        EMPTY,
        INCREASE_MAX_HP,
        INCREASE_MAX_MP,
        ADDITIONAL_DAMAGE,
        REDUCE_DAMAGE,
        INCREASE_HIT_RATE,
        INCREASE_CRIT_RATE,
        INCREASE_CRIT_DAMAGE,
        INCREASE_MOVEMENT_SPEED,
        INCREASE_ATK,
        INCREASE_ATTACK_SPEED,
        POISON_EFFECT,
        BURN_EFFECT,
        STUN_EFFECT,
        BLEED_EFFECT,
        FREEZE_EFFECT,
        ELECTRIFIED,
        MANA_STEAL,
        SIZE
    };

    std::string materialName, materialDescription;
    int equipmentSlot = 0;  // the kind of equipment that it is meant for
    int bonus_ID = 0;
    float bonus_rate = 0;
    int materialSellPrice = 0, materialCount = 0, materialType_ID = 0, material_EquipmentID = 0;
};

struct JewelItem : ParentInventorySlotData {
    enum class ItemStatus { EMPTY, FULL, SIZE };
    enum class ItemGrade { EMPTY, ONESTAR, TWOSTAR, THREESTAR, FOURSTAR, FIVESTAR, SIXSTAR, SIZE };
    enum class EffectType {
        EMPTY,
        INCREASE_MAX_HP,
        INCREASE_MAX_MP,
        ADDITIONAL_DAMAGE,
        REDUCE_DAMAGE,
        INCREASE_CRIT_RATE,
        INCREASE_CRIT_DAMAGE,
        INCREASE_MOVEMENT_SPEED,
        INCREASE_ATTACK_SPEED,
        POISON_EFFECT,
        BURN_EFFECT,
        STUN_EFFECT,
        FREEZE_EFFECT,
        ELECTRIFIED,
        MANA_STEAL,
        SIZE
    };

    std::string itemName, itemDescription;
    ItemStatus itemStatus = ItemStatus::EMPTY;
    ItemGrade itemGrade = ItemGrade::EMPTY;
    EffectType itemEffectTypeOne = EffectType::EMPTY, itemEffectTypeTwo = EffectType::EMPTY;
    float minStatEffectPercentage = 0, maxStatEffectPercentage = 0, primaryEffectPercentage = 0,
          secondaryEffectPercentage = 0, effectAmount = 0, effectDuration = 0;
};

// --- Grades as words and frames, by the number of the grade

struct ItemString {
    static constexpr const char* itemBackground[] = {"NONE", "NORMAL", "ENHANCED",  "MAGICAL",
                                                     "RARE", "EPIC",   "LEGENDARY", "MYTH"};
    static constexpr const char* accessoryBackground[] = {"NONE",      "NORMAL",  "RARE",   "UNIQUE",
                                                          "LEGENDARY", "ACCMYTH", "ACCMYTH"};
    static constexpr const char* starGrade[] = {"NONE",     "ONESTAR",  "TWOSTAR", "THREESTAR",
                                                "FOURSTAR", "FIVESTAR", "SIXSTAR", "SEVENSTAR"};

    static ItemGrade Grade(std::string_view word);  // -1 if there is no such word
};
