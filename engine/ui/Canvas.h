// What groups widgets for drawing and touching.
#pragma once
#include "engine/ui/Renderer.h"

namespace engine {

// Draws all below it in tree order, as one piece of the scene's drawing order. A nested one only counts with
// overrideSorting.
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
    bool interactable = true;    // off: nothing below reacts, but touches are still swallowed
    bool blocksRaycasts = true;  // off: touches go through
};

}  // namespace engine
