// A view over the bag or the companions' list that gathers things to sell, or to break down into fragments. While it is
// shown, tapped things go here.
#pragma once
#include "game/items/Thing.h"

enum class BagItemMark;
class InventorySlot;

class InventoryBundleSellScreen : public Component {
public:
    bool onlySells = false;
    // cells for the picked things; no more can be picked than there are cells
    List<Ref<InventorySlot>> inventorySlotList;
    Ref<Button> sell_button, dismantle_button, tab_sell_button, tab_dismantle_button;
    Ref<Node> sell_amount, dismantle_amount;  // `sell_amount` is shown for a sale, the other for breaking down
    Ref<Text> sell_amount_text, titleText;
    Ref<Node> resultOfSell, resultOfDismantle, dismantleOutputWeapon, dismantleOutputArmor;
    Ref<Text> resultOfSellText, ValueOfSellText, dismantleWeaponAmountLabel, dismantleArmorAmountLabel;

    void Init(bool isSell);  // begins with nothing picked
    void SetActiveTabs(bool isSell);
    bool IsSelling() const;                 // false: the things are to be broken down
    void RegisterItem(const Thing& thing);  // picks the thing, or drops it again; asks first if it has been improved
    void Begin(const Thing& thing);         // picks the first thing, unless it has been improved
    BagItemMark BagMarkFor(const Thing& thing) const;
    void SetPickedThings(const List<Thing>& things);
    void Redraw();

    void OnBundleSell();
    void OnBundleDismantle();
    void OnClickResultOfSellCheck() { CloseResult(); }
    void CloseResult();
    void OnBack();  // closes the view

    void OnCreated() override;

private:
    List<Thing> PickedThings() const;  // the picked things that the player still owns
    void Toggle(const Thing& thing);
    Task Sell();
    Task Dismantle();

    List<std::pair<int, int>> picks;  // kind and id of each picked thing
    bool busy = false;
};
