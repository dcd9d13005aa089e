// Gathers things to sell, or to break down into fragments: a view inside a panel beside the bag, whose taps go here
// while it is shown.
#pragma once
#include "game/items/Thing.h"

enum class BagMark;
class InventorySlot;

class InventoryBundleSellScreen : public Component {
public:
    bool onlySells = false;
    List<Ref<InventorySlot>> inventorySlotList;  // the picks; as many as there are can go at once
    Ref<Button> sell_button, dismantle_button, tab_sell_button, tab_dismantle_button;
    Ref<Node> sell_amount, dismantle_amount;  // the first is shown while things are gathered for a sale
    Ref<Text> sell_amount_text, titleText;
    Ref<Node> resultOfSell, resultOfDismantle, dismantleOutputWeapon, dismantleOutputArmor;
    Ref<Text> resultOfSellText, ValueOfSellText, dismantleWeaponAmountLabel, dismantleArmorAmountLabel;

    void Init(bool isSell);  // begins with nothing picked
    void SetActiveTabs(bool isSell);
    bool IsSelling() const;                 // else things are gathered to be broken down
    void RegisterItem(const Thing& thing);  // picks it, or lets go of it; asks about what has been worked on
    void Begin(const Thing& thing);         // with this one, unless it is worth a question
    BagMark BagMarkFor(const Thing& thing) const;
    void SetPickedThings(const List<Thing>& things);
    void Redraw();

    void OnBundleSell();
    void OnBundleDismantle();
    void OnClickResultOfSellCheck() { CloseResult(); }
    void CloseResult();
    void OnBack();  // closes the view

    void OnCreated() override;

private:
    List<Thing> PickedThings() const;  // as they are now
    void Toggle(const Thing& thing);
    Task Sell();
    Task Dismantle();

    List<std::pair<int, int>> picks;  // kinds and ids
    bool busy = false;
};
