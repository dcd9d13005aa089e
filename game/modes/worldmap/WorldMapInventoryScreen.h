// The companions, potions or friends to take along into the next stage: a tap takes one in or out, and invites a
// friend.
#pragma once
#include "game/items/slots/ItemSlot.h"
#include "game/ui/ActiveScreen.h"

class ItemViewer;
class Rows;

class WorldMapInventorySlot : public ItemSlotForDim {  // a companion or potion, and whether it goes along
public:
    Ref<Text> nameText, typeText, choiceText;
    Ref<Image> choice;
    Ref<Node> light;
    void Show(const Thing& thing) override;
};

class WorldMapInventoryScreen : public ActiveScreen {
public:
    enum What { Companions, Potions, Friends };
    Ref<Text> headerText, hint;
    Ref<ItemViewer> viewer;
    Ref<Rows> friends;

    static void Choose(What kind);  // opens the panel

    void OnBackButtonClick();  // keeps what was chosen
    void OnBack() override;
    void Redraw() override;

private:
    void Tap(const Thing& thing);
    void ToggleCompanion(const Thing& thing);
    Task TogglePotion(Thing thing);
    Task LoadFriends();
    void ShowFriends();
    What what = Companions;
    int lastPotion = 0;  // the id of the one that was taken along or left behind last
    double lastPotionTime = 0;
};
