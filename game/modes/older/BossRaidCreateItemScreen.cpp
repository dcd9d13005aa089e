// A panel with pieces that could be made from the raids' trophies, and their prices. It can't make them yet.
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class CreateItemSlot : public Component {
public:
    std::string ItemName;
    int gold = 0, skinCount = 0, honeCount = 0;
    Ref<Image> itemIconImage;
};
FIELDS(CreateItemSlot, Component, ItemName, gold, skinCount, honeCount, itemIconImage)

class BossRaidCreateItemScreen : public ActiveScreen {
public:
    List<Ref<CreateItemSlot>> createItemSlots;
    void OnIteminfomationButtonClick() {}
    void ItemCreateButtonClick() {}
};
FIELDS(BossRaidCreateItemScreen, ActiveScreen, createItemSlots)
CALLS(BossRaidCreateItemScreen, OnIteminfomationButtonClick, ItemCreateButtonClick)
