#include "game/items/equipment/PartyOtherEquipmentTouchHold.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/text/Localization.h"
#include "game/items/detail/Lines.h"
#include "game/items/equipment/EquipmentScreen.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/items/slots/SmithSlots.h"

FIELDS(PartyOtherEquipmentTouchHold, Component)

static std::string StrengthOf(const Thing& thing) {
    constexpr int firstArmorThatStrikes = 120;
    if (thing.Kind() == ItemSlot::Costume) return "";
    std::string strength = UpgradeSlot::Strength(thing);
    if (thing.weaponItemData) return Localization::Localize("ATK") + " " + strength;
    if (!thing.armorItemData) return strength;
    strength = Localization::Localize("ARMOR POINTS") + " " + strength;
    if (thing.armorItemData->itemLevel >= firstArmorThatStrikes)
        strength += "\n" + Localization::Localize("ATK") + " " +
                    GameFormulas::DetailWindowDamageViewType(thing.armorItemData->attackValue);
    return strength;
}

// Option lines are told by place, not with the piece.
static std::string OptionsAt(int place) {
    using Other = OtherPlayerGameStatsInfo;
    static constexpr std::map<std::string, float>* tables[] = {
        &Other::WeaponOption, &Other::ShirtOption, &Other::PantsOption, &Other::GauntletOption, &Other::ShoesOption};
    std::string lines;
    if (place < int(std::size(tables)))
        for (auto& [option, share] : *tables[place])
            lines += Format("\n{0} {1}{2:0.00}%", Localization::Localize(option), share > 0 ? "+" : "", share * 100);
    return lines;
}

// What cannot be upgraded any more is at its best.
static std::string UpgradesOf(const Thing& thing) {
    auto piece = thing.Piece();
    int level = piece ? piece->itemUpgradeLevel : thing.accessoryData->ItemUpgradeLevel;
    int most = piece ? piece->itemMaxUpgradeLevel : thing.accessoryData->itemMaxUpgradeLevel;
    bool tells = thing.Kind() != ItemSlot::Costume && (!piece || (piece->displayType != 1 && piece->displayType != 2));
    return level ? " +" + std::to_string(level) : tells && !most ? " " + Localization::Localize("MAX") : "";
}

int PartyOtherEquipmentTouchHold::Handles() const { return EquipmentScreen::ShowsOther() ? Down | Up : 0; }

void PartyOtherEquipmentTouchHold::OnDown(Pointer&) {
    auto slot = node->Get<EquipmentSlot>();
    if (const Thing& thing = slot->thing)
        Tell(*node->GetInParents<EquipmentScreen>()->equipmentDetailHold, thing,
             thing.Kind() == ItemSlot::Costume ? "" : OptionsAt(slot->place));
}
void PartyOtherEquipmentTouchHold::Tell(Node& box, const Thing& thing, const std::string& more) {
    std::string words = StrengthOf(thing);
    for (auto& line : LinesOf(thing)) words += "\n" + line.name + " " + line.value;
    words += more;
    box.Find("Name")->Get<Text>()->text = TitleOf(thing) + UpgradesOf(thing);
    box.Find("Words")->Get<Text>()->text = words[0] == '\n' ? words.substr(1) : words;
    box.SetActive(true);
}
void PartyOtherEquipmentTouchHold::OnUp(Pointer&) {
    node->GetInParents<EquipmentScreen>()->equipmentDetailHold->SetActive(false);
}
