#include "game/items/slots/SmithSlots.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/EquipmentFormulas.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/sources/RequirementNavScreen.h"
#include "game/ui/CustomColor.h"
#include "game/ui/ReadOnlyValue.h"
#include "game/ui/UIScreenManager.h"

FIELDS(UpgradeSlot, ItemSlot, strengthText, bonusNames, bonusStats)
FIELDS(MaterialSlot, UpgradeSlot)
FIELDS(MaterialItemSlot, ItemSlot, nameText)

// --- Pieces

std::string UpgradeSlot::Strength(const Thing& thing, bool withGems) {
    using GameFormulas::DetailWindowDamageViewType;
    if (auto& weapon = thing.weaponItemData) {
        double gems = withGems ? GameFormulas::WeaponGemstoneBonusAttack(*weapon) : 0;
        return DetailWindowDamageViewType(weapon->attackMinValue + gems) + "~" +
               DetailWindowDamageViewType(weapon->attackMaxValue + gems);
    }
    if (auto& jewel = thing.accessoryData)
        return jewel->MainOptionContents(jewel->MainOption.OptionKinds, jewel->MainOption.Value);
    auto& armor = thing.armorItemData;
    if (!armor) return "";
    constexpr int firstArmorThatStrikes = 120;
    double gems = withGems ? GameFormulas::armorPointsGemstoneBonus(*armor) : 0;
    std::string strength = DetailWindowDamageViewType(armor->defValue + gems);
    if (armor->itemLevel >= firstArmorThatStrikes && armor->attackValue > 0)
        strength += "  " + Localization::Localize("ATK") + " " + DetailWindowDamageViewType(armor->attackValue);
    return strength;
}

std::string UpgradeSlot::GetStatAttribute(int bonus) {
    static constexpr const char* names[] = {"ATK",
                                            "HIT RATE",
                                            "CRIT RATE",
                                            "CRIT DMG",
                                            "SKILL BONUS DMG",
                                            "STUN CHANCE",
                                            "FREEZE AND DEF - 25",
                                            "POISON CHANCE",
                                            "ARMOR POINTS",
                                            "DODGE RATE",
                                            "MP",
                                            "MP REGEN",
                                            "BONUS GOLD DROP",
                                            "BONUS EXP",
                                            "HP",
                                            "HP REGEN",
                                            "RETURN DMG"};
    return bonus >= 1 && bonus <= int(std::size(names)) ? names[bonus - 1] : "";
}

void UpgradeSlot::Show(const Thing& shown) {
    ItemSlot::Show(shown);
    if (strengthText) strengthText->text = Strength(thing);
    auto piece = thing.Piece();
    int line = 0;
    if (piece)
        for (auto& socket : piece->sockets) {
            if (!socket.gemstoneAttrbID || line >= bonusNames.Count()) continue;
            bonusNames[line]->text = Localization::Localize(GetStatAttribute(socket.gemstoneAttrbID));
            bonusStats[line]->text = Format("+{0:F2}%", socket.gemstoneAttrbStat * 100);
            line++;
        }
    for (; line < bonusNames.Count(); line++) bonusNames[line]->text = bonusStats[line]->text = "";
}

void UpgradeSlot::OpenBag() const {
    UIScreenManager::Instance()->CallScreen("InventorySystemPanel",
                                            thing.Kind() == Armor ? "OnArmorTabButtonClick" : "OnWeaponTabButtonClick");
}

// --- Materials

static int FrameGradeOf(int material) {  // from the smith's table; 1 if the material is not in it
    for (auto& [equipment, works] : GameDictionary::equipmentSmeltingMaterialDic)
        for (auto& [work, stones] : works)
            for (auto& stone : stones)
                if (stone.equipmentID == material) return std::max(1, stone.backgroundColor);
    return 1;
}

void MaterialItemSlot::Need(int material, std::string_view materialName, int count) {
    name = materialName;
    equipmentId = material;
    needed = count;
    owned = InventoryDataHandler::Instance().OwnedMaterialCount(material);
    constexpr int anyGender = 0;
    SetItemImage(Material, name, anyGender, FrameGradeOf(material));
    SetItemImageAlpha(HasEnough() ? 1 : ReadOnlyValue::TRANSLUCENT.a);
    itemCountText->text = Format("{0}/{1}", owned, needed);
    itemCountText->color = HasEnough() ? White : CustomColor::red;
    if (nameText) nameText->text = Localization::Localize(name);
}

void MaterialItemSlot::OnClick(Pointer& pointer) {
    if (OnClickEvent) return ItemSlot::OnClick(pointer);
    SoundManager::PlayButtonTapSFX();
    ShowMaterialSources(name);
}

void MaterialItemSlot::Reset() {
    equipmentId = needed = owned = 0;
    Clear();
    if (nameText) nameText->text.clear();
}

int FusionStoneType(int material) {
    constexpr int first = 682, last = 686;
    return material >= first && material <= last ? material - first + 1 : 0;
}
