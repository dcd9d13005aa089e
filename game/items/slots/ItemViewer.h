// A long list of things in blocks with titles, to choose from. Only the cells that are seen exist.
//
//   viewer->onTap = [this](const Thing& thing) { Take(thing); };
//   viewer->Show({{"Weapons", bags.Things(ItemSlot::Weapon), fits}, {"Armour", bags.Things(ItemSlot::Armor), fits}});
#pragma once
#include "game/items/slots/ItemSlot.h"

class ItemViewer : public Component {
public:
    struct Block {
        std::string title;
        List<Thing> things;
        std::function<bool(const Thing&)> fits{};                              // others are left out
        std::function<bool(const Thing& one, const Thing& other)> isBefore{};  // else they stay in order
    };
    Ref<Node> cellPattern, titlePattern, emptyText;
    std::function<void(const Thing&)> onTap;
    std::function<ItemSlotForDim::DimType(const Thing&)> dimTypeOf;  // why it cannot be taken, or that it was
    std::function<std::string(const Thing&)> dimTextOf;              // instead of the mark's own

    void Show(List<Block> blocks);                       // stays where it was scrolled to
    const List<Block>& Shown() const { return blocks; }  // with what fits
    void OnClickMainNaviButton(int block);
    Ref<ItemSlotForDim> Find(const Thing& thing);  // scrolls as far as it must; none if it is not listed
    void OnLateFrame() override;

private:
    struct Row {
        float top, height;
        int block, first;  // its first thing; -1: the block's title
    };
    void Arrange();
    void Draw();
    void ScrollTo(float top);
    int FirstVisibleRow() const;
    Ref<ItemSlotForDim> Cell(int index);

    List<Block> blocks;
    List<Row> rows;
    List<Ref<ItemSlotForDim>> cells;
    List<Ref<Text>> titles;
    int columns = 1, drawn = -1;
};
