// The panel of the collection book shows one category at a time. What the player gives to the collection is used up;
// each complete group makes the character stronger for good.
#pragma once
#include "game/items/ListScreen.h"
#include "game/items/growth/TierCollectionData.h"
#include "game/items/slots/ItemViewer.h"

class TierCollectionScreen : public ListScreen {
public:
    using Entry = TierCollectionData::TierEquipmentItem;
    Ref<Text> mainOptionText;
    Ref<Node> browser;
    Ref<ItemViewer> itemViewer;

    void InitItemList(int category);
    void CloseBrowser();
    void Redraw() override;
    void OnBack() override;

private:
    void DrawGroup(class ListRow& row, const TierCollectionData& group);
    void DrawEntry(class ListRow& row, int place, const Entry* entry);  // null: the group has no more
    void OpenItemBrowser(const Entry& entry);
    Task SelectTierItem(int entry, Thing thing);
    int curCategoryType = 0;
    Entry curTierItem;  // `browser` lists things for this entry
};
