// New accessories lie face down, to be turned over one by one or all at once. Rare ones take their time.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class ItemSlot;

class AccessorySuccessSlot : public Control {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> nameText;
    Ref<Image> ground;    // of its back
    Ref<Node> legendary;  // shines behind it
    std::function<void()> onTap;

    void LayFaceDown(const std::string& name, int rank);  // face down
    void Hint();                                          // at something special
    void Turn();
    bool isOpen = false;
    int HandledEvents() const override { return Down | Click; }
    void OnClick(Pointer&) override {
        if (onTap) onTap();
    }

private:
    Task Reveal();
    int rank = 0;
};

class AccessorySuccess : public Component {
public:
    struct MadeAccessory {
        std::string name;
        int rank = 0;  // from 0, Normal
    };
    List<Ref<AccessorySuccessSlot>> accessorySlotList;
    Ref<Text> OpenButtonText;
    Ref<Button> OpenButton, ToUpgradeButton;

    void Deal(List<MadeAccessory> made);
    void OnOKButtonClick();  // opens all, then closes
    void OnToUpgradeClick();
    Ref<Node> Next() const;  // the button that closes it, once all are open

private:
    Task Light();
    void Open(int card);
    int count = 0;
    bool canTurnCards = false;
};
