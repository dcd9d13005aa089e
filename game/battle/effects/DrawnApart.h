// Fighters who stand on one spot are drawn beside each other, so that each can be seen. Where they are, and whom they
// hit, stays as it is. The object that moves has this component; its figure is in its first child with one.
#pragma once
#include "game/core/Game.h"

class PhotonControl;

class DrawnApart : public Component {
public:
    float width = 0;      // in world units; 0: as wide as its figure
    float size = 1;       // how large its figure is drawn
    bool stays = false;   // others make room for it; so they do for the player's own character
    bool vanish = false;  // is no longer drawn soon after its death

    float BodyX() const;  // where its figure is, also while it is thrown
    float DrawnX() const { return BodyX() + aside; }
    static Box FreeView();  // what the camera sees beside the buttons

    void OnFirstFrame() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

private:
    struct Places;
    static void FindPlaces();
    void Measure();
    void Fade(float x, float buttonsLeft);
    void Glide(float x);
    void MoveMarks(float x, float small);
    Ref<SkeletonAnimation> figure;
    Ref<PhotonControl> player;   // set for a player's character
    float thrown = 0, rest = 0;  // how far the figure is from its root, and is when it stands
    struct Mark {                // its health bar, its name, a spark, or where its damage numbers start
        Ref<Node> node;
        float follows;  // how far it moves, in its parent's units, when the figure is thrown by one world unit
        float y;        // its height if it hangs over the head, else 0
    };
    List<Mark> marks;
    float hangsAt = 1;           // how large the figure was drawn when the marks over its head were moved last
    float left = 0, right = 0;   // how far it reaches to both sides, if it isn't mirrored
    float measuredScale = 0;     // its node's scale when they were measured
    Box edges;                   // of its pictures as it stands, in their own units
    float aside = 0, lastX = 0;  // how far to the right it is drawn; where it was in the last frame
    float place = 0;             // where it shall be drawn, if it is pushed
    bool pushed = false;
    bool isHero = false;           // the character of this game's player
    float lift = 0, liftGoal = 0;  // how much higher it is drawn, and will be
    float fallen = 0;              // seconds since its death
    bool crossed = false;          // drawn on the other side of the hero
};
