#include "game/items/blacksmith/NominationScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/UIScreenManager.h"

FIELDS(NominationScreen, ActiveScreen, ButtonList, itemList, itemNameList, itemValueList, levels)
CALLS(NominationScreen, OnClickItemSlot)

static double Strength(const Thing& thing) {
    return thing.weaponItemData  ? thing.weaponItemData->attackMaxValue
           : thing.armorItemData ? thing.armorItemData->defValue
                                 : -1;
}

List<Recommended> BestPieces(const std::function<bool(const Thing&)>& isCandidate) {
    static constexpr const char* labels[] = {"Weapon", "Shirt", "Pants", "Gloves", "Shoes"};
    List<Recommended> rows;
    constexpr int weapon = 0;  // the other places are the numbers of armour types
    for (int place = weapon; place < int(std::size(labels)); place++) {
        Recommended row{labels[place]};
        double strengthOfWorn = 0;
        int kind = place == weapon ? ItemSlot::Weapon : ItemSlot::Armor;
        for (auto& thing : InventoryDataHandler::Instance().Things(kind)) {
            if (kind == ItemSlot::Armor && int(thing.armorItemData->itemType) != place) continue;
            if (thing.IsWorn()) strengthOfWorn = Strength(thing);
            if (isCandidate(thing) && Strength(thing) > Strength(row.thing)) row.thing = thing;
        }
        if (Strength(row.thing) < strengthOfWorn) row.thing = {};
        rows.Add(row);
    }
    return rows;
}

List<Recommended> BestCompanions(const std::function<bool(const Thing&)>& isCandidate) {
    static constexpr const char* types[] = {"Assassin", "Archer", "Mage", "Tanker", "Fighter", "Support"};
    auto rank = [](const PetItem& pet) { return std::pair(pet.petGrade, pet.petStrengthenLevel); };
    List<Recommended> rows;
    for (const char* type : types) {
        Recommended row{type};
        for (auto& thing : InventoryDataHandler::Instance().Things(ItemSlot::Companion))
            if (thing.petItemData->petType.starts_with(type) && isCandidate(thing) &&
                (!row.thing || rank(*thing.petItemData) > rank(*row.thing.petItemData)))
                row.thing = thing;
        rows.Add(row);
    }
    return rows;
}

void ShowRecommendations(List<Recommended> rows, std::function<void(const Thing&)> onChosen) {
    if (std::none_of(rows.begin(), rows.end(), [](auto& row) { return bool(row.thing); })) return;
    if (auto screen = UIScreenManager::Instance()->Show("NominationPanel").As<NominationScreen>())
        screen->Fill(rows, std::move(onChosen));
}

static std::string ValueText(const Thing& thing, const std::string& label) {
    if (!thing) return Localization::Localize("\\nempty");
    if (thing.petItemData) return Localization::Localize("Type") + " : " + Localization::Localize(label);
    return Localization::Localize(thing.weaponItemData ? "ATK" : "DEF") + " " + UpgradeSlot::Strength(thing);
}

void NominationScreen::Fill(const List<Recommended>& rows, std::function<void(const Thing&)> action) {
    take = std::move(action);
    constexpr float width = 640, heightWithoutRows = 100, rowHeight = 96;
    node->Find("Window")->SetSize({width, heightWithoutRows + rowHeight * float(rows.Count())});
    for (int i = 0; i < ButtonList.Count(); i++) {
        ButtonList[i]->SetActive(i < rows.Count());
        if (i >= rows.Count()) continue;
        auto& [label, thing] = rows[i];
        itemList[i]->Show(thing);
        // The small cell has no room for both, nor for "Max" beside its stars in every language.
        levels[i]->text = itemList[i]->itemLevelText->text;
        itemList[i]->itemLevelText->text = itemList[i]->itemUpgradeText->text;
        itemList[i]->itemUpgradeText->text = "";
        ButtonList[i]->Get<Button>()->interactable = bool(thing);
        itemNameList[i]->text = thing ? Localization::LocalizeItemName(thing.Name()) : Localization::Localize(label);
        itemValueList[i]->text = ValueText(thing, label);
    }
}

void NominationScreen::OnClickItemSlot(int row) {
    Thing thing = itemList[row]->thing;
    if (!thing) return;
    SoundManager::PlayButtonTapSFX();
    auto action = take;
    UIScreenManager::Instance()->ForceHide(ScreenName());
    if (action) action(thing);
}
