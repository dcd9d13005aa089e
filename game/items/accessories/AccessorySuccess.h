// Shows new accessories as cards that lie face down. The player turns them over one by one or all at once; from Unique
// on that takes longer.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class ItemSlot;

class AccessorySuccessSlot : public Control {
public:
    Ref<ItemSlot> itemSlot;
    Ref<Text> nameText;
    Ref<Image> ground;    // the card's back
    Ref<Node> legendary;  // rays behind the card
    std::function<void()> onTap;

    void LayFaceDown(const std::string& name, int rank);
    void ColourIfRare();  // colours the back of cards from Unique on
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
        int rank = 0;  // 0 Normal, 1 Rare, 2 Unique, 3 Legendary
    };
    List<Ref<AccessorySuccessSlot>> accessorySlotList;
    Ref<Text> OpenButtonText;
    Ref<Button> OpenButton, ToUpgradeButton;

    void Deal(List<MadeAccessory> made);
    void OnOKButtonClick();  // turns all cards over; if all are open already, closes the window
    void OnToUpgradeClick();
    Ref<Node> Next() const;  // the button that closes the window once all cards are open; null before

private:
    bool AreAllOpen() const;
    Task LightUpRareCards();  // then the player can turn the cards
    void Open(int card);
    int count = 0;
    bool canTurnCards = false;
};
