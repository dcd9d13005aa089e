#include "game/items/equipment/PartyOtherEquipmentTouchHold.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/formulas/GameStatsInfo.h"
#include "game/core/text/Localization.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/equipment/EquipmentScreen.h"
#include "game/items/slots/PlaceSlots.h"
#include "game/items/slots/SmithSlots.h"

FIELDS(PartyOtherEquipmentTouchHold, Control)

static std::string StrengthOf(const Thing& thing) {
    if (thing.Kind() == ItemSlot::Costume) return "";
    std::string strength = UpgradeSlot::Strength(thing);
    if (thing.weaponItemData) return Localization::Localize("ATK") + " " + strength;
    return thing.armorItemData ? Localization::Localize("ARMOR POINTS") + " " + strength : strength;
}

// Returns a coloured title with the lines under it, or "" if there are no lines. Each line begins with a line break.
static std::string WithTitle(const char* title, const std::string& lines, const std::string& mark = {}) {
    return lines.empty() ? "" : "\n<color=#FFD66B>" + Localization::Localize(title) + "</color>" + mark + lines;
}

// The option lines of the piece in this place: the server sends them by place, not with the piece.
static std::string OptionLinesAt(int place) {
    using Other = OtherPlayerGameStatsInfo;
    static constexpr std::map<std::string, float>* tables[] = {
        &Other::WeaponOption, &Other::ShirtOption, &Other::PantsOption, &Other::GauntletOption, &Other::ShoesOption};
    std::string lines;
    if (place < int(std::size(tables)))
        for (auto& [option, share] : *tables[place])
            lines += Format("\n{0} {1}{2:0.00}%", Localization::Localize(option), share > 0 ? "+" : "", share * 100);
    return lines;
}

// Returns the accessory's options and its open imprinted options, one a line.
static std::string AccessoryOptionLines(const AccessoryItem& jewel) {
    static constexpr const char* colours[] = {"", "#B7B7B7", "#A0CBFF", "#CC8BFF"};
    std::string options, imprints, grade;
    for (int i = 0; i < jewel.SubOptions.Count(); i++) options += "\n" + OptionText(jewel, i);
    for (auto& imprint : jewel.UnlimitedOptions)
        if (imprint.isOpen)
            imprints +=
                Format("\n{0}  <color=#9BE08AFF>{1}%</color> {2}", jewel.UnlimitedOptionContents(imprint.OptionKinds),
                       imprint.Value, Localization::Localize("UP."));
    if (int rank = int(jewel.unlimitOptionGrade); rank > 0 && rank < int(std::size(colours)))
        grade = Format(" <color={0}>[{1}]</color>", colours[rank],
                       Localization::Localize(EnumName(jewel.unlimitOptionGrade)));
    return options + WithTitle("Engraving option", imprints, grade);
}

// The thing's upgrades, such as " +3", or " MAX" if it can have none.
static std::string UpgradeLevelText(const Thing& thing) {
    auto piece = thing.Piece();
    int level = piece ? piece->itemUpgradeLevel : thing.accessoryData->ItemUpgradeLevel;
    int highest = piece ? piece->itemMaxUpgradeLevel : thing.accessoryData->itemMaxUpgradeLevel;
    if (level) return " +" + std::to_string(level);
    bool isOfTierOneOrTwo = piece && (piece->displayType == 1 || piece->displayType == 2);
    bool saysMax = !highest && !isOfTierOneOrTwo && thing.Kind() != ItemSlot::Costume;
    return saysMax ? " " + Localization::Localize("MAX") : "";
}

int PartyOtherEquipmentTouchHold::HandledEvents() const { return EquipmentScreen::ShowsOtherPlayer() ? Down | Up : 0; }

void PartyOtherEquipmentTouchHold::OnDown(Pointer&) {
    constexpr int firstWithTitle = 75;
    auto slot = node->Get<EquipmentSlot>();
    const Thing& thing = slot->thing;
    if (!thing) return;
    std::string options = thing.Kind() == ItemSlot::Costume ? "" : OptionLinesAt(slot->place);
    if (auto piece = thing.Piece(); piece && piece->itemLevel >= firstWithTitle)
        options = WithTitle("Options", options);
    FillInfoBox(*node->GetInParents<EquipmentScreen>()->equipmentDetailHold, thing, options);
}
void PartyOtherEquipmentTouchHold::FillInfoBox(Node& box, const Thing& thing, const std::string& more) {
    std::string words = StrengthOf(thing), lines;
    if (thing.accessoryData)
        lines = AccessoryOptionLines(*thing.accessoryData);
    else
        for (auto& line : DetailLines(thing)) lines += "\n" + line.name + " " + line.value;
    words += (thing.Piece() && !thing.Piece()->isCostume ? WithTitle("Gemstones", lines) : lines) + more;
    box.Find("Name")->Get<Text>()->text = LocalizedName(thing) + UpgradeLevelText(thing);
    box.Find("Words")->Get<Text>()->text = words.starts_with('\n') ? words.substr(1) : words;
    box.SetActive(true);
}
void PartyOtherEquipmentTouchHold::OnUp(Pointer&) {
    node->GetInParents<EquipmentScreen>()->equipmentDetailHold->SetActive(false);
}
