// A companion's shot that shows rows of pictures and flies straight to its place, for templates that carry it.
#include "engine/ui/Graphics.h"
#include "engine/world/Shape.h"
#include "game/battle/shots/SpriteSheetAnimation.h"

// One sheet, then another, once: what a companion throws, and how it bursts.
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
    bool install = false;  // stays where it strikes
    bool FlipX = false;
    float ColliderFrame = 0;  // above 0 it hurts every other half second
    float distance = 0;       // the place's x
    float MoveSpeed = .2f;    // a frame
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
            if (auto box = node->Get<Shape>()) box->SetEnabled(!box->Enabled());
        }
    }
    bool flies = false;
};
FIELDS(PetBullet, Component, install, FlipX, ColliderFrame, distance, MoveSpeed, StartPos, SpriteRenderer)
CALLS(PetBullet, StartAnim, CrashObject)
