#include "game/items/crafting/ItemExtractionScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/tables/Recipes.h"
#include "game/core/text/Localization.h"
#include "game/items/areas/Numbers.h"
#include "game/items/blacksmith/ThingBench.h"
#include "game/items/crafting/CraftResult.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/SmithSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ItemExtractionScreen, BenchScreen, tabButtonImage, bodyObjects, changeButtonGroupObject, headerText, percentText,
       actionButtonText, progressCurImage, progressPreImage, actionButton, resultItemSlot, productionItemSlot,
       materialItemSlot, productNameText)
CALLS(ItemExtractionScreen, OnTabButtonClick, OnLeftButtonClick, OnRightButtonClick, OnActionButtonClick)

using GameDictionary::extractionItemChangeInfo;
using GameDictionary::itemExtraction;

constexpr int weapons = 1, armor = 2;  // the types of equipment, and the categories of exchanges
constexpr float full = 100;
static std::string Translated(std::string_view key) { return Localization::Localize(key); }
static int BagBitOf(int type) { return InventoryDataHandler::Instance().BagForKind(type).requestBit; }

// --- Recipes: which stones come from spare pieces, and which by exchange. Those for weapons come first.

struct Recipe {
    int id;
    const ItemExchangeInfo::ExchangePair& pair;
};
static int FirstExchangeFor(int type) {
    return type == weapons ? 0 : extractionItemChangeInfo.GetExchangeCount(weapons);
}
static int ExchangeCount() { return FirstExchangeFor(armor) + extractionItemChangeInfo.GetExchangeCount(armor); }

static Recipe RecipeAt(int number) {
    int type = number < FirstExchangeFor(armor) ? weapons : armor;
    int id = extractionItemChangeInfo.GetExchangeIds(type, number - FirstExchangeFor(type))[0];
    return {id, extractionItemChangeInfo.GetExchangePair(type, id)};
}

static int ExchangeIndexFor(std::string_view stone) {  // -1: no exchange gives this stone
    for (int number = 0; number < ExchangeCount(); number++)
        if (RecipeAt(number).pair.makeDatas[0].equipmentName == stone) return number;
    return -1;
}
static int PieceTypeFor(std::string_view stone) {  // 0: pieces do not give this stone
    for (int type : {weapons, armor})
        if (itemExtraction.GetResultItemName(type) == stone) return type;
    return 0;
}

bool ItemExtractionScreen::Makes(std::string_view stone) { return PieceTypeFor(stone) || ExchangeIndexFor(stone) >= 0; }

void ItemExtractionScreen::OpenFor(std::string_view stone) {
    auto screens = UIScreenManager::Instance();
    if (!screens->IsVisible("ItemExtractionPanel")) {
        if (!screens->IsVisible("DropSystemPanel")) screens->AllBack();  // closing that panel would leave the stage
        screens->Show("InventorySystemPanel");
        screens->Show("ItemExtractionPanel");
    }
    auto screen = screens->Open<ItemExtractionScreen>("ItemExtractionPanel");
    if (!screen || screen->busy) return;
    if (int type = PieceTypeFor(stone)) {
        screen->SetEquipmentType(type);
        screen->ShowBody(Extraction);
        return;
    }
    int exchange = ExchangeIndexFor(stone);
    screen->SetEquipmentType(exchange < FirstExchangeFor(armor) ? weapons : armor);
    screen->ShowBody(Exchange);
    screen->curExchangeNumber = exchange;
}

// --- The two views

void ItemExtractionScreen::Show() {
    BenchScreen::Show();
    auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
    if (bag && bag->Tab() == ItemSlot::Armor) equipmentType = armor;
    StartTask(Load());
}

Task ItemExtractionScreen::Load() {
    Answer answer = co_await Ask(
        {.script = "LoadPlayerData_SP/Player_Equipment/LoadItemExtractionData", .root = "LoadItemExtractionData"});
    if (answer) {
        ReadStoneProgress(answer.data);
        needsRedraw = true;
    }
}
void ItemExtractionScreen::ReadStoneProgress(const JSONNode& data) {
    if (data.HasKey("weaponPercent")) percents[0] = data["weaponPercent"].AsFloat();
    if (data.HasKey("armorPercent")) percents[1] = data["armorPercent"].AsFloat();
}

void ItemExtractionScreen::ShowBody(int index, int itemGrade) {
    constexpr int startGrade = 4;  // the grade that each type's exchanges begin with
    onBodyNumber = index;
    waitExtractionItems.clear();
    curExchangeNumber = FirstExchangeFor(equipmentType) + std::max(0, itemGrade - startGrade);
    auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
    if (bag && index == Extraction) bag->OpenTab(equipmentType == weapons ? ItemSlot::Weapon : ItemSlot::Armor);
    UIScreenManager::Redraw();
}
void ItemExtractionScreen::OnTabButtonClick(int buttonIndex) {
    if (busy || buttonIndex == onBodyNumber) return;
    SoundManager::PlayButtonTapSFX();
    ShowBody(buttonIndex);
}

void ItemExtractionScreen::SetEquipmentType(int type) {
    if (type == equipmentType) return;
    equipmentType = type;
    waitExtractionItems.clear();
}

void ItemExtractionScreen::OnBack() {
    if (busy) return;
    BenchScreen::OnBack();
    auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
    // While stones were exchanged, the bag showed stones.
    if (bag && onBodyNumber == Exchange) bag->OpenTab(equipmentType);
    CloseBagIfNoPanelUsesIt();
}

int ItemExtractionScreen::Tabs() const {
    return onBodyNumber == Extraction ? BagBitOf(ItemSlot::Weapon) | BagBitOf(ItemSlot::Armor)
                                      : BagBitOf(ItemSlot::Material);
}

void ItemExtractionScreen::Redraw() {
    auto bag = UIScreenManager::Instance()->Open<InventorySystemScreen>("InventorySystemPanel");
    // The bag's tab says which pieces are taken apart.
    if (bag && onBodyNumber == Extraction && (bag->Tab() == ItemSlot::Weapon || bag->Tab() == ItemSlot::Armor))
        SetEquipmentType(bag->Tab() == ItemSlot::Weapon ? weapons : armor);
    for (int i = 0; i < bodyObjects.Count(); i++) bodyObjects[i]->SetActive(i == onBodyNumber);
    MarkChosenButton(tabButtonImage, onBodyNumber);
    changeButtonGroupObject->SetActive(onBodyNumber == Exchange);
    actionButton->interactable = !busy;
    if (onBodyNumber == Extraction)
        DrawExtraction();
    else
        DrawExchange();
}

// --- Taking apart

float ItemExtractionScreen::AddedProgressPercent() const {
    float sum = 0;
    for (int id : waitExtractionItems)
        if (auto piece = Thing::Find(equipmentType, id).Piece())
            sum += itemExtraction.GetValue(piece->itemLevel, int(piece->itemGrade));
    return sum;
}

void ItemExtractionScreen::DrawExtraction() {
    float current = CurrentProgressPercent(), added = AddedProgressPercent();
    headerText->text = Translated(equipmentType == weapons ? "Weapons Crafting a transcendental stone"
                                                           : "Armor Crafting a transcendental stone");
    resultItemSlot->Show(MaterialForDisplay(itemExtraction.GetResultItemName(equipmentType)));
    resultItemSlot->SetItemImageAlpha(current + added >= full ? 1 : .2f);
    progressCurImage->fillAmount = std::min(1.f, current / full);
    progressPreImage->fillAmount = std::min(1.f, (current + added) / full);
    percentText->text = added == 0 ? Format("{0:f2}%", current)
                                   : Format("{0:f2}% <color=#9BE08AFF>(+{1:f2}%)</color>",
                                            std::min(current + added, full), std::min(added, full));
    actionButtonText->text = Translated(current >= full ? "Making" : "Decomposition");
}

BagItemMark ItemExtractionScreen::BagItemMarkFor(const Thing& thing) const {
    bool isPicked = thing.Kind() == equipmentType && waitExtractionItems.Contains(thing.Id());
    return isPicked ? BagItemMark::Checked : BagItemMark::None;
}

void ItemExtractionScreen::StartWithThing(const Thing& thing) {
    if (thing.Kind() == ItemSlot::Weapon || thing.Kind() == ItemSlot::Armor) SetEquipmentType(thing.Kind());
    ShowBody(Extraction);
}

bool ItemExtractionScreen::Take(const Thing& thing) {
    // The panels below get no taps while this one is open.
    if (onBodyNumber != Extraction || thing.Kind() != equipmentType) return true;
    if (waitExtractionItems.Contains(thing.Id()))
        waitExtractionItems.Remove(thing.Id());
    else if (BenchScreen::Mark(thing) != BagItemMark::None)
        return true;  // it is already chosen in the panel below this one
    else if (thing.IsWorn())
        DynamicErrorScreen::Say("This item is being equipped");
    else if (CurrentProgressPercent() + AddedProgressPercent() >= full)
        DynamicErrorScreen::Say("The item can no longer be dismantled.");
    else
        waitExtractionItems.Add(thing.Id());
    UIScreenManager::Redraw();
    return true;
}

static List<CraftResult> ReadItems(const JSONNode& items) {
    List<CraftResult> all;
    for (int i = 0; i < items.Count(); i++)
        all.Add({items[i]["equipmentName"].AsText(), items[i]["itemCount"].AsInt()});
    return all;
}

void ItemExtractionScreen::OnActionButtonClick() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    if (onBodyNumber == Exchange) {
        if (!materialItemSlot->HasEnough()) return void(DynamicErrorScreen::Say("Insufficient material."));
        StartTask(Work(ExchangeStone()));
    } else if (CurrentProgressPercent() >= full)
        StartTask(Work(MakeStone()));
    else if (waitExtractionItems.empty())
        DynamicErrorScreen::Say("You must select an item to decompose.");
    else {
        List<Thing> things;
        for (int id : waitExtractionItems) things.Add(Thing::Find(equipmentType, id));
        if (!Selling::RefuseLastWeapon(things)) StartTask(Work(ExtractItems(things)));
    }
}

Task ItemExtractionScreen::ExtractItems(List<Thing> things) {
    if (!co_await Selling::ConfirmImprovementLoss(things)) co_return;
    std::string ids;
    for (int id : waitExtractionItems) ids += (ids.empty() ? "" : "@") + std::to_string(id);
    Answer answer = co_await Ask({.script = "Generate_Items/ItemExtraction/ItemExtraction",
                                  .root = "ItemExtraction",
                                  .form = {{"itemData", ids}, {"equipmentType", std::to_string(equipmentType)}},
                                  .bags = BagBitOf(equipmentType) | BagBitOf(ItemSlot::Material)});
    if (!answer) co_return;
    waitExtractionItems.clear();
    ReadStoneProgress(answer.data);
    co_await ShowCraftResults(ReadItems(answer.data["resultItems"]), AudioNames::ITEM_POPUP_SCREEN_SFX);
}

Task ItemExtractionScreen::MakeStone() {
    Answer answer = co_await Ask({.script = "Generate_Items/ItemExtraction/ItemResultExtraction",
                                  .root = "ItemResultExtraction",
                                  .form = Numbers({{"equipmentType", equipmentType}}),
                                  .bags = BagBitOf(ItemSlot::Material)});
    if (!answer) co_return;
    waitExtractionItems.clear();
    ReadStoneProgress(answer.data["percent"]);
    co_await ShowCraftResults(ReadItems(answer.data["resultItems"]), AudioNames::ITEM_POPUP_SCREEN_SFX);
}

// --- Exchanging

void ItemExtractionScreen::BrowseExchanges(int step) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    curExchangeNumber = (curExchangeNumber + step + ExchangeCount()) % ExchangeCount();
    needsRedraw = true;
}

void ItemExtractionScreen::DrawExchange() {
    auto& recipe = RecipeAt(curExchangeNumber).pair;
    auto& need = recipe.needDatas[0];
    auto& make = recipe.makeDatas[0];
    headerText->text = Translated(recipe.coment);
    productNameText->text = Localization::LocalizeItemName(make.equipmentName);
    materialItemSlot->Need(need.equipmentId, need.equipmentName, need.itemCount);
    productionItemSlot->Show(MaterialForDisplay(make.equipmentName, make.itemCount));
    actionButtonText->text = Translated("Rising Star");
}

Task ItemExtractionScreen::ExchangeStone() {
    constexpr int once = 1;
    Recipe recipe = RecipeAt(curExchangeNumber);
    Answer answer = co_await MakeByRecipe(recipe.id, once);
    if (answer.code != exchangeFailedCode && !answer) co_return;
    List<CraftResult> all;
    for (auto& make : recipe.pair.makeDatas) all.Add({make.equipmentName, make.itemCount, bool(answer)});
    co_await ShowCraftResults(all, AudioNames::UPGRADE_AND_GIVINGOPTION);
}
