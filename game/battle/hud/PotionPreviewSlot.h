// One kind of potion from the bag, to choose for a potion button of the fight.
#pragma once
#include "engine/core/Shared.h"
#include "game/core/Game.h"

struct Item;

class PotionPreviewSlot : public Component {
public:
    Ref<Image> picture;
    Ref<Text> count;

    void Offer(int slot, Shared<Item> offered);
    void OnChoose();

private:
    int kind = 0;
    Shared<Item> potion;
};
