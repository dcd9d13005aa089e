// A figure in the world or in a panel.
#pragma once
#include "engine/core/Action.h"
#include "engine/skeleton/Skeleton.h"
#include "engine/ui/Graphics.h"

namespace engine {

// Finds figures by name: asks the source that the game has set, and generates a figure if that has none.
class Skeletons {
public:
    static std::shared_ptr<const SkeletonData> Find(std::string_view name);  // null for an empty name
    using Source = std::function<std::shared_ptr<const SkeletonData>(std::string_view name)>;
    static void SetSource(Source source);
    static void Forget();  // the next Find asks the source again
};

class SkeletonAnimation : public Graphic {
    std::shared_ptr<SkeletonState> state;  // first in the object, because each frame reads it

public:
    SkeletonAnimation() { hit = false; }
    bool loop = true, flipX = false;  // flipX mirrors only the picture, not the node
    float timeScale = 1;
    float raised = 0;            // how much higher the figure is drawn, as if it stood further back
    std::string skeleton;        // the figure's name
    std::string startAnimation;  // played whenever the figure is initialized
    std::string skin;
    float drawnSize = 1, drawnAlpha = 1;  // how large and how solid it is only drawn

    // The animation on track 0. Setting the one that already plays does not restart it; "" stops it.
    std::string AnimationName() const;
    void SetAnimationName(std::string_view name);
    bool IsPlaying(std::string_view name) const;             // on track 0
    bool Ended() const;                                      // also true if nothing plays on track 0
    void SetData(std::shared_ptr<const SkeletonData> data);  // used from the next `Initialize` on
    void Initialize(bool overwrite = true);                  // makes a new state: listeners and tracks are lost
    SkeletonState* State();                                  // null without data
    float Duration(std::string_view animation);
    Event<SkeletonEvent> onEvent;
    // Runs when an animation on any track has reached its end, for a loop at the end of each round.
    Event<const std::string&> onAnimationEnd;

    void OnCreated() override { Initialize(false); }
    void OnEnabled() override;
    void OnDisabled() override;
    Box Bounds() const override;
    void Draw(Painter& painter, const Flat& place) override;
    // prepares all pictures of the default skin
    void PreloadArt(Painter& offscreenPainter, const Flat& place) override;
    Vec3 BonePosition(std::string_view bone);  // in the world
    static void AdvanceAll();

private:
    Flat FigureToNodeTransform() const;
    std::shared_ptr<const SkeletonData> data;
};

}  // namespace engine
