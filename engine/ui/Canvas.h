// Components that group widgets for drawing and touches.
#pragma once
#include "engine/ui/Renderer.h"

namespace engine {

// Draws all widgets below it in tree order, as one item of the scene's drawing order. A canvas within another one has
// no effect without overrideSorting.
class Canvas : public Component {
public:
    bool overrideSorting = false;
    SortingLayer layer = SortingLayer::Default;
    int order = 0;
    bool inWorld = false;  // seen by the camera, like a name over a head; else it lies on the screen
};

// Lets the canvas on its node take touches.
class Raycaster : public Component {
public:
    void OnCreated() override { node->GetOrAdd<Canvas>(); }
};

class CanvasGroup : public Component {
public:
    float alpha = 1;
    bool interactable = true;    // false: nothing below reacts, but touches do not go through
    bool blocksRaycasts = true;  // false: touches go through
};

}  // namespace engine
