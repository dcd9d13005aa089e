// Buttons, switches, sliders, lists and fields. On a tap or change, the `actions` from the .ui template run first, then
// what code has added to the event.
#pragma once
#include "engine/draw/Screen.h"
#include "engine/ui/Control.h"
#include "engine/ui/Graphics.h"

namespace engine {

class Button : public Control {
public:
    bool interactable = true;
    bool isWayBack = false;  // closes the panel or window it stands in, so the back key presses it, too
    std::vector<Action> actions;
    Event<> onClick;

    void Press();  // does what a tap does
    int HandledEvents() const override { return Down | Up | Click | Exit; }
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override;
    void OnExit(Pointer&) override;
    void OnClick(Pointer&) override;
    void OnLateFrame() override;

private:
    bool down = false;
};

class ToggleGroup;

class Toggle : public Control {
public:
    bool interactable = true, isOn = false;
    Ref<Node> mark;  // shown while it is on
    Ref<ToggleGroup> group;
    std::vector<Action> actions;
    Event<bool> onChanged;

    void SetIsOn(bool on);  // runs `actions` and `onChanged` if the value changes
    int HandledEvents() const override { return Click; }
    void OnClick(Pointer&) override;
    void OnEnabled() override;
};

class ToggleGroup : public Component {  // at most one of its toggles is on
public:
    bool allowNone = false;
    Ref<Toggle> Chosen() const;  // an empty Ref if none is on
};

class Slider : public Control {
public:
    bool interactable = true, wholeNumbers = false, vertical = false;
    float min = 0, max = 1, value = 0;
    Ref<Node> fill, handle;
    std::vector<Action> actions;
    Event<float> onChanged;

    void SetValue(float value);  // limits it to min and max; runs `actions` and `onChanged` if it changes
    int HandledEvents() const override { return interactable ? Down | Drag : 0; }
    void OnDown(Pointer& pointer) override { Follow(pointer); }
    void OnDrag(Pointer& pointer) override { Follow(pointer); }
    void OnEnabled() override { OnLateFrame(); }  // if a task shows it, OnLateFrame only comes after the first picture
    void OnLateFrame() override;

private:
    void Follow(const Pointer& pointer);
};

class DropDown : public Control {
public:
    bool interactable = true;
    List<std::string> options;
    int value = 0;
    Ref<Text> label;
    std::vector<Action> actions;
    Event<int> onChanged;

    void SetValue(int value);
    int HandledEvents() const override { return Click; }
    void OnClick(Pointer&) override;
    void OnLateFrame() override;
    void Choose(int index);
    static void CloseUnlessTouched(Ref<Node> touched);  // a touch elsewhere closes the open list

private:
    void OpenList();
    Ref<Node> list;
};

class InputField : public Control {
public:
    bool interactable = true, secret = false;
    std::string text;
    int limit = 0;  // most characters; 0: no limit
    Ref<Text> label, placeholder;
    std::vector<Action> actions;  // run on a change
    Event<std::string> onChanged, onSubmitted;

    void SetText(std::string_view text);
    void Activate();  // takes the focus
    bool IsFocused() const;
    int HandledEvents() const override { return Click; }
    void OnClick(Pointer&) override {
        if (interactable) Activate();
    }
    void OnLateFrame() override;

    static Ref<InputField> FocusedField();
    static void UnfocusUnlessTouched(Ref<Node> touched);  // a touch elsewhere ends typing
    static void ProcessEvents(const ScreenEvents& events);
    static void RemoveLastLetter(std::string& text);  // a character can be several bytes
};

}  // namespace engine
