// The great event: chests that event items open, and a broom that becomes a better one.
#pragma once
#include "game/items/ListScreen.h"
#include "game/items/slots/ItemSlot.h"

Task CheckAnimationPlaying(int animationStep);

class SelectEventPanel : public BenchScreen {  // leads to the chests and to the broom
public:
    Ref<Text> eventCurrency;
    void Show() override;
    void Redraw() override;
    void OnEventScreenButtonClick(bool lottery);
    void OnEventCurrencyPlusClick();
};

class MegaEventLotteryScreen : public ListScreen {
public:
    Ref<Text> Title, eventCurrencyText1, oneTimeButtonText, tenTimesButtonText;
    Ref<Node> leftArrowButton, rightArrowButton, nextMaterialButton;
    Ref<Image> materialItemImage;
    Ref<Button> oneTimeButton, tenTimesButton;

    void Redraw() override;
    void OnArrowButtonClick(int step);
    void OnMaterialArrowButtonClick();  // shows the next price, where a draw has several
    void OnLotteryButtonClick(int count);
    void LeaveEvent();  // closes all panels: the player is back in the village
    void OnEventCurrencyPlusClick();
    void OnExchangeScreenButtonClick();

protected:
    TaskOf<bool> Load(int) override;

private:
    struct Prize {
        int type = 0;
        std::int64_t count = 0;
        int left = 0, times = 0, grade = 0;
        std::string name;
    };
    struct Chest {
        int number = 0, cost = 0;     // `cost`: how many event items a draw costs at the first price
        List<std::string> materials;  // the item that each price takes
        List<Prize> prizes;
        int Left() const;
    };
    static Chest ReadChest(const JSONNode& pool, const JSONNode& prices);
    static void ShowPrize(ListRow& row, const Prize& prize);
    Task Draw(int count);
    List<Chest> chests;  // the chests opened so far; a draw takes from the last one
    // The number of all chests; the number of the shown chest, from 1; the index of the shown price.
    int totalListNum = 0, currentListNum = 0, currentGroupNum = 0;
};

class MegaEventExchangeScreen : public BenchScreen {
public:
    Ref<Text> materialCountText;
    Ref<ItemSlot> materialItem, betterItem;
    Ref<Button> exchangeItemButton1;

    void Show() override;
    void Redraw() override;
    void OnExchangeButtonClick();
    void LeaveEvent();
    void OnEventCurrencyPlusClick();
    void OnLotteryScreenButtonClick();

private:
    Task Exchange();
};
