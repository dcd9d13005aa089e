#include "game/items/inventory/Selling.h"

#include "engine/data/Format.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/text/Localization.h"
#include "game/items/equipment/EquipmentDataHandlerVer2.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

constexpr const char* lastWeaponMessage = "You can't trade your last weapon";
static bool IncludesAllWeapons(const List<Thing>& things) {
    const Thing worn = EquipmentDataHandlerVer2::Instance().weaponSlot.Worn();  // some servers' bags lack it
    if (worn && !things.Contains(worn)) return false;
    auto count = std::count_if(things.begin(), things.end(), [](auto& thing) { return bool(thing.weaponItemData); });
    return count && count == InventoryDataHandler::Instance().Things(ItemSlot::Weapon).Count();
}

std::string Selling::WhyUnsellable(const Thing& thing, bool toSell) {
    if (thing.materialItemData && thing.Name() == "Key") return "Stemina can't be sold.";
    if (auto& pet = thing.petItemData; pet && thing.IsWorn())
        return pet->petEquipStatusPVE == ItemStatus::EQUIPPED ? "Please unequip companion first"
                                                              : "Please remove companion from team";
    if (thing.IsWorn()) return "This item is being equipped";
    if (IncludesAllWeapons({thing})) return lastWeaponMessage;
    if (!toSell && (thing.Kind() == ItemSlot::Accessory || thing.Kind() == ItemSlot::Costume))
        return "This item can not be dismantled";
    return "";
}

bool Selling::ShowWhyUnsellable(const Thing& thing, bool toSell) {
    std::string why = WhyUnsellable(thing, toSell);
    if (why.empty()) return false;
    DynamicErrorScreen::Say(why);
    return true;
}

bool Selling::RefuseLastWeapon(const List<Thing>& things) {
    if (!IncludesAllWeapons(things)) return false;
    DynamicErrorScreen::Say(lastWeaponMessage);
    return true;
}

constexpr const char* lossQuestion = "You'll lose all this. Continue?";
static const char* CompanionSaleWarning(PetItem& pet) {
    if (pet.HasRunes() && pet.petGrade >= PetItem::PetGrade::FIVESTAR)
        return "A colleague equipped with a rune. Would you like to put it on the sales list?";
    if (pet.HasRaisedStats()) return "Colleagues with peer growth applied. Would you like to put it on the sales list?";
    if (pet.petStrengthenLevel > 0) return "Companion is strengthened. Would you like to put it on the sales list?";
    for (auto* worn : pet.Accessories())
        if (Thing::Of(*worn)) return "It's equipped with accessories. Would you like to put it on the sales list?";
    return pet.petGrade == PetItem::PetGrade::SEVENSTAR ? lossQuestion : "";
}

std::string Selling::SaleWarning(const Thing& thing) {
    if (auto& pet = thing.petItemData) return CompanionSaleWarning(*pet);
    constexpr const char* strengthened = "The equipment is strengthened. Would you like to put it on the sales list?";
    if (auto& jewel = thing.accessoryData) {
        if (jewel->ItemUpgradeLevel > 0) return strengthened;
        return jewel->Grade >= AccessoryItem::AccessoryGrade::Epic ? lossQuestion : "";
    }
    auto piece = thing.Piece();
    if (!piece) return "";
    if (piece->itemUpgradeLevel > 0) return strengthened;
    for (auto& socket : piece->sockets)
        if (socket.gemstoneID) return "Fragments are mounted. Would you like to put it on the sales list?";
    if (piece->currentExp > 0) return strengthened;
    return piece->itemGrade == ItemGrade::SEVENSTAR ? lossQuestion : "";
}

std::string Selling::JoinWarnings(const List<std::pair<bool, const char*>>& words) {
    std::string warnings;
    for (auto& [applies, word] : words) {
        if (!applies) continue;
        if (!warnings.empty()) warnings += " ";
        warnings += "<color=#FFD66B>[" + Localization::Localize(word) + "]</color>";
    }
    return warnings;
}

static int StarsOf(const Thing& thing) {
    if (auto piece = thing.Piece()) return int(piece->itemGrade);
    return thing.petItemData ? int(thing.petItemData->petGrade) : 0;  // accessories have none
}
static int UpgradesOf(const Thing& thing) {
    if (auto piece = thing.Piece()) return piece->itemUpgradeLevel;
    return thing.petItemData ? thing.petItemData->petStrengthenLevel : thing.accessoryData->ItemUpgradeLevel;
}

static List<std::string> Improvements(const Thing& thing) {
    List<std::string> parts;
    if (int stars = StarsOf(thing)) parts.Add(Format(Localization::Localize("{0} stars"), stars));
    if (auto& jewel = thing.accessoryData) parts.Add(Localization::Localize(std::string(EnumName(jewel->Grade))));
    if (int upgrades = UpgradesOf(thing)) parts.Add(Format("+{0}", upgrades));
    if (auto& pet = thing.petItemData) {
        if (pet->HasRaisedStats()) parts.Add(Localization::Localize("Peer Growth"));
        if (pet->HasRunes()) parts.Add(Localization::Localize("RuneStone"));
    }
    if (auto piece = thing.Piece())
        for (auto& socket : piece->sockets)
            if (socket.gemstoneID) parts.Add(Localization::Localize(socket.gemstoneName));
    return parts;
}

// Returns a line such as "Fox Sword: 3 stars, +5".
static std::string ImprovementsLine(const Thing& thing) {
    std::string line =
        thing.Piece() ? Localization::LocalizeItemName(thing.Name()) : Localization::Localize(thing.Name());
    line += ":";
    const char* between = " ";
    for (auto& part : Improvements(thing)) {
        line += between + part;
        between = ", ";
    }
    return line + "\n";
}

std::string Selling::ImprovementsText(const List<Thing>& things) {
    constexpr int maxLines = 4;
    std::string text;
    int lines = 0;
    for (auto& thing : things) {
        if (SaleWarning(thing).empty()) continue;  // nothing that would be missed
        if (lines == maxLines) return text + "...\n";
        text += ImprovementsLine(thing);
        lines++;
    }
    return text;
}
std::string Selling::ImprovementLossWarning(const List<Thing>& things) {
    std::string text = ImprovementsText(things);
    return text.empty() ? "" : text + Localization::Localize(lossQuestion);
}
TaskOf<bool> Selling::ConfirmImprovementLoss(List<Thing> things) {
    std::string losses = ImprovementLossWarning(things);
    co_return losses.empty() || co_await DynamicYesNoConfirmationScreen::AskYesNo(losses);
}

std::int64_t Selling::Price(const Thing& thing, int count) {
    if (!count) count = std::max(1, thing.Count());  // all of the stack
    if (auto piece = thing.Piece()) return piece->itemPrice;
    if (thing.itemData) return thing.Count() < 1 ? 0 : std::int64_t(thing.itemData->itemPrice) * count;
    if (thing.materialItemData)
        return thing.Count() < 1 ? 0 : std::int64_t(thing.materialItemData->materialSellPrice) * count;
    if (thing.accessoryData) return thing.accessoryData->Sell_Price;
    // For a companion, its accessories are not counted: they go back into the bag.
    return thing.petItemData ? thing.petItemData->petPrice : 0;
}

std::int64_t Selling::PriceWithTradingSkill(std::int64_t price) {
    constexpr int trading = 108, percentPerLevel = 8;
    auto skill = SkillsDataHandler::Instance().Find(trading);
    int level = skill ? skill->skillLevel : 0;
    float plainPrice = float(price);
    return std::int64_t(std::nearbyint(plainPrice + float(percentPerLevel * level) * .01f * plainPrice));
}

static int BagBitsOf(const List<Thing>& things) {
    auto& handler = InventoryDataHandler::Instance();
    int bags = 0;
    for (auto& thing : things) {
        bags |= handler.BagForKind(thing.Kind()).requestBit;
        if (thing.petItemData)  // its accessories go back into their bag
            bags |= handler.BagForKind(ItemSlot::Accessory).requestBit;
    }
    return bags;
}

TaskOf<Answer> Selling::Sell(List<Thing> things, int count) {
    std::string data;
    for (auto& thing : things) {
        if (!data.empty()) data += "@";
        int sold = count ? count : thing.Count();
        data += Format("{0}:{1}:{2}", thing.Id(), thing.Kind(), sold);
    }
    return Ask({.script = "UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Sell_InventoryItems",
                .root = "Sell_Items",
                .form = {{"data", data}},
                .bags = BagBitsOf(things)});
}

bool Selling::CanDismantle(const Thing& thing) {
    return thing.Kind() == ItemSlot::Weapon || thing.Kind() == ItemSlot::Armor;
}

TaskOf<Answer> Selling::Dismantle(List<Thing> things) {
    std::string data;
    for (auto& thing : things)
        if (CanDismantle(thing)) data += Format(data.empty() ? "{0}:{1}" : "@{0}:{1}", thing.Id(), thing.Kind());
    return Ask(
        {.script = "UpdatePlayerData_SP/Player_Sell_InventoryEquipment/renew_Dismantle_InventoryItems",
         .root = "Dismantle_Item",
         .form = {{"data", data}},
         .bags = BagBitsOf(things) | InventoryDataHandler::Instance().BagForKind(ItemSlot::Material).requestBit});
}
