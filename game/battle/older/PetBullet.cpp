// A companion's shot that plays picture sheets and flies straight to a place, for .ui templates that use it.
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/shots/SpriteSheetAnimation.h"

// Plays two picture sheets once: the shot, then its burst.
class SpriteSheetAnimator : public Component {
public:
    std::string SpriteName, SpriteEndName;
    void StartAnimation() { StartTask(Play()); }

private:
    Task Play();
};
FIELDS(SpriteSheetAnimator, Component, SpriteName, SpriteEndName)
CALLS(SpriteSheetAnimator, StartAnimation)

Task SpriteSheetAnimator::Play() {
    for (const std::string& name : {SpriteName, SpriteEndName}) {
        if (name.empty()) continue;
        for (const Sprite& picture : SpriteSheetAnimation::Sheet(name)) {
            node->Get<SpriteRenderer>()->sprite = picture;
            co_await FrameEnd();
        }
    }
}

class PetBullet : public Component {
public:
    bool install = false;  // stays when it has hit something
    bool FlipX = false;
    float ColliderFrame = 0;  // above 0: its hit box goes on and off every half second
    float distance = 0;       // x of the place that it flies to
    float MoveSpeed = .2f;    // units a frame
    Vec3 StartPos;
    List<Ref<SpriteSheetAnimator>> SpriteRenderer;

    void StartAnim() {
        node->SetPosition(StartPos);
        if (!FlipX) node->SetLocalScale({-1, 1, 1});
        for (auto& pictures : SpriteRenderer) pictures->StartAnimation();
        flies = true;
        if (ColliderFrame > 0) StartTask(Blink());
    }
    void CrashObject() {
        if (!install) node->SetActive(false);
    }
    void OnFrame() override {
        if (flies) node->SetPosition(MoveTowards(node->Position(), {distance, StartPos.y, StartPos.z}, MoveSpeed));
    }

private:
    Task Blink() {
        constexpr float each = .5f;
        while (node->Active()) {
            co_await Seconds(each);
            if (auto box = node->Get<Shape>()) box->SetEnabled(!box->IsEnabled());
        }
    }
    bool flies = false;
};
FIELDS(PetBullet, Component, install, FlipX, ColliderFrame, distance, MoveSpeed, StartPos, SpriteRenderer)
CALLS(PetBullet, StartAnim, CrashObject)
