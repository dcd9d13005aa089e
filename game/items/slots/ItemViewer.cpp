#include "game/items/slots/ItemViewer.h"

#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"

FIELDS(ItemViewer, Component, cellPattern, titlePattern, emptyText)
CALLS(ItemViewer, OnClickMainNaviButton)

constexpr float gap = 8;
constexpr int titleRow = -1;  // the value of `Row::first` for a title

void ItemViewer::Show(List<Block> shown) {
    blocks = std::move(shown);
    for (auto& block : blocks) {
        if (block.fits) std::erase_if(block.things, [&](auto& thing) { return !block.fits(thing); });
        if (block.isBefore) std::stable_sort(block.things.begin(), block.things.end(), block.isBefore);
    }
    ArrangeRows();
    Draw();
}

void ItemViewer::ArrangeRows() {
    Vec2 size = cellPattern->Size();
    columns = std::max(1, int((node->Size().x + gap) / (size.x + gap)));
    rows.clear();
    float top = 0;
    auto add = [&](float height, int block, int first) {
        rows.Add({top, height, block, first});
        top += height + gap;
    };
    for (int i = 0; i < blocks.Count(); i++) {
        if (blocks[i].things.empty()) continue;
        if (!blocks[i].title.empty()) add(titlePattern->Size().y, i, titleRow);
        for (int first = 0; first < blocks[i].things.Count(); first += columns) add(size.y, i, first);
    }
    if (emptyText) emptyText->SetActive(rows.empty());
    auto content = node->Get<ScrollView>()->content;
    content->SetSize({content->Size().x, std::max(0.f, top - gap)});
}

// --- Drawing the visible rows

int ItemViewer::FirstVisibleRow() const {
    float above = node->Get<ScrollView>()->content->AnchoredPosition().y;
    auto seen = std::find_if(rows.begin(), rows.end(), [&](auto& row) { return row.top + row.height > above; });
    return int(seen - rows.begin());
}

void ItemViewer::OnLateFrame() {
    if (FirstVisibleRow() != firstDrawnRow) Draw();
}

static void PlaceAt(Node& widget, float x, float top) {
    widget.SetRect({.anchorMin = {0, 1},
                    .anchorMax = {0, 1},
                    .pivot = {0, 1},
                    .anchoredPosition = {x, -top},
                    .sizeDelta = widget.Size()});
}

bool ItemViewer::IsInView(const Row& row) const {
    const Row& first = rows[firstDrawnRow];
    float firstEnd = first.top + first.height;  // of the first row, maybe only the end is in view
    return row.top < firstEnd + node->Size().y;
}

void ItemViewer::Draw() {
    firstDrawnRow = FirstVisibleRow();
    usedCells = usedTitles = 0;
    for (int i = firstDrawnRow; i < rows.Count() && IsInView(rows[i]); i++)
        if (rows[i].first == titleRow)
            DrawTitle(rows[i]);
        else
            DrawThings(rows[i]);
    for (int i = usedCells; i < cells.Count(); i++) cells[i]->SetActive(false);
    for (int i = usedTitles; i < titles.Count(); i++) titles[i]->node->SetActive(false);
}

void ItemViewer::DrawTitle(const Row& row) {
    Text& title = *Title(usedTitles);
    usedTitles++;
    title.text = Localization::Localize(blocks[row.block].title);
    PlaceAt(*title.node, 0, row.top);
}

void ItemViewer::DrawThings(const Row& row) {
    auto& things = blocks[row.block].things;
    float columnWidth = cellPattern->Size().x + gap;
    for (int column = 0; column < std::min(columns, things.Count() - row.first); column++) {
        ItemSlotForDim& cell = *Cell(usedCells);
        usedCells++;
        DrawCell(cell, things[row.first + column]);
        PlaceAt(*cell.node, float(column) * columnWidth, row.top);
    }
}

void ItemViewer::DrawCell(ItemSlotForDim& cell, const Thing& thing) const {
    cell.Show(thing);
    cell.node->name = thing.Name();
    if (dimTypeOf) cell.SetDimLabelType(dimTypeOf(thing));
    std::string words = dimTextOf ? dimTextOf(thing) : "";
    if (!words.empty()) cell.dimLabel->text = words;
}

Ref<Text> ItemViewer::Title(int index) {
    if (index == titles.Count()) titles.Add(titlePattern->Copy(node->Get<ScrollView>()->content)->Get<Text>());
    titles[index]->node->SetActive(true);
    return titles[index];
}

Ref<ItemSlotForDim> ItemViewer::Cell(int index) {
    if (index == cells.Count()) {
        auto slot = cellPattern->Copy(node->Get<ScrollView>()->content)->Get<ItemSlotForDim>();
        slot->SetClickEvent([this, slot] {
            if (Thing tapped = slot->thing; onTap && tapped) onTap(tapped);
        });
        cells.Add(slot);
    }
    cells[index]->SetActive(true);
    return cells[index];
}

// --- Scrolling

bool ItemViewer::CanScroll() const { return node->Get<ScrollView>()->content->Size().y > node->Size().y; }

void ItemViewer::ScrollTo(float top) {
    auto content = node->Get<ScrollView>()->content;
    top = std::clamp(top, 0.f, std::max(0.f, content->Size().y - node->Size().y));
    content->SetAnchoredPosition({content->AnchoredPosition().x, top});
    Draw();
}

void ItemViewer::OnClickMainNaviButton(int block) {
    SoundManager::PlayButtonTapSFX();
    for (auto& row : rows)
        if (row.block >= block) return ScrollTo(row.top);
}

Ref<ItemSlotForDim> ItemViewer::Find(const Thing& thing) {
    for (auto& row : rows) {
        auto& things = blocks[row.block].things;
        if (row.first == titleRow) continue;
        for (int i = row.first; i < std::min(row.first + columns, things.Count()); i++) {
            if (!(things[i] == thing)) continue;
            float above = node->Get<ScrollView>()->content->AnchoredPosition().y;
            ScrollTo(std::clamp(above, row.top + row.height - node->Size().y, row.top));
            for (auto& cell : cells)
                if (cell->node->IsActiveIgnoringParents() && cell->thing == thing) return cell;
        }
    }
    return {};
}
