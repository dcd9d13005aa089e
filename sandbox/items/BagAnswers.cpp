// Writes what a character owns into answers, under the keys that the game reads.
#include <algorithm>

#include "engine/data/Format.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/ItemDetails.h"
#include "sandbox/items/LevelCurve.h"
#include "sandbox/items/companions/Runes.h"
#include "sandbox/social/Others.h"

namespace sandbox {

// The game reads the same value under one key for worn things and under another for things in the bag.
enum class KeysFor { Worn, Bag };
constexpr const char* noKey = nullptr;  // for a value that the game does not read there
struct Row {
    KeysFor reader;
    Json json = Json::Object();
    void Put(const char* wornKey, const char* bagKey, Json value) {
        if (const char* key = reader == KeysFor::Worn ? wornKey : bagKey) json[key] = std::move(value);
    }
    void Put(const char* key, Json value) { json[key] = std::move(value); }
};

constexpr const char* gradeWords[] = {"NONE",     "ONESTAR",  "TWOSTAR", "THREESTAR",
                                      "FOURSTAR", "FIVESTAR", "SIXSTAR", "SEVENSTAR"};
constexpr const char* pieceWords[] = {"", "WEAPON", "SHIRT", "PANTS", "GAUNTLET", "SHOES"};

// --- Pieces

static void StrengthToJson(Row& row, const ItemDetails& details, bool isWeapon) {
    if (isWeapon) {
        row.Put("Attack_Min", "AtkMin", details.least);
        row.Put("Attack_Max", "AtkMax", details.most);
        row.Put("PVP_Attack_Min", int(details.least / 2));
        row.Put("PVP_Attack_Max", int(details.most / 2));
    } else {
        row.Put("Defense", details.least);
        row.Put("Attack_Max", "Attack", 0);
        row.Put(noKey, "Character_ID", 0);
    }
}
// Returns the experience that a piece gives to another one when it is used up for its upgrade.
static int ExperienceWhenUsedUp(const PieceKind& kind, int upgrade) { return 20 * kind.grade + 10 * upgrade; }
static Json PieceToJson(const OwnedPiece& piece, const PieceKind& kind, KeysFor reader) {
    Row row{reader};  // its values have one key for worn things and another for the bag
    bool isWeapon = kind.IsWeapon();
    ItemDetails details = ItemDetails::Of(piece);
    row.Put("EquipmentType", isWeapon ? noKey : "ArmorEquipmentType", pieceWords[kind.place]);
    row.Put("InventoryID", isWeapon ? "WeaponID" : "ArmorID", piece.id);
    row.Put("Equipment_Name", isWeapon ? "Weapon" : "Armor", details.name);
    row.Put("Equipment_ID", "EquipmentId", kind.id);
    StrengthToJson(row, details, isWeapon);
    row.Put("Star_Grade", "Grade", gradeWords[details.stars]);
    row.Put(noKey, "Status", piece.place ? "EQUIPPED" : "UNEQUIPPED");
    row.Put("Required_Level", "RequiredLevel", details.level);
    row.Put("Equipment_Level", details.level);
    row.Put("Upgrade_Level", "UpgradeLevel", details.upgrade);
    row.Put("Max_Upgrade_Level", "MaxUpgradeLevel", details.maxUpgrades);
    row.Put("Current_Exp", "CurrentExp", details.experience);
    row.Put("Required_Exp", "RequiredExp", details.requiredExperience);
    row.Put("Exp_Rate", "ExpRate", ExperienceWhenUsedUp(kind, details.upgrade));
    row.Put("Sell_Price", "Price", Belongings::SellPrice(piece));
    row.Put("Max_GemstoneSlot", "MaxSlot", details.sockets);
    row.Put("Current_OpenGemstoneSlot", "Cur_OpenSlot", int(details.gems.size()));
    row.Put("ItemType", details.isRaidPiece ? 1 : 0);
    return row.json;
}

static void GemsToJson(Json& list, const OwnedPiece& piece, const PieceKind& kind, KeysFor reader) {
    int socket = 0;
    for (auto& gem : ItemDetails::Of(piece).gems) {
        socket++;
        if (!gem.kind) continue;
        Row row{reader};  // its values have one key for worn things and another for the bag
        row.Put("Equipment_Type_Bonus", noKey, kind.place);
        row.Put(noKey, kind.IsWeapon() ? "Gemstone_WeaponID" : "Gemstone_ArmorID", piece.id);
        row.Put("OnEquipment_Slot", "OnSlot", socket);
        row.Put("Bonus_Name", "BonusType_ID", gem.bonus);
        row.Put("Bonus_Stat_Value", "Rate", gem.gain);
        row.Put("Gemstone_InventoryID", "Gemstone_MaterialID", gem.id);
        row.Put("EquipmentName", "Gemstone", gem.name);
        row.Put("Upgrade", "Ups", gem.level);
        list.Add(std::move(row.json));
    }
}

// --- Accessories

int ImprintGradeOf(const OwnedAccessory& accessory) {
    constexpr int gradeWhenNew = 1;
    return accessory.imprints.empty() ? 0 : std::max(gradeWhenNew, accessory.imprintGrade);
}
Json ImprintsToJson(const OwnedAccessory& accessory) {
    Json all = Json::Array();
    for (auto& line : accessory.imprints) {
        Json imprint;
        imprint["optionType"] = line.type;
        imprint["optionValue"] = line.value;
        imprint["openLevel"] = line.level;
        imprint["isOpen"] = accessory.upgrade >= line.level ? 1 : 0;
        all.Add(std::move(imprint));
    }
    return all;
}

static const char* StatusOf(const OwnedAccessory& accessory) {
    if (accessory.holder) return "CEQUIPPED";
    return accessory.place ? "EQUIPPED" : "EMPTY";
}

static Json AccessoryToJson(const OwnedAccessory& accessory, const AccessoryKind& kind, KeysFor reader,
                            int legendaryPromotionsThisMonth = 0) {
    Row row{reader};  // its values have one key for worn things and another for the bag
    row.Put("CompanionID", noKey, accessory.holder);
    row.Put("InventoryAccessoryNum", noKey, accessory.place);
    row.Put("InventoryAccessoryID", "Inventory_Accessory_ItemID", accessory.id);
    row.Put("Equipment_ID", "Equipment_AccessoryID", kind.id);
    row.Put("AccessoryName", "Equipment_Name", kind.name);
    row.Put("Accessory_SellPrice", "Price", Belongings::SellPrice(accessory));
    row.Put(accessory.holder ? "Required_Accessory_Level" : noKey, "Required_Level", kind.Level());
    row.Put(noKey, "Status", StatusOf(accessory));
    row.Put("Accessory_Type", kind.type);
    row.Put("Rank", kind.grade);
    row.Put("UpgradeLevel", accessory.upgrade);
    row.Put("Current_EXP", accessory.experience);
    row.Put("Default_Type", Belongings::MainOption(accessory));
    row.Put("Default_Amount", accessory.strength);
    row.Put("SubOption_Count", int(accessory.lines.size()));
    for (auto& line : accessory.lines) {
        row.json[engine::Format("Option{0}_Type", line.number)] = line.type;
        row.json[engine::Format("Option{0}_Amount", line.number)] = line.value;
    }
    row.Put("Option_Count", accessory.tries);
    row.Put("highOption_Count", accessory.imprintTries);
    row.Put("highGrade", ImprintGradeOf(accessory));
    row.Put("highOption", ImprintsToJson(accessory));
    row.Put("Deal", 0);
    bool canBecomeLegendary = legendaryPromotionsThisMonth < Belongings::maxLegendaryPromotionsPerMonth;
    row.Put("monthTryCheck", canBecomeLegendary ? 1 : 0);
    return row.json;
}

// --- Companions

// Keys for the effect of a companion's skill. `Team` writes the effect under `teamKey`, too.
struct SkillEffectKeys {
    std::string_view key;
    const char *durationKey, *teamKey;
};
constexpr SkillEffectKeys gifts[] = {
    {"Plus_Dmg", "Plus_AttackDamage_duration", "Plus_AttackDamage"},
    {"Plus_Def", "Plus_Def_duration", "Plus_Def"},
    {"Plus_CritR", "Plus_CritRate_duration", "Plus_CritRate"},
    {"Plus_CritD", "Plus_CritDamage_duration", "Plus_CritDamage"},
    {"Plus_SkillDmge", "Plus_SkillDamage_duration", "Plus_SkillDamage"},
    {"Plus_Reflect", "Plus_Reflect_duration", "Plus_Reflect"},
    {"Plus_PoisonDamage", "Plus_PoisonDamage_duration", "Plus_PoisonDamage"},
    {"Plust_Stun", "Plust_Stun_duration", "Plust_Stun"},
    {"Plus_Freeze", "Plus_Freeze_duration", "Plus_Freeze"},
    {"Heal_HP", "Heal_HP_duration", "Heal_HP_Skill_val"},
    {"Regen_MP", "MP_Regen_Skill_duration", "MP_Regen_Skill_val"},
    {"Monster_MinusDef", "Monster_MinusDef_duration", "Monster_MinusDef"},
    {"Pet_Plus_AttackDamage", "Pet_Plus_AttackDamage_duration", "Pet_Plus_AttackDamage"},
    {"Pet_Absorb_Player_TakenDamage", "Pet_Absorb_Player_TakenDamage_duration", "Pet_Absorb_Player_TakenDamage"}};
constexpr int skillCooldownSeconds = 12, skillEffectSeconds = 8, minPremiumGrade = 5;

// Under which key the effect of a companion's skill is written, see `SkillEffectKeys`.
enum class EffectKey { Usual, InTeam };
// Some skills summon a creature with a share of the companion's strength, for some seconds.
static void SummonToJson(Json& row, double share) {
    for (const char* key : {"Pet_Heal", "Pet_Def", "Pet_Plus_Def", "Pet_Plus_AttackDamage"}) row[key] = share;
    row["Pet_Plus_Def_duration"] = 15;
}
static const SkillEffectKeys& KeysOfEffect(const CompanionKind& kind) {
    auto* keys = std::ranges::find(gifts, kind.gift, &SkillEffectKeys::key);
    if (keys != std::end(gifts)) return *keys;
    std::string known = "Summon";
    for (auto& one : gifts) known += ", " + std::string(one.key);
    engine::Fail(engine::Format("{0}: there is no gift \"{1}\", only {2}", kind.name, kind.gift, known));
}
static void SkillTargetsToJson(Json& row, const CompanionKind& kind) {
    std::string_view effect = kind.gift, type = kind.type;
    bool isForMonsters = effect.starts_with("Monster"), isForCompanions = effect.starts_with("Pet_Plus");
    row["is_SelfBuff"] = 0;
    row["is_SkillBuff_Follow"] = 1;
    row["is_MonsterBuff"] = isForMonsters || type == "Archer" || type == "Mage" ? 1 : 0;
    row["is_CompanionBuff"] = isForCompanions ? 1 : 0;
    row["is_CharacterBuff"] = isForMonsters || isForCompanions ? 0 : 1;
}
// Writes the fields about the companion's skill.
static void CompanionSkillToJson(Json& row, const CompanionKind& kind, EffectKey effectKey) {
    row["Lobby_MovementSpeed"] = 0.08;
    row["Lobby_TimeScale_MovementSpeed"] = 1;
    if (kind.gift == std::string_view("Summon")) return SummonToJson(row, kind.amount);
    const SkillEffectKeys& keys = KeysOfEffect(kind);
    row[effectKey == EffectKey::InTeam ? keys.teamKey : kind.gift] = kind.amount;
    row[keys.durationKey] = skillEffectSeconds;
    for (const char* need : {"Heal_HP_Req", "Regen_MP_Req", "HP_RequiredPercent", "MP_Regen_RequiredPercent"})
        row[need] = .7;
    SkillTargetsToJson(row, kind);
}
// Returns the damage of the companion's skill as a multiple of its attack; for the Warlock as a share of the monster's
// full health for each second.
static double SkillDamageFactor(const CompanionKind& kind) {
    constexpr double hitsOfStorm = 3;  // so often the storm of the Tempest Heron hits each monster
    std::string_view name = kind.name;
    if (name == "Warlock") return .01;
    double blow = 1.5 + .1 * kind.grade;
    return name == "Tempest Heron" ? blow / hitsOfStorm : blow;
}

static int PositionInBattle(const OwnedCompanion& companion) { return std::max(companion.position, 1); }
static double DistanceBehind(const OwnedCompanion& companion) {  // the same as the game's PetMinusMovementDistance
    return .5 + .5 * PositionInBattle(companion);
}
static double DistanceFromCharacter(const OwnedCompanion& companion) { return 1 + .8 * companion.place; }

static Json CompanionToJson(const OwnedCompanion& companion, const CompanionKind& kind, KeysFor reader) {
    Row row{reader};  // its values have one key for worn things and another for the bag
    CompanionPower power = Belongings::PowerOf(companion);
    bool isPremium = kind.grade >= minPremiumGrade;
    row.Put("Companion_Name", "Companion", kind.name);
    row.Put("Companion_InventoryID", "CompanionID", companion.id);
    row.Put("Companion_Type", "CompanionType", kind.type);
    row.Put("Companion_Grade", "Grade", gradeWords[kind.grade]);
    row.Put("Companion_SellPrice", "Price", Belongings::SellPrice(companion));
    row.Put(noKey, "StatusPvM", companion.place ? "EQUIPPED" : "UNEQUIPPED");
    row.Put(noKey, "StatusPvP", "UNEQUIPPED");
    row.Put("Companion_Skill", "CompanionSkill", kind.skill);
    row.Put("Companion_Skill_Cooldown", "CompanionSkillCooldown", skillCooldownSeconds);
    row.Put("Companion_Skill_DamageMultiplier", SkillDamageFactor(kind));
    row.Put("Companion_Level", "Level", companion.level);
    row.Put("Companion_CurExp", "CurExp", companion.experience);
    row.Put("Companion_ReqExp", "ReqExp", 100 * companion.level * companion.level);
    row.Put("Companion_StrengthenLevel", "StrengthenLevel", companion.upgrade);
    row.Put("Companion_StrengthenMaxLevel", "MaxStrengthenLevel", Belongings::maxCompanionUpgrades);
    row.Put("Companion_StrengthenCurExp", "CurStrengthenExp", 0);
    row.Put("Companion_StrengthenReqExp", "ReqStrengthenExp", 100 * kind.grade * (companion.upgrade + 1));
    row.Put("Companion_ExpRate", "StrengthenExpRate", 40 * kind.grade);
    row.Put("Companion_Loyalty", "Loyalty", 50);
    row.Put("Companion_AtkMin", "AttackMin", power.attackMin);
    row.Put("Companion_AtkMax", "AttackMax", power.attackMax);
    double duelFactor = LevelCurve::CompanionPvpDamageFactor(companion.level);
    row.Put("PvP_ATK_MIN", power.attackMin * duelFactor);
    row.Put("PvP_ATK_MAX", power.attackMax * duelFactor);
    row.Put("Companion_HP", "HP", power.hp);
    row.Put("Companion_Defense", "Defense", power.defense);
    row.Put("Companion_CritRate", "CritRate", power.critical);
    row.Put("Companion_Movespeed", "CompanionMovementSpeed", .15);
    row.Put("Companion_StartingPoint", "Starting_Point", PositionInBattle(companion));
    row.Put("Companion_Kind", isPremium ? 1 : 0);
    row.Put("Buff_Skill_ID", kind.buff);
    row.Put("Companion_Attack1_Distance", kind.range);
    row.Put("Companion_Attack2_Distance", kind.range);
    row.Put("Companion_Skill_Distance", kind.range + 1);
    row.Put("Companion_Range", 9);
    row.Put("MS_Timescale", 1);
    row.Put("ASPD_Timescale", 1);
    row.Put("Companion_DistanceFromCharacter", noKey, DistanceFromCharacter(companion));
    row.Put("MinusDistance", noKey, DistanceBehind(companion));
    CompanionSkillToJson(row.json, kind, EffectKey::Usual);  // its keys are the same for both readers
    return row.json;
}

// --- Potions and costumes

static Json PotionToJson(const Owned& potion, const PotionKind& kind, KeysFor reader) {
    constexpr int potionCooldownSeconds = 300;
    Row row{reader};  // its values have one key for worn things and another for the bag
    row.Put("Potion_Name", "Item", kind.name);
    row.Put("Poiton_ItemID", "ItemID", kind.id);
    row.Put("Item_Count", "Count", potion.count);
    row.Put("Effect_Rate", "EffectRate", kind.rate);
    row.Put("Effect_Type", "EffectType", kind.effect);
    row.Put("Cooldown", potionCooldownSeconds);
    row.Put(noKey, "Equipment_ID", kind.id);
    row.Put(noKey, "Price", kind.price);
    row.Put(noKey, "Desc", ItemDetails::Of(potion).text);
    row.Put(noKey, "ItemType", "CONSUMEABLE");
    row.Put(noKey, "Status", potion.place ? "EQUIPPED" : "UNEQUIPPED");
    return row.json;
}

static Json CostumeToJson(const OwnedCostume& costume, const CostumeKind& kind, KeysFor reader) {
    Row row{reader};  // its values have one key for worn things and another for the bag
    row.Put("EquipmentType", "ArmorEquipmentType", kind.place);
    row.Put("InventoryID", "ArmorID", costume.id);
    row.Put("Equipment_Name", "Armor", kind.name);
    row.Put("Equipment_ID", "EquipmentId", kind.id);
    row.Put("Sell_Price", "Price", Belongings::SellPrice(costume));
    row.Put(noKey, "Status", costume.place ? "EQUIPPED" : "UNEQUIPPED");
    row.Put(noKey, "Character_ID", 0);
    row.Put("ItemDescription", ItemDetails::Of(costume).text);
    row.Put("grade", kind.grade);
    row.Put("isMaxGrade", kind.grade == CostumeKind::maxGrade ? 1 : 0);
    row.Put("type", 1);  // the same for all costumes
    row.Put("chance", CostumeKind::upgradeChance);
    row.Put("Max_GemstoneSlot", noKey, 0);
    row.Put(noKey, "Defense", 0);
    row.Put(noKey, "ExpRate", 0);
    row.Put("upgrade", costume.upgrade);
    row.Put("maxUpgrade", CostumeKind::maxUpgrades);
    return row.json;
}
static void CostumeBonusesToJson(Json& list, const OwnedCostume& costume, int upgrade) {
    for (auto& line : Belongings::BonusLines(costume, upgrade)) {
        Json bonus;
        bonus["InventoryID"] = costume.id;
        bonus["BonusValueType"] = line.type;
        bonus["BonusValue"] = line.value;
        list.Add(std::move(bonus));
    }
}

// --- The bags

// Calls `tell` with each thing that the catalogue knows.
template <class Thing, class Kind, class Tell>
static void Each(const std::vector<Thing>& things, const std::vector<Kind>& kinds, Tell tell) {
    for (auto& thing : things)
        if (auto* kind = Catalogue::Find(kinds, thing.kind)) tell(thing, *kind);
}

static Json OptionToJson(const Line& line) {
    Json option;
    option["Option_No"] = line.number;
    option["Option_Kind"] = line.kind;
    option["Option_Type"] = line.type;
    option["Option_Level"] = line.level;
    option["Option_Amount"] = line.value;
    option["Option_Name"] = Catalogue::OptionName(line.kind, line.type);
    return option;
}
static Json OptionsToJson(const OwnedPiece& piece, const PieceKind& kind) {
    Json row;
    row["ItemType"] = kind.place;
    row["InventoryID"] = piece.id;
    row["Additional_Option_Count"] = 0;
    for (auto& line : piece.lines) row["Options"].Add(OptionToJson(line));
    return row;
}

Json Belongings::Options(int bags) const {
    Json rows = Json::Array();
    for (auto& piece : pieces) {
        auto* kind = Catalogue::Find(Catalogue::Pieces(), piece.kind);
        if (!kind || piece.lines.empty()) continue;
        BagBit bag = kind->IsWeapon() ? WeaponBag : ArmorBag;
        if (bags & bag) rows.Add(OptionsToJson(piece, *kind));
    }
    return rows;
}

Json Belongings::Bags(int bags, const Character& character) const {
    Json all = Json::Object();
    BagsToJson(all, bags, character);
    return all;
}

static void PiecesToJson(Json& bag, const Belongings& own, BagBit which) {
    bool weapons = which == WeaponBag;
    Json rows = Json::Array(), gems = Json::Array();
    Each(own.pieces, Catalogue::Pieces(), [&](auto& piece, auto& kind) {
        if (kind.IsWeapon() != weapons) return;
        rows.Add(PieceToJson(piece, kind, KeysFor::Bag));
        GemsToJson(gems, piece, kind, KeysFor::Bag);
    });
    bag[weapons ? "WeaponInventoryData" : "ArmorInventoryData"] = std::move(rows);
    bag[weapons ? "WeaponGemstoneData" : "ArmorGemstoneData"] = std::move(gems);
    bag["Equipment_Options"] = own.Options(which);
}

static void AccessoriesToJson(Json& bag, const Belongings& own) {
    Json& rows = bag["AccessoryInventoryData"] = Json::Array();
    Each(own.accessories, Catalogue::Accessories(), [&](auto& one, auto& kind) {
        rows.Add(AccessoryToJson(one, kind, KeysFor::Bag, own.legendaryPromotionsThisMonth));
    });
}

static void PotionsToJson(Json& bag, const Belongings& own, const Character& character) {
    bag["Gold"] = character.gold;
    bag["Dia"] = character.gems;
    bag["STA"] = character.stamina;
    Json& rows = bag["ItemsInventoryData"] = Json::Array();
    Each(own.potions, Catalogue::Potions(),
         [&](auto& one, auto& kind) { rows.Add(PotionToJson(one, kind, KeysFor::Bag)); });
}

static Json KeysToJson(int stamina) {
    Json row;
    row["Material"] = "Key";
    row["Desc"] = "You can sell any stamina over 500 on the market.";
    row["Sell_Price"] = 0;
    row["Count"] = stamina;
    row["Inventory_ID"] = Belongings::keyItemId;
    row["Material_TypeID"] = int(MaterialKind::CraftingMaterial);
    row["Material_EquipmentID"] = 0;
    row["Bonus_Rate"] = 0;
    return row;
}

static void MaterialsToJson(Json& bag, const Belongings& own, const Character& character) {
    Json& rows = bag["MaterialInventoryData"] = Json::Array();
    Each(own.materials, Catalogue::Materials(), [&](auto& one, auto& kind) {
        Json row;
        row["Material"] = kind.name;
        row["Desc"] = ItemDetails::Of(one).text;
        row["Sell_Price"] = kind.price;
        row["Count"] = one.count;
        row["Inventory_ID"] = one.id;
        row["Material_TypeID"] = kind.type;
        row["Material_EquipmentID"] = kind.id;
        row["Bonus_Rate"] = 0;
        rows.Add(std::move(row));
    });
    // players sell stamina on the market, as "keys"
    if (character.stamina > Belongings::unsellableKeyCount) rows.Add(KeysToJson(character.stamina));
}

static void CostumesToJson(Json& bag, const Belongings& own) {
    Json rows = Json::Array(), now = Json::Array(), next = Json::Array();
    Each(own.costumes, Catalogue::Costumes(), [&](auto& one, auto& kind) {
        rows.Add(CostumeToJson(one, kind, KeysFor::Bag));
        CostumeBonusesToJson(now, one, one.upgrade);
        CostumeBonusesToJson(next, one, one.upgrade + 1);
    });
    bag["CostumeInventoryData"] = std::move(rows);
    bag["CostumeInventoryBonusData"] = std::move(now);
    bag["CostumeInventoryNextStatData"] = std::move(next);
}

void Belongings::BagsToJson(Json& all, int bags, const Character& character) const {
    auto open = [&](const char* name) -> Json& {
        all[name]["retCode"] = 1;
        return all[name];
    };
    if (bags & WeaponBag) PiecesToJson(open("WeaponInventory"), *this, WeaponBag);
    if (bags & ArmorBag) PiecesToJson(open("ArmorInventory"), *this, ArmorBag);
    if (bags & AccessoryBag) AccessoriesToJson(open("Accessory_Inventory"), *this);
    if (bags & PotionBag) PotionsToJson(open("ItemsInventory"), *this, character);
    if (bags & MaterialBag) MaterialsToJson(open("Material_Inventory"), *this, character);
    if (bags & CostumeBag) CostumesToJson(open("ArmorCostumeInventory"), *this);
    if (bags & CompanionBag) CompanionsToJson(open("Companion_Inventory"));
}

static Json RaisedStatsToJson(const OwnedCompanion& companion) {
    constexpr const char* keys[] = {"ATK", "DEF", "CRIT_DMG", "CRIT_RATE"};
    constexpr double each = 2;  // percent for each level
    Json row;
    row["CompanionID"] = companion.id;
    for (std::size_t i = 0; i < std::size(keys); i++)
        row[keys[i]] = i < companion.raised.size() ? each * companion.raised[i] : 0;
    return row;
}

void Belongings::CompanionsToJson(Json& answer) const {
    Json rows = Json::Array();
    Json upgrades = Json::Array();
    Json runes = Json::Array();
    Json worn = Json::Array();
    Each(companions, Catalogue::Companions(), [&](auto& companion, auto& kind) {
        rows.Add(CompanionToJson(companion, kind, KeysFor::Bag));
        upgrades.Add(RaisedStatsToJson(companion));
        runes.Add(RuneGainsToJson(companion));
    });
    Each(accessories, Catalogue::Accessories(), [&](auto& one, auto& kind) {
        if (one.holder) worn.Add(AccessoryToJson(one, kind, KeysFor::Worn));
    });
    answer["CompanionInventoryData"] = std::move(rows);
    answer["companionUpgradeStatData"] = std::move(upgrades);
    answer["companionRuneApplycationStat"] = std::move(runes);
    answer["CompanionAccessoryData"].Add(std::move(worn));
}

// --- Everything that a character brings into play

static Json ChosenSkillToJson(const SkillKind& kind, int level) {
    Json row;
    row["skill_id"] = kind.id;
    row["skill_name"] = kind.name;
    row["skill_level"] = level;
    row["skill_multiplier"] = kind.MultiplierAt(level);
    row["skill_lasthitmulti"] = 0;
    row["skill_cooldown"] = kind.cooldown;
    row["skill_mpCost"] = kind.ManaAt(level);
    row["skill_effectRate"] = 0;
    return row;
}
static void FightSkillsToJson(Json& answer, const std::vector<Learnt>& skills) {
    constexpr int slots = 8;
    Json& list = answer["Equipped_Battle_Skills"] = Json::Array();
    Json& status = answer["Equipped_Skill_Status"];
    for (int slot = 1; slot <= slots; slot++) {
        auto chosen = std::ranges::find(skills, slot, &Learnt::slot);
        bool isEmpty = chosen == skills.end();
        status[engine::Format("Skill_Slot{0}", slot)] = isEmpty ? 0 : 1;
        auto* kind = isEmpty ? nullptr : Catalogue::Find(Catalogue::Skills(), chosen->id);
        if (kind) list.Add(ChosenSkillToJson(*kind, chosen->level));
    }
}

static void PassiveSkillsToJson(Json& answer, const std::vector<Learnt>& skills) {
    Json& list = answer["Passive_Battle_Skills"] = Json::Array();
    for (auto& skill : skills) {
        auto* kind = Catalogue::Find(Catalogue::Skills(), skill.id);
        if (!kind || kind->passive == 0) continue;
        Json row;
        row["skill_id"] = skill.id;
        row["skill_passiveEffectValue"] = kind->passive * skill.level;
        row["skill_EffectTimeInterval"] = 0;
        list.Add(std::move(row));
    }
}

static void CraftsToJson(Json& answer, const std::vector<Learnt>& skills) {
    constexpr const char* keys[] = {"Portion_Rebate",  // in the order of `Craft`
                                    "Potion_Manufacturing",
                                    "Function_Potion",
                                    "Discount",
                                    "Enhancement_Mastery",
                                    "Fusion_Mastery",
                                    "Mine",
                                    "Get_Gold"};
    Json& crafts = answer["Make_Skills"] = Json::Object();
    for (auto& skill : skills)
        if (int at = skill.id - PotionRebate; at >= 0 && at < int(std::size(keys)))
            crafts[keys[at]] = engine::Format("{0},{1}", skill.id, skill.level);
}

static Json WornPiecesToJson(const std::vector<OwnedPiece>& pieces) {
    Json rows = Json::Array();
    Each(pieces, Catalogue::Pieces(), [&rows](auto& piece, auto& kind) {
        if (piece.place) rows.Add(PieceToJson(piece, kind, KeysFor::Worn));
    });
    return rows;
}
static Json WornGemsToJson(const std::vector<OwnedPiece>& pieces) {
    Json rows = Json::Array();
    Each(pieces, Catalogue::Pieces(), [&rows](auto& piece, auto& kind) {
        if (piece.place) GemsToJson(rows, piece, kind, KeysFor::Worn);
    });
    return rows;
}
enum class Wearer { Character, Companion };
static Json WornAccessoriesToJson(const std::vector<OwnedAccessory>& accessories, Wearer wearer) {
    Json rows = Json::Array();
    Each(accessories, Catalogue::Accessories(), [&rows, wearer](auto& one, auto& kind) {
        Wearer itsWearer = one.holder ? Wearer::Companion : Wearer::Character;
        if (one.place && itsWearer == wearer) rows.Add(AccessoryToJson(one, kind, KeysFor::Worn));
    });
    return rows;
}
static Json ChosenPotionsToJson(const std::vector<Owned>& potions) {
    Json rows = Json::Array();
    Each(potions, Catalogue::Potions(), [&rows](auto& potion, auto& kind) {
        if (potion.place) rows.Add(PotionToJson(potion, kind, KeysFor::Worn));
    });
    return rows;
}
static Json WornCostumesToJson(const std::vector<OwnedCostume>& costumes) {
    Json rows = Json::Array();
    Each(costumes, Catalogue::Costumes(), [&rows](auto& costume, auto& kind) {
        if (costume.place) rows.Add(CostumeToJson(costume, kind, KeysFor::Worn));
    });
    return rows;
}
// Returns the bonuses that the worn costumes would give with so many further upgrades.
static Json WornCostumeBonusesToJson(const std::vector<OwnedCostume>& costumes, int furtherUpgrades) {
    Json rows = Json::Array();
    Each(costumes, Catalogue::Costumes(), [&rows, furtherUpgrades](auto& costume, auto&) {
        if (costume.place) CostumeBonusesToJson(rows, costume, costume.upgrade + furtherUpgrades);
    });
    return rows;
}
// Writes the companions in the team, in the order of their places.
static void TeamToJson(Json& answer, const Belongings& own) {
    constexpr int teamSize = 4;
    Json& team = answer["EquippedCompanions"] = Json::Array();
    answer["EquippedCompanions_Accssorys"] = WornAccessoriesToJson(own.accessories, Wearer::Companion);
    Json& raisedStats = answer["companionUpgradeStatData"] = Json::Array();
    Json& runes = answer["companionRuneApplycationStat"] = Json::Array();
    for (int place = 1; place <= teamSize; place++)
        Each(own.companions, Catalogue::Companions(), [&](auto& one, auto& kind) {
            if (one.place != place) return;
            Json row = CompanionToJson(one, kind, KeysFor::Worn);
            row["PvM_Equipped_Order"] = place - 1;
            team.Add(std::move(row));
            raisedStats.Add(RaisedStatsToJson(one));
            runes.Add(RuneGainsToJson(one));
        });
}

void Belongings::EntryDataToJson(Json& answer, const Character& character) const {
    constexpr int allButCompanions = PieceBags | AccessoryBag | PotionBag | MaterialBag | CostumeBag;
    answer["Equipped_Items"] = WornPiecesToJson(pieces);
    answer["Equipped_Gemstons"] = WornGemsToJson(pieces);
    answer["EquippedItems_Accessory"] = WornAccessoriesToJson(accessories, Wearer::Character);
    answer["EquippedPotions"] = ChosenPotionsToJson(potions);
    answer["Equipped_Costume_Items"] = WornCostumesToJson(costumes);
    answer["Equipped_Costume_BonusStat_Items"] = WornCostumeBonusesToJson(costumes, 0);
    answer["Equipped_Costume_NextStat_Items"] = WornCostumeBonusesToJson(costumes, 1);
    answer["Inventory"] = Bags(allButCompanions, character);
    TeamToJson(answer, *this);
    FightSkillsToJson(answer, skills);
    PassiveSkillsToJson(answer, skills);
    CraftsToJson(answer, skills);
}

// --- The team, and what other players see of a character

Json Belongings::TeamStatGainsToJson() const {
    constexpr std::pair<const char*, const char*> runes[] = {{"ATK", "runeATK"}, {"ATKLineValue", "runeATKLine"},
                                                             {"DEF", "runeDEF"}, {"DEFLineValue", "runeDEFLine"},
                                                             {"HP", "runeHP"},   {"HPLineValue", "runeHPLine"}};
    constexpr int team = 4;
    Json all = Json::Array();
    for (int place = 1; place <= team; place++) {  // one object for each place; an empty place has an empty one
        Json row = Json::Object();
        for (auto& one : companions)
            if (one.place == place) {
                row = RaisedStatsToJson(one);
                Json gains = RuneGainsToJson(one);
                for (auto& [key, told] : runes) row[told] = gains[key];
            }
        all.Add(std::move(row));
    }
    return all;
}

static Json TeamMemberToJson(const OwnedCompanion& companion, const CompanionKind& kind) {
    constexpr std::pair<const char*, const char*> sameValues[] = {
        {"Sell_Price", "Companion_SellPrice"},
        {"Current_Exp", "Companion_CurExp"},
        {"Required_Exp", "Companion_ReqExp"},
        {"Current_Strengthen_Exp", "Companion_StrengthenCurExp"},
        {"Required_Strengthen_Exp", "Companion_StrengthenReqExp"},
        {"Strengthen_Exp_Rate", "Companion_ExpRate"}};
    CompanionPower power = Belongings::PowerOf(companion);
    bool isPremium = kind.grade >= minPremiumGrade;
    // The village and stages read the keys of this row; panels read the keys that are added below.
    Json row = CompanionToJson(companion, kind, KeysFor::Worn);
    for (auto& [key, otherKey] : sameValues) row[key] = row[otherKey];
    row["PvM_Equipped_Order"] = companion.place - 1;
    row["Inventory_Companion_ItemID"] = companion.id;
    row["Equipment_Name"] = kind.name;
    row["Companion_Type"] = kind.type;
    row["Skill_Name"] = kind.skill;
    row["Cooldown"] = skillCooldownSeconds;
    row["Effect_Rate"] = SkillDamageFactor(kind);
    row["Star_Grade"] = gradeWords[kind.grade];
    row["Attack_Min"] = power.attackMin;
    row["Attack_Max"] = power.attackMax;
    row["HP"] = power.hp;
    row["Defense"] = power.defense;
    row["Crit_Rate"] = power.critical;
    row["Companion_Level"] = companion.level;
    row["Strengthen_Level"] = companion.upgrade;
    row["Max_Strengthen_Level"] = Belongings::maxCompanionUpgrades;
    row["Companion_MovementSpeed"] = .15;
    row["Dungeon_StartingPoint"] = PositionInBattle(companion);
    row["Extended_Value"] = DistanceBehind(companion);
    row["Companion_KindID"] = isPremium ? 1 : 0;
    row["Attack1_Distance"] = kind.range;
    row["Attack2_Distance"] = kind.range;
    row["Skill_Distance"] = kind.range + 1;
    row["Range"] = 9;
    for (const char* scale : {"MovementSpeed_Timescale", "ASPD_Timescale"}) row[scale] = 1;
    row["Distance_FromCharacter"] = DistanceFromCharacter(companion);
    CompanionSkillToJson(row, kind, EffectKey::InTeam);
    return row;
}
Json Belongings::Team() const {
    Json team = Json::Array();
    Each(companions, Catalogue::Companions(), [&team](auto& one, auto& kind) {
        if (one.place) team.Add(TeamMemberToJson(one, kind));
    });
    return team;
}

static Json WornPieceOptionsToJson(const OwnedPiece& piece, const PieceKind& kind) {
    Json group;
    group["Equipment_Type"] = pieceWords[kind.place];
    group["Options"] = Json::Array();
    for (auto& line : piece.lines) {
        Json option;
        option["Option_Name"] = Catalogue::OptionName(line.kind, line.type);
        option["Option_Amount"] = line.value;
        group["Options"].Add(std::move(option));
    }
    return group;
}

static Json WornOptionsForOthersToJson(const std::vector<OwnedPiece>& pieces) {
    Json rows = Json::Array();
    Each(pieces, Catalogue::Pieces(), [&rows](auto& piece, auto& kind) {
        if (piece.place) rows.Add(WornPieceOptionsToJson(piece, kind));
    });
    return rows;
}

static void WornPieceGemsToJson(Json& list, const OwnedPiece& piece, const PieceKind& kind) {
    int socket = 0;
    for (auto& inlay : ItemDetails::Of(piece).gems) {
        socket++;
        if (!inlay.kind) continue;
        Json gem;
        gem["EquipmentType"] = pieceWords[kind.place];
        gem["OnEquipment_Slot"] = socket;
        gem["Bonus_Name"] = inlay.bonus;
        gem["Bonus_Stat_Value"] = inlay.gain;
        gem["Gemstone_InventoryID"] = inlay.id;
        list.Add(std::move(gem));
    }
}
static Json WornGemsForOthersToJson(const std::vector<OwnedPiece>& pieces) {
    Json rows = Json::Array();
    Each(pieces, Catalogue::Pieces(), [&rows](auto& piece, auto& kind) {
        if (piece.place) WornPieceGemsToJson(rows, piece, kind);
    });
    return rows;
}

static Json AccessoriesOfToJson(const OwnedCompanion& companion, const std::vector<OwnedAccessory>& accessories) {
    Json rows = Json::Array();
    Each(accessories, Catalogue::Accessories(), [&rows, &companion](auto& one, auto& kind) {
        if (one.holder == companion.id) rows.Add(AccessoryToJson(one, kind, KeysFor::Worn));
    });
    return rows;
}

void Belongings::EquipmentToJson(Json& answer) const {
    answer["companionUpgradeStatData"] = TeamStatGainsToJson();
    answer["Equipment_Options"] = WornOptionsForOthersToJson(pieces);
    answer["Equipped_Costume_BonusStat_Items"] = WornCostumeBonusesToJson(costumes, 0);
    answer["EquippedItems"] = WornPiecesToJson(pieces);
    answer["Equipped_Gemstones"] = WornGemsForOthersToJson(pieces);
    answer["EquippedItems_Accessory"] = WornAccessoriesToJson(accessories, Wearer::Character);
    answer["Equipped_Costume_Items"] = WornCostumesToJson(costumes);
    answer["EquippedCompanions"] = Team();
    for (auto& companion : companions)
        if (companion.place) answer["EquippedCompanion_Accessory"].Add(AccessoriesOfToJson(companion, accessories));
}

// --- The scripts

SCRIPT("LoadPlayerData_SP/Other_Players/renew_Ally_Equipped", "allyEquipped") {
    Character character = Players::RequestedCharacter(call, "chnum");
    Belongings things = Belongings::Of(call.store, character);
    call.answer["craftingEvoStone_Data"] = things.Team();
    call.answer["companionUpgradeStatData"] = things.TeamStatGainsToJson();
}

SCRIPT("LoadPlayerData_SP/Player_Equipment/renew_Equipped_Items", "Equipped_Items") {
    Character character = Players::RequestedCharacter(call, "chargen");
    call.answer["idnum"] = call.Number("idnum");
    call.answer["chargen"] = character.place;
    call.answer["Character_Style"]["Hair_Style"] = character.hair;
    call.answer["Character_Style"]["Face_Style"] = character.face;
    Belongings::Of(call.store, character).EquipmentToJson(call.answer);
}

// Finds a character by the field "name" or, without one, by its account's number and its gender.
static Character FindCharacter(ScriptCall& call, int accountNumber, int gender) {
    constexpr int noCharacter = -1;
    std::string name = call.Field("name");
    for (auto& one : call.store.All<Character>()) {
        bool isMeant = name.empty() ? one.place == gender && Others::AccountNumberOf(call.store, one) == accountNumber
                                    : one.name == name;
        if (isMeant) return one;
    }
    call.Refuse(noCharacter);
}

constexpr int characterItself = 0, noSuchCompanion = -1;  // instead of a companion's id
// Answers with the accessories that the holder wears. Only older games ask for this.
static void AnswerWithWornAccessories(ScriptCall& call, const Belongings& own, int holder) {
    Json& list = call.answer["inventoryAccessoryInfo"] = Json::Array();
    Each(own.accessories, Catalogue::Accessories(), [&](auto& jewel, auto& kind) {
        if (jewel.place && jewel.holder == holder) list.Add(AccessoryToJson(jewel, kind, KeysFor::Worn));
    });
}
SCRIPT("Guild/PlayerInformation/renew_Search_Guild_Player", "searchGuildPlayer") {
    Character character = FindCharacter(call, call.Number("guild_playerIdnum"), call.Number("guild_playerChargen"));
    AnswerWithWornAccessories(call, Belongings::Of(call.store, character), characterItself);
}
SCRIPT("Guild/PlayerInformation/renew_View_Details_Guild_Player_Companion_Infomation", "viewDetailsPlayerCompanion") {
    Character character = FindCharacter(call, call.Number("guild_playeridnum"), call.Number("guild_playerchargen"));
    Belongings own = Belongings::Of(call.store, character);
    int place = call.Number("guild_companionSlot") + 1;
    auto companion = std::ranges::find(own.companions, place, &OwnedCompanion::place);
    AnswerWithWornAccessories(call, own, companion == own.companions.end() ? noSuchCompanion : companion->id);
}

SCRIPT("LoadPlayerData_SP/Player_Inventory/renew_Inventory", "Inventory") {
    Character character = Players::CharacterInPlay(call, Players::Of(call));
    call.beside = Belongings::Of(call.store, character).Bags(call.Number("inventoryType"), character);
}

SCRIPT("LoadPlayerData_SP/Player_Companion/renew_Companion_Inventory", "Companion_Inventory") {
    Belongings::Of(call.store, Players::RequestedCharacter(call, "chnum")).CompanionsToJson(call.answer);
}

}  // namespace sandbox
