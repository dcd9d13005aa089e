// A hand that points at the one widget to tap, or at somebody in the scene: four dark pieces around it take every other
// touch. It lies over all panels and is none of the manager's, whose way back would end there.
#pragma once
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/Game.h"

class HandTutorialScreen : public Component {
public:
    Ref<Node> shade, handObject, textContainer, SkipGuide;
    List<Ref<Image>> sides;  // left, right, below and above what is pointed at
    Ref<Text> handMessageText;
    Ref<ClipPlayer> Hand;

    bool IsTouchable(Node& target);  // a finger on its middle would touch it
    bool PointAt(Node& target, const char* hint, bool overScene);
    void ShowNote(Node& widget, const char* words);  // without asking for a tap
    void BlockAllTouches();  // touches, until it points again: in long frames a second tap would undo the first
    void Hide();
    bool ConsumeTap();  // since it points there: once
    void OnSkipClick();
    static bool WaitsForTapInScene() { return asking && asking->ActiveSelf(); }  // a fight waits for that tap
    List<Box> TextAreas() const;  // what can be read in the panels in reach, in own units

    void OnFrame() override;

private:
    Vec2 ScreenToLocal(Vec2 screen) const;
    Box ScreenToLocal(Box screen) const;
    void Place(Box around);
    void PlaceHint(const List<Box>& textAreas);
    void PlaceHand(Node& target, const char* hint);

    static inline Ref<Node> asking;  // the shade
    Ref<Node> shown;
    Box uncoveredBox, words;                    // in own units; the second with "Skip"
    std::pair<Box, std::string> lastPlacement;  // for which hole and words
    bool isPressed = false, isTapped = false;
    double since = 0;  // it points there
};
