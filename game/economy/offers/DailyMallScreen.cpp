#include "game/economy/offers/DailyMallScreen.h"

#include "game/economy/mall/Goods.h"
#include "game/economy/offers/DescriptionPopup.h"
#include "game/economy/store/IAP.h"
#include "game/economy/store/Store.h"
#include "game/items/inventory/InventoryDataHandler.h"

FIELDS(DailyMallScreen, ListScreen)
CALLS(DailyMallScreen, OnSuccessPurchasing)

TaskOf<bool> DailyMallScreen::Load(int) {
    co_await ServerFunction::IAP().Item(mustAskServer);  // loads the products again, because a new day may have begun
    co_return true;
}

// `contents`: what is in a pack, such as "Medium HP Potion x30, Medium MP Potion x30". Puts each thing into its own
// line.
static std::string InSeparateLines(std::string contents) {
    for (auto comma = contents.find(", "); comma != contents.npos; comma = contents.find(", "))
        contents.replace(comma, 2, "\n");
    return contents;
}

// A pack of two things shows both.
static void ShowBothPictures(ListRow& row, const SHOP::ShopItem& pack) {
    if (pack.ItemList.Count() != 2) return;
    Sprite first = PictureOf({.slotIconName = pack.ItemList[0].Name}),
           second = PictureOf({.slotIconName = pack.ItemList[1].Name});
    if (!first || !second) return;
    row.Show("Icon", false);
    row.Show("Both", true);
    row.Picture("First", first);
    row.Picture("Second", second);
}

void DailyMallScreen::Redraw() {
    List<SHOP::ShopItem> all;
    for (auto& [id, product] : IAPInformation::dailyItemList) all.Add(product);
    rows->Show(all, [this](ListRow& row, const SHOP::ShopItem& product) {
        ItemMallData good = ToMallData(product);
        DrawGood(row, good);
        ShowBothPictures(row, product);
        row.Say("Words", InSeparateLines(good.slotDescription));
        good.slotDescription = About(product);  // the window that a tap opens has room for all of it
        auto buy = [self = Ref(this), id = product.itemID] {
            if (self && !self->busy) self->StartTask(self->Work(self->Buy(id)));
        };
        std::function<void()> offer;  // stays empty for a pack that was bought today: the card then is grey
        if (product.canBuy) offer = [good, buy] { ShowDescription(good, buy); };
        row.OnTap("", offer);
    });
}
Task DailyMallScreen::Buy(std::string product) { co_await Store::Buy(product); }

void DailyMallScreen::OnSuccessPurchasing(std::string product) {
    if (auto* sold = IAPInformation::dailyItemList.Find(product)) sold->canBuy = false;
    InventoryDataHandler::Instance().firstLoadMaterial = false;  // the bag with the new things must be loaded again
    needsRedraw = true;
}
