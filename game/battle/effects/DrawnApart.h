// Fighters who stand on one spot are drawn beside each other, so that each can be seen. Where they are, and whom they
// hit, stays as it is. The object that moves has this component; its figure is in its first child with one.
#pragma once
#include "game/core/Game.h"

class DrawnApart : public Component {
public:
    float width = 2.2f;   // of its body, in world units
    bool stays = false;   // others make room for it; so they do for the player's own character

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

private:
    static void FindPlaces();
    Ref<SkeletonAnimation> figure;
    struct Beside {  // its health bar, name and marks, which move along
        Ref<Node> node;
        float x;
    };
    List<Beside> marks;
    float unit = 1, rootUnit = 1;  // world units in one of the figure's and of this object's
    float aside = 0, goal = 0;     // how far to the right it is drawn, and will be
};
