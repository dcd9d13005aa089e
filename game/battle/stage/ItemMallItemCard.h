// A card that lies face down until somebody has picked it.
#pragma once
#include "game/core/Game.h"

class ItemMallItemCard : public Component {
public:
    Ref<Node> selected, back;
    Ref<Text> owner;
    int itemId = 0;

    bool IsSelected() const { return selected->ActiveSelf(); }
    void SelectCard(bool isSelected, const std::string& name);
    void Open(bool sound);
};
