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

constexpr int many = 16;     // with more figures than this, places are found less often and less exactly
static float crowdSize = 1;  // how large all but the hero are drawn, so that many find room

void DrawnApart::OnEnabled() {
    if (!All().Contains(this)) All().Add(this);
}
void DrawnApart::OnDisabled() { All().Remove(this); }

float DrawnApart::BodyX() const { return (figure ? figure->node : node)->Position().x; }

void DrawnApart::OnFirstFrame() {
    figure = node->GetInChildren<SkeletonAnimation>(true);
    if (!figure) return SetEnabled(false);
    player = node->GetInChildren<PhotonControl>(true);
    node->MarkDrawnSeparately();  // otherwise `drawnAside` has no effect
    figure->drawnSize = size;
    Measure();
    rest = BodyX() - node->Position().x;
    constexpr std::string_view numbersStart = "spawnPointMonsterText";
    auto add = [&](Ref<Node> mark, float follows) {
        const bool hangsOverHead = mark->name == "Bar" || mark->name == numbersStart;
        marks.Add({mark, follows, hangsOverHead ? mark->LocalPosition().y : 0});
    };
    const float unitsOfParent = 1 / std::max(node->World().x.Length(), .01f);
    for (Node* mark : node->Children())
        if (mark != figure->node.Get()) add(mark, unitsOfParent);
    constexpr float movesWithFigure = 0;  // by itself, as the figure's child
    if (Ref<Node> numbers = figure->node->Find(numbersStart)) add(numbers, movesWithFigure);
}

// How far the figure's pictures reach to its left and right as it stands, in world units. Some monsters get their size
// only after their first frame.
void DrawnApart::Measure() {
    float scale = std::max(figure->node->World().x.Length(), .01f);
    if (scale == measuredScale) return;
    measuredScale = scale;
    if (width > 0 || !figure->State()) {
        left = right = width > 0 ? width / 2 : 1.1f;
        return;
    }
    if (edges.left == edges.right) edges = figure->State()->PictureEdges("shadow");
    float toWorld = .01f * scale * size;
    constexpr float body = .92f, least = .7f;  // hair and blades may reach over others
    left = std::max(-edges.left * toWorld * body, least);
    right = std::max(edges.right * toWorld * body, least);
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

// Pushes those apart who would cover each other, and keeps them off the buttons. Those who stay don't move. Players and
// their opponents keep the order in which they stand, so that friends see each fight in the same way. Companions make
// room for them.
struct DrawnApart::Places {
    static constexpr float gap = .25f;
    enum Kind { Friend, Companion, Opponent };
    enum Side { Left, Right };
    struct Stander {
        DrawnApart* who;
        Kind kind;
        Vec3 at;
        float left, right, key, x;  // how far it reaches; `key`: their order from left to right
        bool fixed;
        Vec2 limits{-1e9f, 1e9f};  // of x
    };
    struct Pair {  // may cover each other
        Stander *left, *right;
        float apart, part;  // how far apart they shall stand; the left one's part of the way to there
    };
    std::vector<Stander> all;
    std::vector<Pair> pairs;
    Box free;

    void Find() {
        free = FreeView();
        CollectStanders();
        ResizeCrowd();
        Sort();
        MoveCompanionsAcross();
        KeepFriendsBesideHero();
        LimitToView();
        CollectPairs();
        PushPairsApart();
        SetGoals();
    }

    void CollectStanders() {
        all.clear();
        auto ownCharacter = PlayerControllerParent::GetController();
        for (auto* one : All()) {
            one->isHero = ownCharacter && one->player == ownCharacter;
            if (!one->figure || one->figure->IsPlaying("Dying") || one->figure->IsPlaying("[Battle] Dying")) continue;
            Kind kind = Opponent;
            if (one->node->Tag() == "Pet") kind = Companion;
            if (ownCharacter && one->player && one->player->side == ownCharacter->side) kind = Friend;
            AddIfInView(*one, kind);
        }
    }

    void AddIfInView(DrawnApart& who, Kind kind) {
        constexpr float tips = .6f, wings = .6f, swings = .35f;
        bool fixed = who.stays || who.isHero, looksRight = who.figure->flipX;
        Vec3 at = who.node->Position();
        at.x = who.BodyX();
        who.Measure();
        float left = who.left, right = who.right;
        if (looksRight) std::swap(left, right);
        if (fixed) {  // others keep away from its blade, and from the wings behind it
            left += swings;
            right += swings;
            float& behind = looksRight ? left : right;
            behind += wings - swings;
        } else {
            left *= crowdSize;
            right *= crowdSize;
        }
        constexpr float comesSoon = 5;  // whoever is so near to the right edge already gets a place
        const bool isOutOfView = at.x + right + tips < free.left || at.x - left > free.right + comesSoon;
        if (isOutOfView) {
            who.pushed = false;
            return;
        }
        // The own side stands a little back from where it looks, and companions behind players. So opponents close to a
        // player are drawn in front of him; otherwise he would seem to strike at nothing.
        constexpr float back[] = {.3f, .5f, 0};  // by `Kind`
        constexpr float most[] = {.1f, 1, .1f};  // by `Kind`: each stands rather where it is drawn now
        float stays = std::clamp(who.aside, -most[kind], most[kind]);
        float key = at.x + stays + (looksRight ? -back[kind] : back[kind]);
        all.push_back({&who, kind, at, left, right, key, at.x, fixed});
    }

    // The more there are, the smaller all but the hero are drawn.
    void ResizeCrowd() {
        constexpr float smallest = .82f, slowly = .1f;
        float fixed = 0, others = .01f;
        for (auto& one : all) {
            float& sum = one.fixed ? fixed : others;
            sum += one.left + one.right + gap;
        }
        float fits = std::clamp((free.right - free.left - fixed) / (others / crowdSize), smallest, 1.f);
        crowdSize += (fits - crowdSize) * slowly;
    }

    void Sort() {
        std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.key < b.key; });
    }

    // If the hero's companions and opponents don't fit on one side of him, the companions next to him stand on the
    // other.
    void MoveCompanionsAcross() {
        auto found = std::find_if(all.begin(), all.end(), [](auto& one) { return one.fixed; });
        if (found == all.end()) return;
        const Stander& middle = *found;
        float room[] = {middle.x - middle.left - free.left, free.right - middle.x - middle.right};  // by `Side`
        for (auto& one : all)
            if (!one.fixed) room[SideOf(one, middle)] -= one.left + one.right;
        // on both sides, who stands next to the hero comes first
        for (std::size_t i = all.size(); i > 0; i--) MoveAcross(all[i - 1], middle, Left, room);
        for (auto& one : all) MoveAcross(one, middle, Right, room);
        Sort();
    }

    static Side SideOf(const Stander& one, const Stander& middle) { return one.key > middle.key ? Right : Left; }

    // Moves a companion from this side of `middle` to the other if there is more room. `room`: how much is free, by
    // side.
    static void MoveAcross(Stander& one, const Stander& middle, Side side, float (&room)[2]) {
        if (one.kind != Companion || SideOf(one, middle) != side) return;
        const Side other = side == Left ? Right : Left;
        const float wide = one.left + one.right;
        const float spare = one.who->crossed ? wide / 2 : 0;  // rather where it is drawn now
        const bool isCrowded = room[side] < spare;
        const bool isOtherSideBetter = room[other] + spare - wide > room[side];
        one.who->crossed = isCrowded && isOtherSideBetter;
        if (!one.who->crossed) return;
        room[side] += wide;
        room[other] -= wide;
        const float justBeside = other == Left ? -.01f : .01f;
        one.key = middle.key + justBeside;
        one.x = middle.x + justBeside;
    }

    // The companions between the hero and friends next to him stand behind them. Otherwise they would push the friends
    // far away.
    void KeepFriendsBesideHero() {
        constexpr float nearby = 5;
        auto hero = std::ranges::find_if(all, [](auto& one) { return one.who->isHero; });
        if (hero == all.end()) return;
        auto isApart = [x = hero->at.x](auto& one) { return one.kind == Opponent || std::abs(one.at.x - x) > nearby; };
        auto isFriend = [](auto& one) { return one.kind == Friend; };
        auto toLeft = std::make_reverse_iterator(hero);
        auto last = std::stable_partition(hero + 1, std::find_if(hero + 1, all.end(), isApart), isFriend);
        auto first = std::stable_partition(toLeft, std::find_if(toLeft, all.rend(), isApart), isFriend).base();
        // Friends on the hero's spot stay on the side where they are drawn. Otherwise they would run to the other one
        // with each step or turn.
        constexpr float spot = 1.5f;
        auto place = [x = hero->at.x](auto& one) {
            const bool isOnSpot = std::abs(one.at.x - x) < spot;
            return isOnSpot ? one.who->DrawnX() : one.at.x;
        };
        std::stable_sort(first, last, [&](auto& a, auto& b) { return place(a) < place(b); });
    }

    void LimitToView() {
        for (auto& one : all) {
            if (one.fixed) continue;
            Vec2& limits = one.limits;
            limits = {free.left + one.left, free.right - one.right};
            if (limits.x >= limits.y) limits.x = limits.y = (limits.x + limits.y) / 2;
        }
    }

    void CollectPairs() {
        constexpr std::size_t neighbours = 3;  // those further away are pushed by the ones between
        pairs.clear();
        for (std::size_t i = 0; i < all.size(); i++) {
            std::size_t end = pairs.size() + neighbours;
            for (std::size_t j = i + 1; j < all.size() && pairs.size() < end; j++) AddPair(all[i], all[j]);
        }
    }

    void AddPair(Stander& left, Stander& right) {
        constexpr float beside = 2, above = 3;  // who stands so much higher or lower may be nearer, or covers nobody
        float high = std::abs(left.at.y - right.at.y);
        if (high >= above || (left.fixed && right.fixed)) return;
        float part = .5f;
        if ((left.kind == Friend) != (right.kind == Friend)) {
            // Others make room for friends. Only an opponent who finds none between two of them pushes them apart.
            float friendsPart = left.kind == Companion || right.kind == Companion ? 0 : .1f;
            part = left.kind == Friend ? friendsPart : 1 - friendsPart;
        }
        if (left.fixed) part = 0;
        if (right.fixed) part = 1;
        pairs.push_back({&left, &right, (left.right + right.left + gap) * (high < beside ? 1 : .85f), part});
    }

    void PushPairsApart() {
        const int rounds = all.size() > many ? 12 : 60;  // a crowd has no room anyway, so a few are enough for it
        bool moved = true;
        for (int round = 0; round < rounds && moved; round++) {
            moved = false;
            for (auto& [left, right, apart, part] : pairs) {
                float missing = apart - (right->x - left->x);
                if (missing <= .01f) continue;
                moved = true;
                left->x -= missing * part;
                right->x += missing * (1 - part);
            }
            for (auto& one : all) one.x = std::min(std::max(one.x, one.limits.x), one.limits.y);
        }
    }

    void SetGoals() {
        constexpr float farthest = 9;
        // The skills lie along the lower edge; in fields with depth some stand as low as they are, and are drawn
        // above them.
        const bool hasSkills = bool(GeneratorParent::forestGenerator);
        const float skillsLeft = free.left + .72f * (free.right - free.left);
        const float skillsTop = free.bottom + .17f * (free.top - free.bottom);
        for (auto& one : all) {
            const bool isOverSkills = one.x + one.right > skillsLeft && one.at.y < skillsTop;
            one.who->liftGoal = hasSkills && !one.fixed && isOverSkills ? skillsTop - one.at.y : 0;
            const float aside = std::clamp(one.x - one.at.x, -farthest, farthest);
            one.who->pushed = !one.fixed && std::abs(aside) > .02f;
            one.who->place = one.at.x + aside;
        }
    }
};

void DrawnApart::FindPlaces() {
    static Places places;  // keeps its memory
    places.Find();
}

void DrawnApart::OnLateFrame() {
    static int pause = 0;  // frames until it looks again
    static float buttonsLeft = 0;
    const bool isFirst = this == All()[0];
    if (isFirst) {  // it finds the places of all
        buttonsLeft = FreeView().right;
        pause--;
        if (pause <= 0) {
            FindPlaces();
            pause = All().Count() > many ? 6 : 3;
        }
    }
    if (!figure) return;
    const float x = BodyX();
    const float sizeInCrowd = stays || isHero ? 1 : crowdSize;
    Fade(x, buttonsLeft);
    figure->drawnSize = size * sizeInCrowd;
    Glide(x);
    MoveMarks(x, sizeInCrowd);
}

void DrawnApart::Fade(float x, float buttonsLeft) {
    const bool hasFallen = figure->IsPlaying("Dying");
    if (hasFallen && !vanish) return;  // a boss lies there until the end, also if the players turn away from him
    // Who comes from behind the buttons is seen once he is beside them. A large boss is seen sooner: he would otherwise
    // vanish whenever a wing reaches there.
    constexpr float solidUntil = .3f;  // so much of it may be behind the buttons before it begins to fade
    const float fadeWidth = std::max(1.2f, (left + right) / 2);
    const float rightEdge = x + aside + (figure->flipX ? left : right);
    const float hidden = rightEdge - buttonsLeft;  // how much of it is behind the buttons
    const bool isAlwaysSeen = isHero || !GeneratorParent::forestGenerator;
    figure->drawnAlpha = isAlwaysSeen ? 1 : Clamp01(1 - (hidden - solidUntil) / fadeWidth);
    // Fallen monsters make room for the others. `fallen`: the seconds since then.
    constexpr float secondsToFall = .3f, secondsToVanish = .25f;
    fallen = hasFallen ? fallen + Time::delta : 0;
    figure->drawnAlpha *= Clamp01(1 - (fallen - secondsToFall) / secondsToVanish);
}

// Moves its picture towards its place.
void DrawnApart::Glide(float x) {
    constexpr float jump = 4;  // who gets so far in a frame was put there, and did not walk
    constexpr float rate = 12;
    constexpr float fastest = 7;  // world units a second: whoever changes sides with the hero walks there
    float walked = x - lastX;
    lastX = x;
    float most = fastest * Time::delta;
    if (pushed && std::abs(walked) < jump) {
        aside -= walked;           // its picture stays while it walks behind others
        most += std::abs(walked);  // otherwise it would fall behind while everybody runs
    }
    const float asideGoal = pushed ? place - x : 0;
    const float step = (asideGoal - aside) * Clamp01(rate * Time::delta);
    aside += std::clamp(step, -most, most);
    lift += (liftGoal - lift) * Clamp01(rate * Time::delta);
    if (std::abs(aside) < .01f) aside = 0;
    node->drawnAside = {aside, lift};
}

// Moves its bar, name and sparks along when it is thrown, and those over its head down when it is drawn smaller.
void DrawnApart::MoveMarks(float x, float small) {
    constexpr float unseen = .004f;
    const float nowThrown = x - node->Position().x - rest;
    const float moved = nowThrown - thrown, resized = small - hangsAt;
    if (std::abs(moved) < unseen && std::abs(resized) < unseen) return;
    thrown = nowThrown;
    hangsAt = small;
    for (auto& mark : marks) {
        if (!mark.node) continue;
        const Vec3 at = mark.node->LocalPosition();
        const bool hangsOverHead = mark.y > 0;
        mark.node->SetLocalPosition({at.x + moved * mark.follows, hangsOverHead ? mark.y * small : at.y, at.z});
    }
}
