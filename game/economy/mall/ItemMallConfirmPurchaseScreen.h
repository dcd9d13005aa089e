// Asks before something is bought in the mall, and how many. Draws end with their cards; the raids' market and the
// boosts pass their own purchase.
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
    // `buyAction` buys instead of the mall. It returns false if nothing was bought; the player then knows why.
    static void Offer(const ItemMallData& product, Purchase buyAction = {});

    void OnYesButtonClick();
    void onAddClick() { SetCount(nPurchaseCount + 1); }
    void onMinusClick() { SetCount(nPurchaseCount - 1); }
    void onMaxButtonClick();
    void ItemImageClick();  // opens the keypad
    void Redraw() override;
    void OnMessageClosed() override;  // the player has read a refusal: closes the question

private:
    int MaxCount() const;
    void SetCount(int count);
    Task Buy();
    TaskOf<bool> RequestPurchase();
    ItemMallData product;
    Purchase buyAction;
    bool canCalculate = true;
};
