#include "game/items/inventory/InventoryBundleSellScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/BundleAutoPick.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/Rows.h"
#include "game/ui/UIScreenManager.h"

FIELDS(InventoryBundleSellScreen, Component, onlySells, inventorySlotList, sell_button, dismantle_button,
       tab_sell_button, tab_dismantle_button, sell_amount, dismantle_amount, sell_amount_text, titleText, resultOfSell,
       resultOfDismantle, dismantleOutputWeapon, dismantleOutputArmor, resultOfSellText, ValueOfSellText,
       dismantleWeaponAmountLabel, dismantleArmorAmountLabel)
CALLS(InventoryBundleSellScreen, SetActiveTabs, OnBundleSell, OnBundleDismantle, OnClickResultOfSellCheck, CloseResult,
      OnBack)

void InventoryBundleSellScreen::OnCreated() {
    for (auto& slot : inventorySlotList)
        slot->SetClickEvent([this, slot] {
            if (slot->thing) Toggle(slot->thing);
        });
}

void InventoryBundleSellScreen::Init(bool isSell) {
    picks.clear();
    tab_sell_button->node->Parent()->SetActive(!onlySells);
    CloseResult();
    SetActiveTabs(isSell);
}

bool InventoryBundleSellScreen::IsSelling() const { return sell_amount->IsActiveIgnoringParents(); }

void InventoryBundleSellScreen::SetActiveTabs(bool isSell) {
    bool hasAccessory =
        std::any_of(picks.begin(), picks.end(), [](auto& pick) { return pick.first == ItemSlot::Accessory; });
    bool canDismantle = !onlySells && !hasAccessory;
    if (!isSell && !canDismantle) return void(DynamicErrorScreen::Say("You cannot break down an accessory."));
    sell_amount->SetActive(isSell);
    dismantle_amount->SetActive(!isSell);
    UIScreenManager::Redraw();
}

// --- Picking

List<Thing> InventoryBundleSellScreen::PickedThings() const {
    List<Thing> things;
    for (auto& [kind, id] : picks)
        if (Thing thing = Thing::Find(kind, id)) things.Add(thing);
    return things;
}

void InventoryBundleSellScreen::SetPickedThings(const List<Thing>& things) {
    picks.clear();
    for (auto& thing : things)
        if (picks.Count() < inventorySlotList.Count()) picks.Add({thing.Kind(), thing.Id()});
    UIScreenManager::Redraw();
}

BagItemMark InventoryBundleSellScreen::BagMarkFor(const Thing& thing) const {
    return picks.Contains({thing.Kind(), thing.Id()}) ? BagItemMark::Checked : BagItemMark::None;
}

void InventoryBundleSellScreen::Toggle(const Thing& thing) {
    if (busy) return;
    std::pair pick{thing.Kind(), thing.Id()};
    if (picks.Contains(pick))
        picks.Remove(pick);
    else if (picks.Count() < inventorySlotList.Count())
        picks.Add(pick);
    UIScreenManager::Redraw();
}

void InventoryBundleSellScreen::RegisterItem(const Thing& thing) {
    bool toSell = IsSelling();
    if (Selling::ShowWhyUnsellable(thing, toSell)) return;
    std::string question = Localization::Localize(Selling::SaleWarning(thing));
    std::string warning =
        toSell ? Selling::ImprovementsText({thing}) + question : Selling::ImprovementLossWarning({thing});
    bool isPicked = BagMarkFor(thing) == BagItemMark::Checked;
    if (isPicked || warning.empty()) return Toggle(thing);
    DynamicYesNoConfirmationScreen::Ask(warning, [view = Ref<InventoryBundleSellScreen>(this), thing] {
        if (view) view->Toggle(thing);
    });
}

void InventoryBundleSellScreen::Begin(const Thing& thing) {
    if (thing && Selling::SaleWarning(thing).empty()) RegisterItem(thing);
}

void InventoryBundleSellScreen::Redraw() {
    List<Thing> things = PickedThings();
    std::int64_t sum = 0;
    for (int i = 0; i < inventorySlotList.Count(); i++) {
        inventorySlotList[i]->Show(i < things.Count() ? things[i] : Thing());
        if (i < things.Count()) sum += Selling::Price(things[i]);
    }
    sell_amount_text->text = std::to_string(Selling::PriceWithTradingSkill(sum));
    titleText->text = Localization::Localize(IsSelling() ? "What shall be sold?" : "What shall be broken down?");
    MarkChosenButton({tab_sell_button, tab_dismantle_button}, !IsSelling());
    sell_button->interactable = dismantle_button->interactable = !busy && !things.empty();
    node->Get<BundleAutoPick>()->Redraw();
}

// --- Selling and breaking down

// Marks the view as busy for as long as the guard lives. The view may be destroyed before that.
struct BusyGuard {
    Ref<InventoryBundleSellScreen> view;
    bool& busy;
    BusyGuard(InventoryBundleSellScreen& view, bool& busy) : view(&view), busy(busy) { busy = true; }
    ~BusyGuard() {
        if (view.StillExists()) busy = false;
    }
};

void InventoryBundleSellScreen::OnBundleSell() {
    SoundManager::PlayButtonTapSFX();
    if (!busy && !picks.empty() && !Selling::RefuseLastWeapon(PickedThings())) StartTask(Sell());
}

Task InventoryBundleSellScreen::Sell() {
    List<Thing> things = PickedThings();
    std::int64_t sum = 0;
    for (auto& thing : things) sum += Selling::Price(thing);
    {
        BusyGuard until(*this, busy);
        if (!co_await Selling::Sell(things)) co_return;
    }
    SoundManager::PlaySFX("BuySell");
    SetPickedThings({});
    resultOfSellText->text = Localization::Localize("Item has been sold");
    ValueOfSellText->text = Localization::Localize("Sales amount") + " : " +
                            std::to_string(Selling::PriceWithTradingSkill(sum)) + " " + Localization::Localize("Gold");
    resultOfSell->SetActive(true);
}

void InventoryBundleSellScreen::OnBundleDismantle() {
    SoundManager::PlayButtonTapSFX();
    if (busy || picks.empty()) return;
    List<Thing> things = PickedThings();
    if (Selling::RefuseLastWeapon(things)) return;
    if (std::any_of(things.begin(), things.end(), Selling::CanDismantle))
        StartTask(Dismantle());
    else
        DynamicErrorScreen::Say("This item can not be dismantled");
}

Task InventoryBundleSellScreen::Dismantle() {
    Answer answer;
    {
        BusyGuard until(*this, busy);
        answer = co_await Selling::Dismantle(PickedThings());
        if (!answer) co_return;
    }
    SetPickedThings({});
    auto show = [&](Ref<Node>& output, Ref<Text>& label, const char* key) {
        int count = answer.data[key].AsInt();
        output->SetActive(count > 0);
        label->text = "x" + std::to_string(count);
    };
    show(dismantleOutputWeapon, dismantleWeaponAmountLabel, "weapon_fragment_count");
    show(dismantleOutputArmor, dismantleArmorAmountLabel, "armor_fragment_count");
    resultOfDismantle->SetActive(true);
}

void InventoryBundleSellScreen::CloseResult() {
    resultOfSell->SetActive(false);
    resultOfDismantle->SetActive(false);
    UIScreenManager::Redraw();
}

void InventoryBundleSellScreen::OnBack() {
    if (busy) return;
    if (auto bag = node->GetInParents<InventorySystemScreen>()) return bag->CloseBundleSellScreen();
    SoundManager::PlayButtonTapSFX();
    node->SetActive(false);
    UIScreenManager::Redraw();
}
