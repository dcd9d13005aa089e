#include "engine/ui/Controls.h"

#include "engine/core/Time.h"
#include "engine/device/Device.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/SceneView.h"

namespace engine {

FIELDS(Control, Component)
FIELDS(Button, Control, interactable, isWayBack, actions)
FIELDS(Toggle, Control, interactable, isOn, mark, group, actions)
FIELDS(ToggleGroup, Component, allowNone)
FIELDS(Slider, Control, interactable, wholeNumbers, vertical, min, max, value, fill, handle, actions)
FIELDS(DropDown, Control, interactable, options, value, label, actions)
FIELDS(InputField, Control, interactable, secret, text, limit, label, placeholder, actions)
CALLS(DropDown, Choose)

// --- Button

void Button::Press() {
    if (!interactable) return;
    Ref<Button> self(this);
    RunActions(actions);
    if (self.StillExists()) onClick.Run();
}
void Button::OnDown(Pointer&) { down = interactable; }
void Button::OnUp(Pointer&) { down = false; }
void Button::OnExit(Pointer&) { down = false; }
void Button::OnClick(Pointer&) { Press(); }
void Button::OnLateFrame() {
    Color tint = White;
    if (down) tint = {.78f, .78f, .82f, 1};
    if (!interactable) tint = {.55f, .6f, .62f, .85f};
    if (Ref<Image> image = node->Get<Image>()) image->tint = tint;
}

// --- Toggle

void Toggle::OnEnabled() {
    if (mark) mark->SetActive(isOn);
}
void Toggle::SetIsOn(bool on) {
    if (mark) mark->SetActive(on);
    if (on == isOn) return;
    isOn = on;
    constexpr bool alsoHidden = true;
    if (on && group)
        for (auto& other : Node::FindComponents<Toggle>(alsoHidden))
            if (other.Get() != this && other->group == group) other->SetIsOn(false);
    RunActions(actions, on);
    onChanged.Run(on);
}
void Toggle::OnClick(Pointer&) {
    bool mustStayOn = isOn && group && !group->allowNone;
    if (interactable && !mustStayOn) SetIsOn(!isOn);
}

Ref<Toggle> ToggleGroup::Chosen() const {
    for (auto& toggle : Node::FindComponents<Toggle>())
        if (toggle->group.Get() == this && toggle->isOn) return toggle;
    return {};
}

// --- Slider

void Slider::SetValue(float next) {
    next = Clamp(wholeNumbers ? float(Round(next)) : next, min, std::max(min, max));
    if (next == value) return;
    value = next;
    RunActions(actions, next);
    onChanged.Run(next);
}
void Slider::Follow(const Pointer& pointer) {
    if (!interactable) return;
    Box box = node->LocalBox();
    Vec2 at = ToLocal(pointer.screen);
    float part =
        vertical ? (at.y - box.bottom) / std::max(box.Height(), 1.f) : (at.x - box.left) / std::max(box.Width(), 1.f);
    SetValue(min + Clamp01(part) * (max - min));
}
void Slider::OnLateFrame() {
    float part = max > min ? Clamp01((value - min) / (max - min)) : 0;
    auto place = [&](Ref<Node> child, float from, float to) {  // `from` and `to` are fractions of the slider's length
        if (!child || !child->IsWidget()) return;
        Placement rect = child->Rect();
        float Vec2::*along = vertical ? &Vec2::y : &Vec2::x;
        rect.anchorMin.*along = from;
        rect.anchorMax.*along = to;
        if (std::memcmp(&rect, &child->Rect(), sizeof rect) != 0) child->SetRect(rect);
    };
    place(fill, 0, part);
    place(handle, part, part);
}

// --- Drop-down

void DropDown::SetValue(int next) {
    if (next == value) return;
    value = next;
    RunActions(actions, next);
    onChanged.Run(next);
}
void DropDown::OnLateFrame() {
    if (label && value >= 0 && value < options.Count()) label->text = options[value];
}
static Ref<DropDown> opened;

void DropDown::CloseUnlessTouched(Ref<Node> touched) {
    if (!opened) return;
    for (Ref<Node> at = touched; at; at = at->Parent())
        if (at == opened->node) return;
    if (opened->list) opened->list->Destroy();
    opened = {};
}
void DropDown::OnClick(Pointer&) {
    if (list)
        list->Destroy();
    else if (interactable) {
        OpenList();
        opened = this;
    }
}
struct ListPlace {
    float rowHeight, height;
    float bottom;  // counted from the field's lower edge
};
// The list opens upwards if there is no room below, and over the field itself if neither side has room.
static ListPlace FindPlaceForList(Node& field, int rows) {
    const float fieldHeight = field.Size().y, count = float(rows);
    const float fieldBottom = SceneView::MiddleOnScreen(field).y - fieldHeight / 2,
                fieldTop = fieldBottom + fieldHeight;
    const float rowHeight = std::min(fieldHeight, screenHeight / std::max(count, 1.f));
    const float height = rowHeight * count;
    const bool fitsBelow = height <= fieldBottom;
    const float bottom = fitsBelow ? fieldBottom - height : std::min(fieldTop, screenHeight - height);
    return {.rowHeight = rowHeight, .height = height, .bottom = bottom - fieldBottom};
}

static Ref<Node> MakeList(Ref<Node> field, const ListPlace& place) {
    Ref<Node> list = Node::Create("Options", field);
    list->SetRect({.anchorMin = {0, 0},
                   .anchorMax = {1, 0},
                   .pivot = {.5f, 0},
                   .anchoredPosition = {0, place.bottom},
                   .sizeDelta = {0, place.height}});
    auto canvas = list->Add<Canvas>();
    canvas->overrideSorting = true;
    constexpr int aboveItsPanel = 30;
    canvas->order = aboveItsPanel;
    list->Add<Raycaster>();
    return list;
}
static Ref<Node> MakeRow(Ref<Node> list, int index, float height) {
    Ref<Node> row = Node::Create("Option", list);
    row->SetRect({.anchorMin = {0, 1},
                  .anchorMax = {1, 1},
                  .pivot = {.5f, 1},
                  .anchoredPosition = {0, -height * float(index)},
                  .sizeDelta = {0, height}});
    return row;
}
// Writes the option into its row, as the field's own words are written.
static void AddWords(Ref<Node> row, const std::string& option, Ref<Text> fieldsWords) {
    Ref<Node> words = Node::Create("Text", row);
    words->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {-16, 0}});
    auto text = words->Add<Text>();
    text->text = option;
    if (!fieldsWords) return;
    text->size = fieldsWords->size;
    text->color = fieldsWords->color;
    text->font = fieldsWords->font;
    text->bold = fieldsWords->bold;
}

void DropDown::OpenList() {
    const ListPlace place = FindPlaceForList(*node, options.Count());
    list = MakeList(node, place);
    for (int i = 0; i < options.Count(); i++) {
        Ref<Node> row = MakeRow(list, i, place.rowHeight);
        auto picture = row->Add<Image>();
        if (auto ownPicture = node->Get<Image>()) {
            picture->sprite = ownPicture->sprite;
            picture->color = ownPicture->color;
        }
        row->Add<Button>()->actions.push_back({this, "Choose", {i}});
        AddWords(row, options[i], label);
    }
}
void DropDown::Choose(int index) {
    if (list) list->Destroy();
    SetValue(index);
}

// --- Input field

static Ref<InputField> focused;

Ref<InputField> InputField::FocusedField() { return focused && focused->Running() ? focused : Ref<InputField>(); }
bool InputField::IsFocused() const { return focused.Get() == this; }
void InputField::Activate() {
    focused = this;
    Device::ShowKeyboard(true);
}
void InputField::UnfocusUnlessTouched(Ref<Node> touched) {
    if (!focused) return;
    for (Ref<Node> at = touched; at; at = at->Parent())
        if (at == focused->node) return;
    focused = {};
}

// In UTF-8, the first byte of a letter differs from those that follow in the same letter.
static bool BeginsLetter(char c) { return (c & 0xC0) != 0x80; }
static auto CountLetters(const std::string& text) { return std::count_if(text.begin(), text.end(), BeginsLetter); }

void InputField::RemoveLastLetter(std::string& text) {
    while (!text.empty() && !BeginsLetter(text.back())) text.pop_back();
    if (!text.empty()) text.pop_back();
}

void InputField::SetText(std::string_view next) {
    std::string cut(next);
    while (limit > 0 && CountLetters(cut) > limit) RemoveLastLetter(cut);
    if (cut == text) return;
    text = cut;
    RunActions(actions, text);
    onChanged.Run(text);
}

void InputField::ProcessEvents(const ScreenEvents& events) {
    Ref<InputField> field = FocusedField();
    if (!field) return;
    std::string text = field->text + events.text;
    std::ranges::replace(text, '\n', ' ');  // a pasted text can have several lines, a field has one
    if (events.backspace) RemoveLastLetter(text);
    field->SetText(text);
    if (events.enter) {
        focused = {};
        field->onSubmitted.Run(field->text);
    }
}

void InputField::OnLateFrame() {
    if (placeholder) placeholder->node->SetActive(text.empty() && !IsFocused());
    if (!label) return;
    std::string shown = secret ? std::string(std::size_t(CountLetters(text)), '*') : text;
    bool isCursorLit = std::fmod(Time::RealSecondsSinceStart(), 1.0) < .5;  // it blinks
    if (IsFocused() && isCursorLit) shown += "|";
    label->rich = false;
    label->text = shown;
}

}  // namespace engine
