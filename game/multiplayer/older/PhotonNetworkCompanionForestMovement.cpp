// Shares a companion that is attached to another object: sends the name of that object, and the companion's place,
// rotation and motion on it.
#include <cmath>

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/rules/Exchange.h"

class PhotonNetworkCompanionForestMovement : public Component, public Told {
public:
    void OnCreated() override {
        Begin(*this);
        anim = node->GetInChildren<SkeletonAnimation>(true);
    }
    void State(Exchange& sync) override;
    void OnFrame() override;

private:
    Ref<SkeletonAnimation> anim;
    Vec3 realPosition;
    float realRotation = 0;  // in degrees, around the z axis
};
FIELDS(PhotonNetworkCompanionForestMovement, Component)

constexpr float half = 3.14159265f / 360;  // half a degree in radians

void PhotonNetworkCompanionForestMovement::State(Exchange& sync) {
    if (!anim) return;
    constexpr const char* alone = "no parent";
    float turn = node->LocalRotation().z * half;
    sync(node->LocalPosition(), [this](Vec3 at) { realPosition = at; });
    sync(Quat{0, 0, std::sin(turn), std::cos(turn)}, [this](Quat q) { realRotation = std::atan2(q.z, q.w) / half; });
    sync(anim->AnimationName(), [this](const std::string& motion) {
        if (!anim->IsPlaying(motion)) anim->SetAnimationName(motion);
    });
    sync(anim->flipX);
    sync(node->Parent() ? node->Parent()->name : std::string(alone), [this](const std::string& parent) {
        Ref<Node> found = parent == alone ? Ref<Node>() : Node::FindActive(parent);
        // Only an object that all games share can carry the companion, never a panel.
        auto whose = found ? found->GetInParents<NetworkView>() : Ref<NetworkView>();
        if (whose && whose != view && found != node->Parent()) node->SetParent(found);
    });
}

void PhotonNetworkCompanionForestMovement::OnFrame() {
    if (Mine()) return;
    constexpr float near = 10, speed = 5;
    Vec3 at = node->LocalPosition(), turn = node->LocalRotation();
    float part = std::abs(at.x) > near ? 1 : std::min(Time::delta * speed, 1.f);
    float way = std::remainder(realRotation - turn.z, 360.f);
    node->SetLocalPosition(at + (realPosition - at) * part);
    node->SetLocalRotation({turn.x, turn.y, turn.z + way * part});
}
