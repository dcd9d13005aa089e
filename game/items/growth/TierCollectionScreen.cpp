#include "game/items/growth/TierCollectionScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"

FIELDS(TierCollectionScreen, ListScreen, mainOptionText, browser, itemViewer)
CALLS(TierCollectionScreen, InitItemList, CloseBrowser)

using Manager = TierCollectionDataManager;
using Entry = TierCollectionScreen::Entry;
// Of things up to this level the book wants a number of stars, of all others a number of upgrades.
static bool WantsUpgrades(const Entry& entry) {
    constexpr int maxLevelRequiringStars = 70;
    return entry.itemLevel > maxLevelRequiringStars;
}
constexpr float pale = .85f;  // the opacity of a bonus that the player does not have yet

void TierCollectionScreen::InitItemList(int category) {
    curCategoryType = category;
    browser->SetActive(false);
    if (rows) rows->ScrollToTop();
    needsRedraw = true;
}

// --- Drawing

static std::string BonusText(const List<int>& types, const List<float>& values) {
    return types.empty() ? "" : Format("{0} + {1:0.##}%", Manager::GetOptionTypeString(types[0]), values[0] * 100);
}

constexpr int maxStars = 7;
static int StarsOf(const Entry& entry) {
    // For these two the server sends the grade in this field.
    if (entry.inventoryType == ItemSlot::Companion || entry.inventoryType == ItemSlot::Accessory)
        return entry.displayType;
    return WantsUpgrades(entry) ? maxStars : entry.upgradeLevel;  // where no upgrades are wanted, it has the stars
}

// Shows how many upgrades the thing must have.
static void ShowWantedUpgrades(ItemSlot& cell, const Entry& entry) {
    bool isRaidGear = entry.displayType;  // it shows no stars
    if (isRaidGear)
        cell.itemLevelText->text += " +" + std::to_string(entry.upgradeLevel);
    else
        cell.ShowStars(maxStars, entry.upgradeLevel);
}

static void DrawThing(ItemSlot& cell, const Entry& entry) {
    bool isGear = entry.inventoryType <= ItemSlot::Armor;
    Reward{.kind = entry.inventoryType,
           .name = entry.equipmentName,
           .stars = StarsOf(entry),
           .level = entry.itemLevel,
           .display = isGear ? entry.displayType : 0}
        .Show(cell);
    if (isGear && WantsUpgrades(entry)) ShowWantedUpgrades(cell, entry);
    // A thing that is still missing is drawn pale.
    cell.SetItemImageAlpha(entry.isInserted ? 1 : .5f);
    if (!entry.isInserted) cell.SetBackgroundImageAlpha(0);
}

// What the whole category brings. Only those for tiers bring something.
static std::string CategoryBonus(int categoryId, const Manager::Category& category) {
    constexpr int tiers = 9;
    if (categoryId > tiers || category.optionTypes.empty()) return "";
    return Format(Localization::Localize("Tier{0} collection complete : {1} + {2}%"), categoryId,
                  Manager::GetOptionTypeString(category.optionTypes[0]), category.optionValues[0] * 100);
}

void TierCollectionScreen::Redraw() {
    auto* category = Manager::Instance().categories.Find(curCategoryType);
    if (!category) return;
    bool isCategoryFull = Manager::Instance().IsCompleteInserted(Manager::CategoryType(curCategoryType));
    mainOptionText->text = CategoryBonus(curCategoryType, *category);
    mainOptionText->color.a = isCategoryFull ? 1 : pale;
    rows->Show(category->groups, [this](ListRow& row, const TierCollectionData& group) { DrawGroup(row, group); });
    if (browser->IsActiveIgnoringParents()) OpenItemBrowser(curTierItem);  // the things in the bag may have changed
}

void TierCollectionScreen::DrawGroup(ListRow& row, const TierCollectionData& group) {
    constexpr int places = 5;
    row.Say("Bonus", BonusText(group.optionTypes, group.optionValues));
    row.Widget("Bonus")->Get<Text>()->color.a = group.IsCompleteInserted() ? 1 : pale;
    for (int i = 0; i < places; i++)
        DrawEntry(row, i, i < group.collectionItems.Count() ? &group.collectionItems[i] : nullptr);
}

void TierCollectionScreen::DrawEntry(ListRow& row, int place, const Entry* entry) {
    std::string cell = "Item" + std::to_string(place), plus = "Plus" + std::to_string(place);
    bool isMissing = entry && !entry->isInserted;
    row.Show(cell, entry);
    row.Show(plus, isMissing);
    if (entry) DrawThing(*row.Widget(cell)->Get<ItemSlot>(), *entry);
    if (isMissing) row.OnTap(plus, [this, wanted = *entry] { OpenItemBrowser(wanted); });
}

// --- Giving a thing to the collection

static bool Fits(const Thing& thing, const Entry& entry) {
    if (thing.Name() != entry.equipmentName || thing.IsWorn()) return false;
    auto piece = thing.Piece();
    if (!piece) return true;
    int upgradesOrStars = WantsUpgrades(entry) ? piece->itemUpgradeLevel : int(piece->itemGrade);
    return upgradesOrStars == entry.upgradeLevel;  // the server sends both in this field
}

void TierCollectionScreen::OpenItemBrowser(const Entry& entry) {
    curTierItem = entry;
    browser->SetActive(true);
    itemViewer->onTap = [this](const Thing& thing) {
        if (busy) return;
        SoundManager::PlayButtonTapSFX();
        if (Selling::RefuseLastWeapon({thing})) return;
        DynamicYesNoConfirmationScreen::Ask(
            Selling::ImprovementsText({thing}) + Localization::Localize("Would you like to register for a collection?"),
            [screen = Ref(this), id = curTierItem.collectionId, thing] {
                if (screen) screen->StartTask(screen->Work(screen->SelectTierItem(id, thing)));
            });
    };
    itemViewer->Show({{"", InventoryDataHandler::Instance().Things(entry.inventoryType),
                       [entry](const Thing& thing) { return Fits(thing, entry); }}});
}

Task TierCollectionScreen::SelectTierItem(int entry, Thing thing) {
    Answer answer = co_await Ask({.script = "Collectibles/collectionInsert",
                                  .root = "collectionInsert",
                                  .form = {{"collectionId", std::to_string(entry)},
                                           {"itemId", std::to_string(thing.Id())},
                                           {"inventoryType", std::to_string(thing.Kind())}},
                                  .bags = InventoryDataHandler::Instance().BagForKind(thing.Kind()).requestBit,
                                  .words = {{-681, "Registration has already been completed."}},
                                  .take = [entry](const JSONNode&) {
                                      for (auto& [type, category] : Manager::Instance().categories)
                                          for (auto& group : category.groups)
                                              for (auto& one : group.collectionItems)
                                                  if (one.collectionId == entry) one.isInserted = true;
                                  }});
    if (answer) browser->SetActive(false);
}

void TierCollectionScreen::CloseBrowser() {
    SoundManager::PlayButtonTapSFX();
    if (!busy) browser->SetActive(false);
}
void TierCollectionScreen::OnBack() {
    if (browser->IsActiveIgnoringParents() && !busy)
        browser->SetActive(false);
    else
        ListScreen::OnBack();
}
