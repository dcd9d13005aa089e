#include "game/items/inventory/InventoryMultipleSellScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/UIScreenManager.h"

FIELDS(InventoryMultipleSellScreen, BenchScreen, itemSlot, itemName, itemPriceText, itemCountText, plusSign, minusSign)
CALLS(InventoryMultipleSellScreen, OnAddButtonClick, OnMinusButtonClick, OnYesButtonClick, OnNoButtonClick)

static std::string Translated(std::string_view key) { return Localization::Localize(key); }

void InventoryMultipleSellScreen::StartWithThing(const Thing& thing) {
    if (Selling::ShowWhyUnsellable(thing)) return UIScreenManager::Instance()->ForceHide(ScreenName());
    kind = thing.Kind();
    id = thing.Id();
    itemCount = 1;
    needsRedraw = true;
}
Thing InventoryMultipleSellScreen::Sold() const { return Thing::Find(kind, id); }

void InventoryMultipleSellScreen::Step(int step) {
    int stock = std::max(1, Sold().Count());
    itemCount += step;
    // After the whole stack it begins again with one, and before one comes the whole stack.
    if (itemCount > stock) itemCount = 1;
    if (itemCount < 1) itemCount = stock;
    needsRedraw = true;
}

// Reminds the player that the piece has upgrades or gems; empty if it has none.
static std::string Warning(const Thing& thing) {
    auto piece = thing.Piece();
    if (!piece || piece->isCostume) return "";
    bool isWeapon = bool(thing.weaponItemData);
    if (piece->itemUpgradeLevel > 0)
        return Translated(isWeapon ? "Weapon is already upgraded." : "Armor is already upgraded.") + "\n";
    for (auto& socket : piece->sockets)
        if (!socket.gemstoneName.empty())
            return Translated(isWeapon ? "Weapon has gemstones added." : "Armor has gemstones added.") + "\n";
    return "";
}

void InventoryMultipleSellScreen::Redraw() {
    Thing thing = Sold();
    itemSlot->Show(thing);
    itemName->text = Localization::LocalizeItemName(thing.Name());
    itemCountText->text = std::to_string(itemCount);
    plusSign->SetActive(thing.Count() > 1);
    minusSign->SetActive(thing.Count() > 1);
    itemPriceText->text =
        Warning(thing) + Format(Translated("Sell this for {0} gold?"),
                                ToText(Selling::PriceWithTradingSkill(Selling::Price(thing, itemCount)), "N0"));
}

void InventoryMultipleSellScreen::OnYesButtonClick() {
    SoundManager::PlayButtonTapSFX();
    if (Sold()) StartTask(Work(Sell()));
}

Task InventoryMultipleSellScreen::Sell() {
    auto bag = [kind = kind] { return InventoryDataHandler::Instance().Things(kind); };
    int place = bag().IndexOf(Sold());
    if (!co_await Selling::Sell({Sold()}, itemCount)) co_return;
    SoundManager::PlaySFX("BuySell");
    auto& manager = *UIScreenManager::Instance();
    manager.ForceHide(ScreenName());
    if (!manager.IsVisible("ItemDetailWindowPanel")) co_return;
    // Closes the window of the sold thing, and opens that of the next thing in the bag.
    manager.ForceHide("ItemDetailWindowPanel");
    bool isSomeLeft = bool(Sold());
    if (isSomeLeft) place++;  // otherwise the next thing has taken the place of the sold one
    for (; place < bag().Count(); place++)
        if (!bag()[place].IsWorn()) co_return InventorySystemScreen::Select(bag()[place]);
}
