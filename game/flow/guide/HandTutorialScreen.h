// A hand that points at the one widget to tap, or at a character in the scene. Four dark images around it take every
// other touch. It lies over all panels, but the UIScreenManager does not know it: otherwise the back key would try to
// close it.
#pragma once
#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"
#include "game/core/Game.h"

class HandTutorialScreen : public Component {
public:
    Ref<Node> shade, handObject, textContainer, SkipGuide;
    List<Ref<Image>> sides;  // left of, right of, below and above the target
    Ref<Text> handMessageText;
    Ref<ClipPlayer> Hand;

    bool IsTouchable(Node& target);  // whether a touch on its middle would reach it
    // Returns false if the target can't be touched. `isInScene`: it is no widget of a panel, so the scene stays bright.
    bool PointAt(Node& target, const char* hint, bool isInScene);
    bool PointsAt(std::string_view widget) const { return shown && shown->name == widget; }
    bool PointsAtAny() const { return bool(shown); }
    void ShowNote(Node& widget, const char* words);  // points at a widget that need not be tapped
    // Blocks all touches until the next PointAt: otherwise a second tap in a long frame would undo the first.
    void BlockAllTouches();
    void Hide();
    bool ConsumeTap();  // whether the target was tapped; true once for each tap
    void OnSkipClick();
    // While this is true, monsters and companions do not fight.
    static bool WaitsForTapInScene() { return sceneShade && sceneShade->IsActiveIgnoringParents(); }
    List<Box> TextAreas() const;  // where the tappable panels have texts, in this node's units

    void OnFrame() override;

private:
    Vec2 ScreenToLocal(Vec2 screen) const;
    Box ScreenToLocal(Box screen) const;
    void Uncover(Box target);  // covers all around it, and places the hint
    void AddTextAreas(Node& panel, List<Box>& areas) const;
    List<Box> ThingAreas() const;
    void AddThingAreas(Node& root, List<Box>& areas) const;
    void PlaceHintIfOutdated();
    void PlaceHint(const List<Box>& textAreas);
    Vec2 FindHintPlace(Vec2 halfHintSize, const List<Box>& textAreas);
    static float CostOfCovering(const Box& box, const List<Box>& texts, const List<Box>& things);
    void PlaceHand(Node& target, const char* hint);
    void ShowHand(bool hasHint);

    static inline Ref<Node> sceneShade;  // the shade if the hand last pointed into the scene, otherwise empty
    Ref<Node> shown;
    Box targetBox, hintBox;  // in this node's units: around the target, and around the hint with "Skip"
    // The target's box, the hint and the number of texts around it when the hint was last placed.
    std::tuple<Box, std::string, int> lastPlacement;
    bool showsWayBack = false;  // `shown` closes its panel
    bool isPressed = false, isTapped = false;
    double lastChangeTime = 0;  // when the hand began to point at `shown`, or was last tapped before "Skip" appeared
};
