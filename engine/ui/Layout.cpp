#include "engine/ui/Layout.h"

#include "engine/core/Loop.h"
#include "engine/ui/Graphics.h"

namespace engine {

FIELDS(Layout, Component)
FIELDS(LayoutGroup, Layout, gap, pad, fit, stretch, from)
FIELDS(Row, LayoutGroup)
FIELDS(Column, LayoutGroup)
FIELDS(Grid, LayoutGroup, cell, columns)
FIELDS(Fitter, Layout, horizontal, vertical, maxWidth)

static std::vector<Layout*>& Active() {
    static auto& active = *new std::vector<Layout*>;
    return active;
}

void Layout::OnEnabled() {
    Active().push_back(this);
    static bool started = false;
    if (!started) Loop::On(Loop::Phase::Animate, UpdateAll);
    started = true;
}
void Layout::OnDisabled() { std::erase(Active(), this); }

// Inner layouts come first, because outer ones need their size.
static void SortActiveFromInnerToOuter() {
    std::vector<std::pair<int, Layout*>> byDepth;
    for (auto* layout : Active()) {
        int depth = 0;
        for (Ref<Node> up = layout->node->Parent(); up; up = up->Parent()) depth++;
        byDepth.push_back({-depth, layout});
    }
    std::stable_sort(byDepth.begin(), byDepth.end(), [](auto& a, auto& b) { return a.first < b.first; });
    for (std::size_t i = 0; i < byDepth.size(); i++) Active()[i] = byDepth[i].second;
}

void Layout::UpdateAll() {
    static unsigned sortedVersion = ~0u;
    if (sortedVersion != Node::structureVersion) SortActiveFromInnerToOuter();
    sortedVersion = Node::structureVersion;
    for (std::size_t i = 0; i < Active().size(); i++) Guard("layout", [&] { Active()[i]->Arrange(); });
}

void Layout::Rebuild() {
    auto all = node->GetAllInChildren<Layout>();
    for (std::size_t i = all.size(); i-- > 0;)  // in this list children come after their parents
        if (all[i].Get() != this) all[i]->Arrange();
    Arrange();
}

bool LayoutGroup::FitsToChildren() const {
    if (fit) return true;
    Ref<Fitter> fitter = node->Get<Fitter>();
    return fitter && fitter->Running();
}

void Fitter::Arrange() {
    Ref<Text> text = node->Get<Text>();
    if (!text) return;
    Vec2 size = node->Size(), wanted = size;
    if (horizontal) {
        wanted.x = std::ceil(text->PreferredWidth());
        if (maxWidth > 0) wanted.x = std::min(wanted.x, maxWidth);
    }
    if (wanted.x != size.x) node->SetSize(wanted);  // the height below depends on it
    if (vertical) wanted.y = std::ceil(text->PreferredHeight());
    if (wanted != size) node->SetSize(wanted);
}

List<Node*> LayoutGroup::Shown() const {
    List<Node*> shown;
    shown.reserve(node->Children().size());
    for (Node* child : node->Children())
        if (child->IsActiveIgnoringParents() && child->Alive() && child->IsWidget()) shown.push_back(child);
    return shown;
}

void LayoutGroup::PlaceChild(Node& child, Vec2 upperLeft, Vec2 size) const {
    Placement place = child.Rect(), old = place;
    place.anchorMin = place.anchorMax = {0, 1};  // the group's upper left corner
    place.sizeDelta = size;
    place.anchoredPosition = {upperLeft.x + place.pivot.x * size.x, -upperLeft.y - (1 - place.pivot.y) * size.y};
    if (std::memcmp(&place, &old, sizeof place) != 0) child.SetRect(place);
}

// Arranges a row or a column: `along` is x in a row and y in a column, `across` the other.
static void ArrangeLine(Node& node, const List<Node*>& shown, const LayoutGroup& group, float Vec2::*along,
                        float Vec2::*across, auto&& placeChild) {
    float total = group.pad * 2 + group.gap * float(std::max(shown.Count() - 1, 0)), widest = 0;
    for (Node* child : shown) {
        total += child->Size().*along;
        widest = std::max(widest, child->Size().*across);
    }
    widest += group.pad * 2;
    Vec2 size = node.Size();
    if ((size.*along != total || size.*across < widest) && group.FitsToChildren()) {
        size.*along = total;
        size.*across = std::max(size.*across, widest);
        node.SetSize(size);
    }
    float unusedLength = size.*along - total, next = group.pad;  // `next` is where the next child begins
    if (group.from == LayoutGroup::Place::Middle) next += unusedLength / 2;
    if (group.from == LayoutGroup::Place::End) next += unusedLength;
    for (Node* child : shown) {
        Vec2 childSize = child->Size(), corner;
        if (group.stretch) childSize.*across = size.*across - group.pad * 2;
        corner.*along = next;
        corner.*across = (size.*across - childSize.*across) / 2;
        placeChild(*child, corner, childSize);
        next += childSize.*along + group.gap;
    }
}

void Row::Arrange() {
    ArrangeLine(*node, Shown(), *this, &Vec2::x, &Vec2::y,
                [this](Node& child, Vec2 corner, Vec2 size) { PlaceChild(child, corner, size); });
}
void Column::Arrange() {
    ArrangeLine(*node, Shown(), *this, &Vec2::y, &Vec2::x,
                [this](Node& child, Vec2 corner, Vec2 size) { PlaceChild(child, corner, size); });
}

void Grid::Arrange() {
    auto shown = Shown();
    Vec2 size = node->Size();
    Vec2 step{cell.x + gap, cell.y + gap};  // from one cell to the next
    int across = columns > 0 ? columns : std::max(1, int((size.x - pad * 2 + gap) / step.x));
    int rows = (shown.Count() + across - 1) / across;
    float tall = pad * 2 + float(rows) * step.y - (rows ? gap : 0);
    if (size.y != tall && FitsToChildren()) node->SetSize({size.x, tall});
    for (int i = 0; i < shown.Count(); i++) {
        int row = i / across, column = i % across;
        Vec2 start{pad, pad};
        if (from == Place::Middle) {
            int inRow = std::min(across, shown.Count() - row * across);  // the last row may have fewer
            start = {(size.x - float(inRow) * step.x + gap) / 2, (size.y - tall) / 2 + pad};
        }
        PlaceChild(*shown[i], {start.x + float(column) * step.x, start.y + float(row) * step.y}, cell);
    }
}

}  // namespace engine
