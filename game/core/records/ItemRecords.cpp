#include "game/core/records/ItemRecords.h"

#include "engine/core/ClassInfo.h"
#include "engine/data/Json.h"
#include "game/core/state/Account.h"

void EquipmentItem::OpenSockets() {
    for (int i = 0; i < std::min(currentGemstoneSlot, int(sockets.size())); i++) sockets[i].gemstoneStatus = "OPENED";
}

constexpr int hitRateAttribute = 2, criticalRateAttribute = 3;

void EquipmentItem::SetGemstone(int socketNumber, const GemstoneSocket& gem) {
    if (gem.gemstoneAttrbID == hitRateAttribute) hitRate = gem.gemstoneAttrbStat;
    if (socketNumber < 1 || socketNumber > int(sockets.size())) return;
    sockets[socketNumber - 1] = gem;
    sockets[socketNumber - 1].gemstoneStatus = "FULL";
}
void WeaponItem::SetGemstone(int socketNumber, const GemstoneSocket& gem) {
    if (gem.gemstoneAttrbID == criticalRateAttribute) critRate = gem.gemstoneAttrbStat;
    EquipmentItem::SetGemstone(socketNumber, gem);
}

void ArmorItem::ReadCostume(const JSONNode& node, std::string_view type, const std::string& name, int gender) {
    if (type == "WEAPON")
        itemType = ItemType::WEAPONCOSTUME;
    else
        ParseEnum(type, itemType);
    itemGrade = ItemGrade(node["grade"].AsInt());
    isCostume = true;
    isCostumeUpgrade = node["type"].AsInt() != 0;
    isCostumMaxGrade = node["isMaxGrade"].AsInt() != 1;  // true while it is still below its highest grade
    constexpr int lastUnisex = 936, lastCutForEachGender = 1100;
    bool isCutForEachGender =
        equipmentId > lastUnisex && equipmentId <= lastCutForEachGender && (type == "SHIRT" || type == "PANTS");
    itemName = name;
    if (isCutForEachGender) itemName += gender ? "_F" : "_M";
}

namespace {
struct CostumeBonus {
    int type;  // in the server's answers
    float ArmorItem::*now, ArmorItem::*next;
};
constexpr CostumeBonus costumeBonuses[] = {{1, &ArmorItem::DamageBonus, &ArmorItem::nextDamageBonus},
                                           {3, &ArmorItem::hPBonus, &ArmorItem::nexthPBonus},
                                           {4, &ArmorItem::mPBonus, &ArmorItem::nextmPBonus},
                                           {5, &ArmorItem::CritDmgBonus, &ArmorItem::nextCritDmgBonus},
                                           {6, &ArmorItem::GoldBonus, &ArmorItem::nextGoldBonus},
                                           {7, &ArmorItem::ExpBonus, &ArmorItem::nextExpBonus},
                                           {11, &ArmorItem::endAttackBonus, &ArmorItem::nextendAttackBonus},
                                           {22, &ArmorItem::DefenseBonus, &ArmorItem::nextDefenseBonus}};
}  // namespace

void ArmorItem::ReadBonuses(const JSONNode& list, bool forNextLevel) {
    constexpr int stamina = 30;  // apart from the others, as it is a whole number
    for (int i = 0; i < list.Count(); i++) {
        if (list[i]["InventoryID"].AsInt() != itemID) continue;
        const int type = list[i]["BonusValueType"].AsInt();
        JSONNode value = list[i]["BonusValue"];
        if (type == stamina) (forNextLevel ? nextStaminaBonus : StaminaBonus) = value.AsInt();
        for (auto& bonus : costumeBonuses)
            if (bonus.type == type) this->*(forNextLevel ? bonus.next : bonus.now) = value.AsFloat();
    }
}

ItemGrade ItemString::Grade(std::string_view word) {
    auto found = std::find(std::begin(starGrade), std::end(starGrade), word);
    return ItemGrade(found == std::end(starGrade) ? -1 : found - starGrade);
}

void TierOption::AddOption(const Line& line) {
    for (auto& known : lines)
        if (known.optionName == line.optionName) {
            known = line;
            return;
        }
    lines.Add(line);
}
