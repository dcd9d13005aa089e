#include "game/battle/effects/DrawnApart.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "game/battle/player/PhotonControl.h"

FIELDS(DrawnApart, Component, width, stays)

static auto& All() {
    static auto& all = *new List<DrawnApart*>;
    return all;
}

void DrawnApart::OnEnabled() {
    if (!All().Contains(this)) All().Add(this);
}
void DrawnApart::OnDisabled() { All().Remove(this); }

void DrawnApart::OnFirstFrame() {
    figure = node->GetInChildren<SkeletonAnimation>(true);
    if (!figure) return SetEnabled(false);
    unit = std::max(figure->node->World().x.Length(), .01f), rootUnit = std::max(node->World().x.Length(), .01f);
    for (Node* mark : node->Children())
        if (mark != figure->node.Get()) marks.Add({mark, mark->LocalPosition().x});
}

// Gives each fighter the nearest place where nobody else is drawn. Those who stay come first, then bosses.
void DrawnApart::FindPlaces() {
    constexpr float farthest = 5, level = 1.5f;  // who stands that much higher or lower is seen anyway
    struct Taken {
        Vec3 at;
        float width;
    };
    static std::vector<Taken> taken;
    taken.clear();
    auto own = PlayerControllerParent::GetController();
    Node* hero = own ? own->node->Parent().Get() : nullptr;
    for (int turn : {0, 1, 2})
        for (auto* one : All()) {
            constexpr float large = 3.5f;
            bool staying = one->stays || one->node.Get() == hero;
            if (!one->figure || (staying ? 0 : one->width > large ? 1 : 2) != turn) continue;
            Vec3 at = one->node->Position();
            float best = at.x, least = 1e9f;
            auto consider = [&](float x) {
                // A rival is drawn on the side from which it looks at the player, others rather where they are drawn now.
                bool looksAway = x != at.x && (x > at.x) == one->figure->flipX;
                float off = std::abs(x - at.x), cost = off + .25f * std::abs(x - at.x - one->aside);
                if (looksAway) cost += one->figure->node->Tag() == "Player" ? 1.5f : .4f;
                if (off > farthest || cost >= least) return;
                for (auto& other : taken)
                    if (std::abs(other.at.y - at.y) < level &&
                        std::abs(other.at.x - x) < (other.width + one->width) / 2 - .01f)
                        return;
                best = x, least = cost;
            };
            if (!staying) {
                consider(at.x);
                for (auto& other : taken)
                    for (int side : {-1, 1}) consider(other.at.x + float(side) * (other.width + one->width) / 2);
            }
            one->goal = best - at.x;
            taken.push_back({{best, at.y}, one->width});
        }
}

void DrawnApart::OnLateFrame() {
    constexpr int pause = 6;  // frames until it looks again
    static int frame = 0;
    if (this == All()[0] && ++frame % pause == 0) FindPlaces();
    if (!figure || std::abs(goal - aside) < .01f) return;
    constexpr float rate = 5;
    aside += (goal - aside) * Clamp01(rate * Time::delta);
    figure->aside = aside / unit;
    for (auto& mark : marks)
        if (mark.node) {
            Vec3 at = mark.node->LocalPosition();
            mark.node->SetLocalPosition({mark.x + aside / rootUnit, at.y, at.z});
        }
}
