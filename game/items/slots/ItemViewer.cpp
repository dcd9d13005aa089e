#include "game/items/slots/ItemViewer.h"

#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"

FIELDS(ItemViewer, Component, cellPattern, titlePattern, emptyText)
CALLS(ItemViewer, OnClickMainNaviButton)

constexpr float gap = 8;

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
        if (!blocks[i].title.empty()) add(titlePattern->Size().y, i, -1);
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
    if (FirstVisibleRow() != drawn) Draw();
}

static void PlaceAt(Node& widget, float x, float top) {
    widget.SetRect({.anchorMin = {0, 1},
                    .anchorMax = {0, 1},
                    .pivot = {0, 1},
                    .anchoredPosition = {x, -top},
                    .sizeDelta = widget.Size()});
}

void ItemViewer::Draw() {
    drawn = FirstVisibleRow();
    float cellWidth = cellPattern->Size().x, height = node->Size().y;
    int cell = 0, title = 0;
    for (int i = drawn; i < rows.Count() && rows[i].top < rows[drawn].top + height + rows[drawn].height; i++) {
        auto& block = blocks[rows[i].block];
        if (rows[i].first < 0) {
            if (title == titles.Count()) titles.Add(titlePattern->Copy(node->Get<ScrollView>()->content)->Get<Text>());
            auto& text = titles[title++];
            text->text = Localization::Localize(block.title);
            text->node->SetActive(true);
            PlaceAt(*text->node, 0, rows[i].top);
            continue;
        }
        for (int column = 0; column < std::min(columns, block.things.Count() - rows[i].first); column++) {
            auto slot = Cell(cell++);
            slot->Show(block.things[rows[i].first + column]);
            slot->node->name = slot->thing.Name();
            PlaceAt(*slot->node, float(column) * (cellWidth + gap), rows[i].top);
            if (dimTypeOf) slot->SetDimLabelType(dimTypeOf(slot->thing));
            if (std::string words = dimTextOf ? dimTextOf(slot->thing) : ""; !words.empty())
                slot->dimLabel->text = words;
        }
    }
    for (; cell < cells.Count(); cell++) cells[cell]->SetActive(false);
    for (; title < titles.Count(); title++) titles[title]->node->SetActive(false);
}

Ref<ItemSlotForDim> ItemViewer::Cell(int index) {
    if (index == cells.Count()) {
        auto slot = cellPattern->Copy(node->Get<ScrollView>()->content)->Get<ItemSlotForDim>();
        slot->SetClickEvent([this, slot] {
            if (onTap && slot->thing) onTap(Thing(slot->thing));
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
        for (int i = row.first; i >= 0 && i < std::min(row.first + columns, things.Count()); i++) {
            if (!(things[i] == thing)) continue;
            float above = node->Get<ScrollView>()->content->AnchoredPosition().y;
            ScrollTo(std::clamp(above, row.top + row.height - node->Size().y, row.top));
            for (auto& cell : cells)
                if (cell->node->IsActiveIgnoringParents() && cell->thing == thing) return cell;
        }
    }
    return {};
}
