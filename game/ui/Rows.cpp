#include "game/ui/Rows.h"

#include "engine/core/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/ScrollView.h"
#include "game/core/sound/SoundManager.h"
#include "game/ui/ActiveScreen.h"

namespace {
// Runs the action that a row's button had when the finger went down: when it is lifted, the row may show another
// record.
struct RowTap : Control {
    std::function<void()> action, pressed;
    int HandledEvents() const override { return Down; }
    void OnDown(Pointer&) override { pressed = action; }
    void Run() {
        auto run = pressed ? std::exchange(pressed, {}) : action;
        if (!run) return;
        SoundManager::PlayButtonTapSFX();
        run();
    }
};
FIELDS(RowTap, Control)
}  // namespace
FIELDS(ListRow, Component)
FIELDS(Rows, Component, pattern, emptyText, lineAt, fitsWindow)

constexpr float gap = 8;

// --- A row

Ref<Node> ListRow::Widget(std::string_view name) const { return name.empty() ? node : node->FindInTree(name); }

Node& ListRow::Touch(std::string_view name, Property property) {
    auto found = parts.find(name);
    if (found == parts.end()) {
        Ref<Node> widget = Widget(name);
        if (!widget) Fail("a row of " + pattern->name + " has no " + std::string(name));
        found = parts.emplace(name, Part{widget, name.empty() ? pattern : pattern->FindInTree(name)}).first;
    }
    found->second.setNow |= property;
    return *found->second.widget;
}

void ListRow::Say(std::string_view label, std::string_view words) {
    auto shown = Touch(label, Words).Get<Text>();
    shown->rich = false;
    shown->text = words;
}
void ListRow::Picture(std::string_view image, Sprite sprite) {
    Touch(image, Face).Get<Image>()->sprite = std::move(sprite);
}
void ListRow::Show(std::string_view widget, bool on) { Touch(widget, Visibility).SetActive(on); }

void ListRow::Fill(std::string_view slider, int value, int max) {
    Node& widget = Touch(slider, Bar);
    auto bar = widget.Get<Slider>();
    bar->min = 0;
    bar->max = float(std::max(max, 1));
    bar->value = float(std::clamp(value, 0, std::max(max, 1)));
    if (auto text = widget.GetInChildren<Text>(true)) text->text = std::to_string(value) + " / " + std::to_string(max);
}

void ListRow::OnTap(std::string_view button, std::function<void()> action) {
    Node& widget = Touch(button, Tap);
    auto control = widget.Get<Button>();
    control->interactable = bool(action);
    auto tap = widget.Get<RowTap>();
    if (!tap) {
        tap = widget.Add<RowTap>();
        control->onClick.Clear();
        control->onClick.Add([tap] { tap->Run(); });
    }
    tap->action = std::move(action);
}

static void CopyWords(const Text& from, Text& to) {
    to.text = from.text;
    to.rich = from.rich;
}
static void CopyBar(const Node& from, const Node& to) {
    auto original = from.Get<Slider>(), bar = to.Get<Slider>();
    bar->min = original->min;
    bar->max = original->max;
    bar->value = original->value;
    auto originalText = from.GetInChildren<Text>(true), text = to.GetInChildren<Text>(true);
    if (text) text->text = originalText->text;
}

void ListRow::Forget(Part& part, int properties) {
    Node &widget = *part.widget, &original = *part.patternWidget;
    const bool isRowItself = part.patternWidget == pattern;  // the pattern is hidden, but its copies are shown
    if (properties & Words) CopyWords(*original.Get<Text>(), *widget.Get<Text>());
    if (properties & Face) widget.Get<Image>()->sprite = original.Get<Image>()->sprite;
    if (properties & Visibility) widget.SetActive(isRowItself || original.IsActiveIgnoringParents());
    if (properties & Bar) CopyBar(original, widget);
    if (properties & Tap) {
        widget.Get<Button>()->interactable = original.Get<Button>()->interactable;
        widget.Get<RowTap>()->action = {};
    }
}

void ListRow::Draw(int record, const std::function<void(ListRow&, int)>& draw) {
    index = record;
    node->name = "Row" + std::to_string(record);
    for (auto& [name, part] : parts) {
        part.setBefore = part.setNow;
        part.setNow = 0;
    }
    try {
        draw(*this, record);
    } catch (const std::exception& failure) {  // logged once for each list, as the other rows and drawings repeat it
        static std::pair<Ref<Node>, std::string> logged;
        std::pair now{pattern, std::string(failure.what())};
        auto panel = node->GetInParents<ActiveScreen>();
        if (logged != now) LogError((panel ? panel->ScreenName() + "/" : "") + node->name + ": " + now.second);
        logged = now;
    }
    for (auto& [name, part] : parts)
        if (int notSetNow = part.setBefore & ~part.setNow) Forget(part, notSetNow);
}

// --- The list

void Rows::OnCreated() {
    if (pattern) pattern->SetActive(false);
    if (emptyText) emptyText->SetActive(false);
    node->Get<ScrollView>()->onDragEnd.Add([this] {
        constexpr float pulled = 40;
        if (onPulledPastEnd && node->Get<ScrollView>()->DistancePulledPastEnd().y > pulled) onPulledPastEnd();
    });
}
Ref<Node> Rows::Content() const { return node->Get<ScrollView>()->content; }

void Rows::FindPattern() {  // in the .ui template, it stands below `use RecordList`
    Ref<Node> holder = node->Find("Pattern");
    if (!holder || !holder->ChildCount()) Fail(node->name + " has no pattern for its rows");
    pattern = holder->Child(0);
}

void Rows::Set(int recordCount, std::function<void(ListRow&, int)> howToFillRow) {
    if (!pattern) FindPattern();
    count = recordCount;
    fillRow = std::move(howToFillRow);
    if (!fullSize.x) fullSize = node->Size();
    Vec2 size = pattern->Size();
    columns = std::max(1, int(((fitsWindow ? fullSize : node->Size()).x + gap) / (size.x + gap)));
    if (fitsWindow) FitWindow();
    const int lines = (count + columns - 1) / columns;
    Content()->SetSize({Content()->Size().x, float(lines) * (size.y + gap)});
    if (emptyText) emptyText->SetActive(!count && !waits);
    ScrollTo(Content()->AnchoredPosition().y);  // the list may have become too short for this place
    Draw(AllRows);
}

void Rows::FitWindow() {
    constexpr float forOwl = 320;
    Vec2 row = pattern->Size() + Vec2{gap, gap}, size = fullSize, sizeBefore = node->Size();
    const int lines = (count + columns - 1) / columns;
    size.y = std::min(size.y, lines ? float(lines) * row.y : forOwl);
    int emptyColumns = columns - std::min(count, columns);
    if (count) size.x -= float(emptyColumns) * row.x;
    Ref<Node> window = node->Parent();
    node->SetSize(size);
    window->SetSize(window->Size() + size - sizeBefore);  // its margins stay
}

int Rows::FirstVisibleLine() const {
    return std::max(0, int(Content()->AnchoredPosition().y / (pattern->Size().y + gap)));
}

void Rows::OnLateFrame() {
    if (!fillRow) return;
    secondsSinceDraw += Time::unscaledDelta;
    constexpr float secondsBetweenDraws = 1;  // as rows show times that run
    if (secondsSinceDraw >= secondsBetweenDraws)
        Draw(AllRows);
    else if (FirstVisibleLine() != firstDrawnLine)
        Draw(NewRows);
    FadeCutRows();
}

void Rows::FadeCutRows() const {
    constexpr float gone = .3f, whole = .85f;  // parts of a row that are in view
    float listHeight = node->Size().y, scrolled = Content()->AnchoredPosition().y;
    for (auto& row : rows) {
        if (row->index < 0) continue;
        float rowHeight = row->node->Size().y, top = -row->node->AnchoredPosition().y - scrolled;
        float seen = std::min(top + rowHeight, listHeight) - std::max(top, 0.f);
        float inView = seen / std::max(std::min(rowHeight, listHeight), 1.f);
        row->node->GetOrAdd<CanvasGroup>()->alpha = Clamp01((inView - gone) / (whole - gone));
    }
}

Vec2 Rows::PositionOf(int record) const {  // of its row's top left corner
    Vec2 size = pattern->Size(), start;
    bool isSingleLine = columns > 1 && count <= columns;
    if (isSingleLine)  // of cards: it stands in the middle
        start = {(node->Size().x + gap - float(count) * (size.x + gap)) / 2,
                 std::max(0.f, node->Size().y - size.y) * lineAt};
    return {start.x + float(record % columns) * (size.x + gap), -start.y - float(record / columns) * (size.y + gap)};
}

List<Ref<ListRow>> Rows::ReleaseRowsOutside(int firstRecord, int endRecord) {
    List<Ref<ListRow>> free;
    for (auto& row : rows) {
        const bool isInView = row->index >= firstRecord && row->index < endRecord;
        if (isInView) continue;
        row->index = -1;
        free.Add(row);
    }
    return free;
}
Ref<ListRow> Rows::FindRow(int record) const {
    auto found = std::find_if(rows.begin(), rows.end(), [&](auto& row) { return row->index == record; });
    return found == rows.end() ? Ref<ListRow>() : *found;
}
Ref<ListRow> Rows::TakeOrMakeRow(List<Ref<ListRow>>& free) {
    if (!free.empty()) {
        Ref<ListRow> row = free.back();
        free.pop_back();
        return row;
    }
    Ref<ListRow> row = pattern->Copy(Content())->Add<ListRow>();
    row->pattern = pattern;
    rows.Add(row);
    return row;
}

void Rows::Draw(Which rowsToDraw) {
    if (rowsToDraw == AllRows) secondsSinceDraw = 0;
    firstDrawnLine = FirstVisibleLine();
    constexpr int cutLines = 2;  // the list's upper and lower edge may each cut one off
    const int visibleLines = int(node->Size().y / (pattern->Size().y + gap)) + cutLines;
    const int firstRecord = firstDrawnLine * columns,
              endRecord = std::min(count, (firstDrawnLine + visibleLines) * columns);
    auto freeRows = ReleaseRowsOutside(firstRecord, endRecord);
    for (int record = firstRecord; record < endRecord; record++) {
        Ref<ListRow> row = FindRow(record);
        const bool isDrawnAlready = row && rowsToDraw == NewRows;
        if (isDrawnAlready) continue;
        if (!row) row = TakeOrMakeRow(freeRows);
        row->node->SetActive(true);
        row->node->SetRect({.anchorMin = {0, 1},
                            .anchorMax = {0, 1},
                            .pivot = {0, 1},
                            .anchoredPosition = PositionOf(record),
                            .sizeDelta = pattern->Size()});
        row->Draw(record, fillRow);
    }
    for (auto& unusedRow : freeRows) unusedRow->node->SetActive(false);
}

void Rows::ScrollTo(float top) {
    float room = std::max(0.f, Content()->Size().y - node->Size().y);
    Content()->SetAnchoredPosition({Content()->AnchoredPosition().x, std::clamp(top, 0.f, room)});
}
void Rows::ScrollToTop() { ScrollTo(0); }
void Rows::Reveal(int index) {
    if (!pattern) return;
    float step = pattern->Size().y + gap, top = float(index / columns) * step, at = Content()->AnchoredPosition().y;
    bool isInView = top >= at && top + step <= at + node->Size().y;
    if (!isInView) ScrollTo(top);
    Draw(NewRows);
}

void MarkChosenButton(const List<Ref<Button>>& buttons, int chosenIndex) {
    for (int i = 0; i < buttons.Count(); i++)
        buttons[i]->node->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", i == chosenIndex ? "button_Selected" : "window_Background4");
}
void MarkChosenTab(const List<Ref<Image>>& tabs, int chosenIndex) {
    for (int i = 0; i < tabs.Count(); i++)
        tabs[i]->sprite = Sprites::Find("renewuiresource", i == chosenIndex ? "button_Selected" : "button_SkyBlueEdge");
}
