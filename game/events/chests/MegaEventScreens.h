// The great event: chests that event items open, and a broom that becomes a better one.
#pragma once
#include "game/items/ListScreen.h"
#include "game/items/slots/ItemSlot.h"

Task CheckAnimationPlaying(int animationStep);

class SelectEventPanel : public BenchScreen {  // leads to both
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
    void OnMaterialArrowButtonClick();  // shows what else a draw costs, where there are several prices
    void OnLotteryButtonClick(int count);
    void LeaveEvent();  // all of it, for the village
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
        int number = 0, cost = 0;     // of the first price
        List<std::string> materials;  // of all
        List<Prize> prizes;
        int Left() const;
    };
    Task Draw(int count);
    List<Chest> chests;  // that are open; draws come from the last one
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
