// A card with a reward. It lies face down until it is opened, and shows the name of the player who picked it.
#pragma once
#include "game/core/Game.h"

struct Reward;

class ItemMallItemCard : public Component {
public:
    Ref<Node> selected, back, doubleImage;  // `doubleImage`: the cooperative package doubles the reward
    Ref<Image> itemImage;
    Ref<Text> itemNameText, itemCount, owner;
    int itemId = 0, inventoryType = 0;

    bool IsSelected() const { return selected->IsActiveIgnoringParents(); }
    bool IsOpen() const { return isOpen; }
    // Shows a reward on the card and lays the card face down.
    void SetInformationCardWithoutUpdate(int type, const std::string& name, int count, int level = 0);
    void Show(const Reward& reward);  // does the same for a card that has an ItemSlot
    const std::string& CardOwner() const;
    void SelectCard(bool isSelected, const std::string& name);
    bool Open(bool withSound);  // Turns the card over. Returns false if it was open already.

private:
    void LayFaceDown();
    Task Turn();
    bool isOpen = false;
};
