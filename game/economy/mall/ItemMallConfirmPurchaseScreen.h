// The question before a purchase in the mall; it also asks how many to buy. After a draw the cards are shown. The
// raids' market and the boosts use this question with a purchase function of their own.
#pragma once
#include "game/core/records/ItemMallData.h"
#include "game/items/BenchScreen.h"
#include "game/ui/Keypad.h"

class ItemMallConfirmPurchaseScreen : public BenchScreen {
public:
    static constexpr int nMaxItemCanBuy = 99;
    Ref<Text> headerText, itemPrice, ItemCount, about;
    Ref<Image> ItemIcon;
    Ref<Node> countButtons;
    Ref<Button> minusButton, addButton;
    Ref<Keypad> keypad;
    int nPurchaseCount = 1;

    using Purchase = std::function<TaskOf<bool>(int count)>;
    // `buyAction` makes the purchase in place of the mall. It returns false if nothing was bought; it has then told the
    // player why.
    static void Offer(const ItemMallData& product, Purchase buyAction = {});

    void OnYesButtonClick();
    void onAddClick() { SetCount(nPurchaseCount + 1); }
    void onMinusClick() { SetCount(nPurchaseCount - 1); }
    void onMaxButtonClick();
    void ItemImageClick();  // opens the keypad
    void Redraw() override;
    void OnMessageClosed() override;  // closes the question once the player has closed a message over it

private:
    int MaxCount() const;
    void SetCount(int count);
    Task Buy();
    TaskOf<bool> RequestPurchase();
    TaskOf<bool> Draw();  // also shows the cards
    ItemMallData product;
    Purchase buyAction;
    bool canCalculate = true;
};
