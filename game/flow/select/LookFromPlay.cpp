#include "game/core/state/Account.h"
#include "game/core/state/Stats.h"
#include "game/flow/select/CharacterLook.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"

using namespace GameInformation;

void CharacterLook::TakeFromPlay() {
    AttackMax -= SkillAdditionalAttack, AttackMin -= SkillAdditionalAttack, MaxHp -= SkillAdditionalHP,
        Defense -= SkillAdditionalDefense;
    SkillAdditionalAttack = SkillAdditionalHPRegen = SkillAdditionalHP = SkillAdditionalDefense = 0;
    std::size_t place = CharacterPlayer == 0 ? 0 : 1;
    CharSelAtk[place] = double(Random(float(AttackMin), float(AttackMax)));
    CharSelDef[place] = Defense, CharSelHp[place] = MaxHp, CharSelMp[place] = int(MaxMp);
    CharSelCrit[place] = CriticalRate;

    CharacterLook& look = CharacterLook::Of(CharacterPlayer);
    std::string name = look.name;
    look.Reset();
    look.name = name, look.level = PlayerLevel;
    auto& worn = EquipmentDataHandlerVer2::Instance();
    auto take = [](std::string& part, const std::string& item) {
        if (!item.empty()) part = item;
    };
    take(look.sword, worn.weaponSlot.weaponItemData->itemName);
    take(look.shirt, worn.shirtSlot.shirtItemData->itemName);
    take(look.shorts, worn.pantsSlot.pantsItemData->itemName);
    take(look.gloves, worn.gauntletSlot.gauntletItemData->itemName);
    take(look.boots, worn.shoesSlot.shoesItemData->itemName);
    take(look.costumeSword, worn.weaponCostumeSlot.weaponCostumeData->itemName);
    take(look.head, worn.headCostumeSlot.helmItemData->itemName);
    take(look.back, worn.backCostumeSlot.backItemData->itemName);
    constexpr int lastSkinCostume = 936;
    if (auto& shirt = *worn.shirtCostumeSlot.shirtItemData; shirt.equipmentId > lastSkinCostume)
        look.shirt = shirt.itemName, look.gloves = shirt.itemName + "_Glove";
    if (auto& pants = *worn.pantsCostumeSlot.pantsItemData; pants.equipmentId > lastSkinCostume)
        look.shorts = pants.itemName, look.boots = pants.itemName + "_Shoes";
}
