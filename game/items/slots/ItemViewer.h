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
        std::function<bool(const Thing&)> fits{};  // only things that fit are listed; null: all are
        // The order in which the things are listed; null: they keep the order of `things`.
        std::function<bool(const Thing& one, const Thing& other)> isBefore{};
    };
    Ref<Node> cellPattern, titlePattern, emptyText;
    std::function<void(const Thing&)> onTap;
    std::function<ItemSlotForDim::DimType(const Thing&)> dimTypeOf;  // why the thing cannot be chosen, or that it was
    std::function<std::string(const Thing&)> dimTextOf;              // text for that mark; empty: the usual one

    void Show(List<Block> blocks);                       // the list stays scrolled as it was
    const List<Block>& Shown() const { return blocks; }  // without the things that do not fit
    bool CanScroll() const;                              // false: everything is in view
    void OnClickMainNaviButton(int block);
    // Scrolls to the thing and returns its cell, or an empty Ref if the thing is not listed.
    Ref<ItemSlotForDim> Find(const Thing& thing);
    void OnLateFrame() override;

private:
    struct Row {
        float top, height;
        int block, first;  // index of the row's first thing in its block; -1: the row is the block's title
    };
    void ArrangeRows();
    void Draw();
    void ScrollTo(float top);
    int FirstVisibleRow() const;
    bool IsInView(const Row& row) const;
    void DrawTitle(const Row& row);
    void DrawThings(const Row& row);
    void DrawCell(ItemSlotForDim& cell, const Thing& thing) const;
    // Both show the cell or title with this index, and make it if there is none yet.
    Ref<ItemSlotForDim> Cell(int index);
    Ref<Text> Title(int index);

    List<Block> blocks;
    List<Row> rows;
    List<Ref<ItemSlotForDim>> cells;
    List<Ref<Text>> titles;
    int usedCells = 0, usedTitles = 0;  // how many of them show something
    int columns = 1, firstDrawnRow = -1;
};
