#include "game/battle/effects/DrawnApart.h"

#include "engine/core/Time.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Camera.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/stage/GeneratorParent.h"

FIELDS(DrawnApart, Component, width, size, stays, vanish)

static auto& All() {
    static auto& all = *new List<DrawnApart*>;
    return all;
}

constexpr int many = 16;
static float crowd = 1;  // how large all but the hero are drawn, so that many find room

void DrawnApart::OnEnabled() {
    if (!All().Contains(this)) All().Add(this);
}
void DrawnApart::OnDisabled() { All().Remove(this); }

float DrawnApart::BodyX() const { return (figure ? figure->node : node)->Position().x; }

void DrawnApart::OnFirstFrame() {
    figure = node->GetInChildren<SkeletonAnimation>(true);
    if (!figure) return SetEnabled(false);
    node->MarkDrawnSeparately();  // otherwise `drawnAside` has no effect
    figure->drawnSize = size;
    Measure();
    rest = BodyX() - node->Position().x;
    constexpr std::string_view numbersStart = "spawnPointMonsterText";
    auto add = [&](Ref<Node> mark, float follows) {
        bool hangs = mark->name == "Bar" || mark->name == numbersStart;
        marks.Add({mark, follows, hangs ? mark->LocalPosition().y : 0});
    };
    for (Node* mark : node->Children())
        if (mark != figure->node.Get()) add(mark, 1 / std::max(node->World().x.Length(), .01f));
    if (Ref<Node> numbers = figure->node->Find(numbersStart)) add(numbers, 0);
}

// How far the figure's pictures reach to its left and right as it stands, in world units.
void DrawnApart::Measure() {
    SkeletonState* state = figure->State();
    if (width > 0 || !state) {
        left = right = width > 0 ? width / 2 : 1.1f;
        return;
    }
    Box edges = state->PictureEdges("shadow");
    float toWorld = .01f * std::max(figure->node->World().x.Length(), .01f) * size;
    constexpr float body = .92f, least = .7f;  // hair and blades may reach over others
    left = std::max(-edges.left * toWorld * body, least), right = std::max(edges.right * toWorld * body, least);
}

Box DrawnApart::FreeView() {
    constexpr float buttons = .147f, edge = .02f;  // of the screen's width
    auto camera = Camera::Main();
    if (!camera) return {-1e9f, -1e9f, 1e9f, 1e9f};
    Box sees = camera->VisibleArea();
    float wide = sees.right - sees.left;
    return {sees.left + edge * wide, sees.bottom,
            sees.right - (GeneratorParent::forestGenerator ? buttons : edge) * wide, sees.top};
}

// Pushes those apart who would cover each other, and keeps them off the buttons. Those who stay don't move.
void DrawnApart::FindPlaces() {
    constexpr float beside = 2, above = 3;  // who stands so much higher or lower may be nearer, or covers nobody
    constexpr float farthest = 9, gap = .25f;
    struct Stander {
        DrawnApart* who;
        Vec3 at;
        float left, right, key, x;  // how far it reaches; `key`: their order from left to right
        bool fixed;
        Vec2 limits{-1e9f, 1e9f};  // of x
    };
    static std::vector<Stander> all;
    all.clear();
    auto own = PlayerControllerParent::GetController();
    Node* hero = own ? own->node->Parent().Get() : nullptr;
    Box free = FreeView();
    for (auto* one : All()) {
        one->isHero = one->node.Get() == hero;
        if (!one->figure || one->figure->IsPlaying("Dying") || one->figure->IsPlaying("[Battle] Dying")) continue;
        Vec3 at = one->node->Position();
        at.x = one->BodyX();
        float left = one->left, right = one->right;
        if (one->figure->flipX) std::swap(left, right);
        if (!one->stays && !one->isHero) left *= crowd, right *= crowd;
        constexpr float tips = .6f;
        if (at.x + right + tips < free.left || at.x - left > free.right + 5) {
            one->pushed = false;
            continue;
        }
        bool fixed = one->stays || one->isHero;
        constexpr float wings = .6f, swings = .35f;
        if (fixed) left += swings, right += swings, (one->figure->flipX ? left : right) += wings - swings;
        // Each stands on the side from which it looks at the others, and rather where it is drawn now.
        float looks = fixed ? 0 : one->figure->flipX ? -.5f : .5f;
        all.push_back({one, at, left, right, at.x + looks + .3f * one->aside, at.x, fixed});
    }
    float fixed = 0, others = .01f;
    for (auto& one : all) (one.fixed ? fixed : others) += one.left + one.right + gap;
    constexpr float smallest = .82f, slowly = .1f;
    float fits = std::clamp((free.right - free.left - fixed) / (others / crowd), smallest, 1.f);
    crowd += (fits - crowd) * slowly;
    auto sort = [&] { std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.key < b.key; }); };
    sort();
    // If the hero's companions and monsters don't fit on one side of him, the companions next to him stand on the
    // other.
    if (auto middle = std::find_if(all.begin(), all.end(), [](auto& one) { return one.fixed; }); middle != all.end()) {
        const Stander stays = *middle;
        float room[2] = {stays.x - stays.left - free.left, free.right - stays.x - stays.right};
        for (auto& one : all)
            if (!one.fixed) room[one.key > stays.key] -= one.left + one.right;
        for (int side : {0, 1})
            for (std::size_t i = 0; i < all.size(); i++) {
                auto& one = all[side ? i : all.size() - 1 - i];
                float wide = one.left + one.right,
                      spare = one.who->crossed ? wide / 2 : 0;  // rather where it is drawn now
                if (one.fixed || (one.key > stays.key) != bool(side) || one.who->node->Tag() != "Pet") continue;
                one.who->crossed = room[side] < spare && room[1 - side] + spare - wide > room[side];
                if (!one.who->crossed) continue;
                room[side] += wide, room[1 - side] -= wide;
                one.key = one.x = stays.x + (side ? -.01f : .01f);
            }
        sort();
    }
    // Those further away are pushed by the ones between. A crowd has no room anyway, so a few rounds are enough for it.
    constexpr std::size_t neighbours = 3;
    const int rounds = all.size() > many ? 12 : 60;
    // The skills lie along the lower edge; in fields with depth some stand as low as they are, and are drawn
    // above them.
    float wide = free.right - free.left, skillsLeft = free.left + .72f * wide;
    float skillsTop = free.bottom + (GeneratorParent::forestGenerator ? .17f * (free.top - free.bottom) : -1e9f);
    struct Pair {  // may cover each other
        Stander *left, *right;
        float apart, part;  // how far apart they shall stand; the left one's part of the way to there
    };
    static std::vector<Pair> pairs;
    pairs.clear();
    for (auto& one : all)
        if (!one.fixed) {
            one.limits = {free.left + one.left, free.right - one.right};
            if (one.limits.x >= one.limits.y) one.limits.x = one.limits.y = (one.limits.x + one.limits.y) / 2;
        }
    for (std::size_t i = 0; i < all.size(); i++)
        for (std::size_t j = i + 1, next = 0; j < all.size() && next < neighbours; j++) {
            auto &left = all[i], &right = all[j];
            float high = std::abs(left.at.y - right.at.y);
            if (high >= above || (left.fixed && right.fixed)) continue;
            next++;
            pairs.push_back({&left, &right, (left.right + right.left + gap) * (high < beside ? 1 : .85f),
                             left.fixed    ? 0
                             : right.fixed ? 1
                                           : .5f});
        }
    bool moved = true;
    for (int round = 0; round < rounds && std::exchange(moved, false); round++) {
        for (auto& [left, right, apart, part] : pairs) {
            float missing = apart - (right->x - left->x);
            if (missing <= .01f) continue;
            moved = true;
            left->x -= missing * part, right->x += missing * (1 - part);
        }
        for (auto& one : all) one.x = std::min(std::max(one.x, one.limits.x), one.limits.y);
    }
    for (auto& one : all) {
        bool covered = !one.fixed && one.x + one.right > skillsLeft && one.at.y < skillsTop;
        one.who->liftGoal = covered ? skillsTop - one.at.y : 0;
        float off = std::clamp(one.x - one.at.x, -farthest, farthest);
        one.who->pushed = !one.fixed && std::abs(off) > .02f, one.who->place = one.at.x + off;
    }
}

void DrawnApart::OnLateFrame() {
    static int pause = 0;  // frames until it looks again
    static float buttonsLeft = 0;
    if (this == All()[0]) {
        buttonsLeft = FreeView().right;
        if (--pause <= 0) FindPlaces(), pause = All().Count() > many ? 6 : 3;
    }
    if (!figure) return;
    // Who comes from behind the buttons is seen once he is beside them.
    constexpr float fades = 1.2f;
    float x = BodyX(), hidden = x + aside + (figure->flipX ? left : right) - buttonsLeft;
    figure->drawnAlpha = isHero || !GeneratorParent::forestGenerator ? 1 : Clamp01(1 - (hidden - .3f) / fades);
    // Fallen monsters make room for the others.
    constexpr float falls = .3f, vanishes = .25f;
    fallen = vanish && figure->IsPlaying("Dying") ? fallen + Time::delta : 0;
    figure->drawnAlpha *= Clamp01(1 - (fallen - falls) / vanishes);
    float walked = x - std::exchange(lastX, x), small = stays || isHero ? 1 : crowd;
    figure->drawnSize = size * small;
    constexpr float jump = 4, rate = 12;
    if (pushed && std::abs(walked) < jump) aside -= walked;  // its picture stays while it walks behind others
    aside += ((pushed ? place - x : 0) - aside) * Clamp01(rate * Time::delta);
    lift += (liftGoal - lift) * Clamp01(rate * Time::delta);
    if (std::abs(aside) < .01f) aside = 0;
    node->drawnAside = {aside, lift};
    constexpr float unseen = .004f;
    float flown = x - node->Position().x - rest;
    if (std::abs(flown - thrown) < unseen && std::abs(small - hangsAt) < unseen) return;
    float moved = flown - std::exchange(thrown, flown);
    hangsAt = small;
    for (auto& mark : marks)
        if (mark.node) {
            Vec3 at = mark.node->LocalPosition();
            mark.node->SetLocalPosition({at.x + moved * mark.follows, mark.y > 0 ? mark.y * small : at.y, at.z});
        }
}
