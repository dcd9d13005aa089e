#include "game/items/detail/DetailLines.h"

#include "engine/data/Format.h"
#include "game/core/text/Localization.h"
#include "game/items/equipment/Wearing.h"
#include "game/items/gems/GemCosts.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/CustomColor.h"

static std::string Percent(float share, const char* sign) { return Format("{0}{1:0.##}%", sign, share * 100); }

static void AddGems(List<DetailLine>& lines, const EquipmentItem& piece) {
    for (auto& socket : piece.sockets)
        if (socket.gemstoneAttrbID)
            lines.Add({GemCosts::Bonus(socket.gemstoneAttrbID), Percent(socket.gemstoneAttrbStat, "+")});
    for (auto& line : piece.lines)  // only other players' pieces have lines here
        lines.Add({Localization::Localize(line.optionName) + "  " + Localization::Level(line.level),
                   Percent(line.value, line.value > 0 ? "+" : "")});
}

static void AddBonuses(List<DetailLine>& lines, const ArmorItem& costume) {
    static constexpr struct {
        const char* name;
        float ArmorItem::*bonus;
    } bonuses[] = {{"HP", &ArmorItem::hPBonus},
                   {"MP", &ArmorItem::mPBonus},
                   {"ATK", &ArmorItem::DamageBonus},
                   {"ATK", &ArmorItem::endAttackBonus},
                   {"CRIT DMG", &ArmorItem::CritDmgBonus},
                   {"Gold Bonus", &ArmorItem::GoldBonus},
                   {"Experience bonus", &ArmorItem::ExpBonus},
                   {"DEF", &ArmorItem::DefenseBonus}};
    for (auto& [name, bonus] : bonuses)
        if (costume.*bonus > 0) lines.Add({Localization::Localize(name), Percent(costume.*bonus, "+")});
    if (costume.StaminaBonus > 0)
        lines.Add({Localization::Localize("Stamina bonus"), "-" + std::to_string(costume.StaminaBonus)});
}

std::string OptionText(const AccessoryItem& accessory, int option) {
    auto& shown = accessory.SubOptions[option];
    std::string text = accessory.SubOptionContents(shown.OptionKinds, shown.Value);
    constexpr std::string_view dark = "#15BAA8", light = "#9BE08A";  // the first is for white grounds
    if (auto at = text.find(dark); at != text.npos) text.replace(at, dark.size(), light);
    if (auto gap = text.find("  "); gap != text.npos)
        text.erase(gap, 1);  // a character's options have two spaces there
    return text;
}

static void AddOptions(List<DetailLine>& lines, const AccessoryItem& accessory) {
    for (int i = 0; i < accessory.SubOptions.Count(); i++) lines.Add({OptionText(accessory, i), ""});
    static constexpr Color grades[] = {White, CustomColor::optionBack1, CustomColor::optionBack2,
                                       CustomColor::optionBack3};
    Color color = grades[std::clamp(int(accessory.unlimitOptionGrade), 0, 3)];
    if (!accessory.UnlimitedOptions.empty())
        lines.Add({"[" + Localization::Localize(std::string(EnumName(accessory.unlimitOptionGrade))) + "]", "", color});
    for (auto& imprint : accessory.UnlimitedOptions) {
        std::string name = accessory.UnlimitedOptionContents(imprint.OptionKinds);
        if (name.empty()) continue;
        const char* key = imprint.isOpen ? "Reinforce to level {0}" : "Reinforce to level {0} and release";
        std::string level = Format(Localization::Localize(key), imprint.limitedLevel);
        lines.Add(imprint.isOpen ? DetailLine{level + " : " + name, ToText(imprint.Value) + "%"}
                                 : DetailLine{level, "", CustomColor::half});
    }
    if (accessory.IsForCompanion()) lines.Add({Localization::Localize("Companion Private"), "", CustomColor::orange});
}

List<DetailLine> DetailLines(const Thing& thing) {
    List<DetailLine> lines;
    if (auto piece = thing.Piece(); piece && !piece->isCostume) AddGems(lines, *piece);
    if (thing.armorItemData && thing.armorItemData->isCostume) AddBonuses(lines, *thing.armorItemData);
    if (thing.accessoryData) AddOptions(lines, *thing.accessoryData);
    return lines;
}

std::string LocalizedName(const Thing& thing) {
    static constexpr const char* grades[] = {"",          "Normal", "Rare",         "Unique",
                                             "Legendary", "Myth",   "Transcendent", "Epic"};
    if (thing.Piece()) return Localization::LocalizeItemName(thing.Name());
    std::string name = Localization::Localize(thing.Name());
    int grade = thing.accessoryData ? int(thing.accessoryData->Grade) : 0;
    bool known = grade > 0 && grade < int(std::size(grades));
    return known ? name + "  [" + Localization::Localize(grades[grade]) + "]" : name;
}

std::string NameWithUpgrades(const Thing& thing, int count) {
    int upgrade = thing.Piece()         ? thing.Piece()->itemUpgradeLevel
                  : thing.petItemData   ? thing.petItemData->petStrengthenLevel
                  : thing.accessoryData ? thing.accessoryData->ItemUpgradeLevel
                                        : 0;
    std::string name = thing ? LocalizedName(thing) : "";
    if (upgrade > 0) name += " +" + std::to_string(upgrade);
    return count > 1 ? name + " (" + std::to_string(count) + ")" : name;
}

std::string DescriptionOf(const Thing& thing) {
    std::string key = thing.itemData                              ? thing.itemData->itemDescription
                      : thing.materialItemData                    ? thing.materialItemData->materialDescription
                      : thing.Piece() && thing.Piece()->isCostume ? thing.Piece()->itemDescription
                                                                  : "";
    return key.empty() || key == "null" ? "" : Localization::Localize(key);
}

// --- Compared with what is worn

static double StrengthOf(const Thing& thing) {
    return thing.weaponItemData  ? thing.weaponItemData->attackMinValue + thing.weaponItemData->attackMaxValue
           : thing.armorItemData ? thing.armorItemData->defValue
                                 : 0;
}

int RequiredLevelOf(const Thing& thing) {
    if (auto& accessory = thing.accessoryData) return accessory->IsForCompanion() ? 0 : accessory->RequiredLevel;
    auto piece = thing.Piece();
    return piece && !piece->isCostume ? piece->requiredLevel : 0;
}

std::optional<float> StrengthGainOverWorn(const Thing& thing) {
    for (auto& place : equipmentPlaces) {
        Thing worn = place.Worn();
        double strength = StrengthOf(worn);
        if (place.Fits(thing) && strength > 0) return float(StrengthOf(thing) / strength - 1);
    }
    return {};
}

std::string StrengthGainText(const Thing& thing) {
    bool isMeasured = !thing.IsWorn() && thing.Piece() && !thing.Piece()->isCostume;
    auto gain = isMeasured ? StrengthGainOverWorn(thing) : std::nullopt;
    int percent = gain ? int(std::lround(*gain * 100)) : 0;
    return !percent      ? ""
           : percent > 0 ? Format("<color=#9BE08A>+{0}%</color>", percent)
                         : Format("<color=#FF8A80>{0}%</color>", percent);
}

int Compared(const Thing& thing) {
    if (thing.IsWorn() || StrengthOf(thing) <= 0 || thing.Kind() == ItemSlot::Costume) return 0;
    auto gain = StrengthGainOverWorn(thing);
    if (!gain) return 1;  // nothing is worn in its place
    return *gain > 0 ? 1 : *gain < 0 ? -1 : 0;
}
