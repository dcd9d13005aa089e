#include "engine/draw/Effects.h"

#include "engine/draw/Shapes.h"

namespace engine {

namespace {

const Color ink = Color::Hex(0x17323A), paper = Color::Hex(0xFFF6DC);
constexpr float turn = 6.2831853f, size = 160;  // size: units of a picture's side; 0,0 is its middle, and y goes down

float EaseOut(float t) { return 1 - (1 - t) * (1 - t); }  // fast at first
float Wave(float t) { return std::sin(t * turn); }
Vec2 PointOnCircle(float part, float radius) {
    return {std::cos(part * turn) * radius, std::sin(part * turn) * radius};
}

// Distance to a line that is `atA` and `atB` thick to each side at its ends.
float TaperedLine(Vec2 p, Vec2 a, Vec2 b, float atA, float atB) {
    Vec2 way = b - a, to = p - a;
    float length = way.x * way.x + way.y * way.y, f = length > 0 ? Clamp01((to.x * way.x + to.y * way.y) / length) : 0;
    return ((to - way * f).Length() - atA - (atB - atA) * f) * .9f;
}
// Turns `p` into the sector around angle 0, so that a ray drawn there appears `count` times. The first ray is at angle
// `first`, in turns.
Vec2 FoldIntoOneRay(Vec2 p, int count, float first = 0) {
    float sector = 1 / float(count), at = std::atan2(p.y, p.x) / turn - first;
    return PointOnCircle(at - sector * std::floor(at / sector + .5f), p.Length());
}
// Distance to an ellipse that is wider than tall: exact near its line, too small far away, which Fill allows.
float Ellipse(Vec2 p, float wide, float tall) {
    Vec2 q{p.x / wide, p.y / tall}, slope{q.x / wide, q.y / tall};
    float far = q.Length(), sure = std::max(std::fabs(far - 1) * std::min(wide, tall), 8.f);
    return Clamp((far - 1) * far / std::max(slope.Length(), 1e-4f), -sure, sure);
}
float Star(Vec2 p, float radius) {
    constexpr float upwards = -.25f;
    Vec2 tip{radius, 0}, inner = PointOnCircle(.1f, radius * .48f);  // the corner between two rays
    Vec2 past = tip + (inner - tip) * 3;  // beyond that corner, otherwise seams would show between the rays
    return shape::Polygon(FoldIntoOneRay(p, 5, upwards), {tip, past, {past.x, -past.y}});
}
float Drop(Vec2 p, Vec2 at, float radius, Vec2 tail) {
    return AnyOf(shape::Circle(p, at, radius), TaperedLine(p, at, at + tail, radius * .9f, 0));
}

constexpr float noOutline = 0;

struct Brush {
    Picture& picture;
    Color color;
    float progress;  // how much of the effect has passed, 0 to 1

    template <class Distance>
    void FillOutlinedShape(Distance distance, Color fill, float outlineWidth = 2.6f) const {
        auto field = [&](Vec2 p) { return distance(p - Vec2{size / 2, size / 2}); };
        if (outlineWidth > 0)
            Fill(
                picture, [&](Vec2 p) { return field(p) - outlineWidth; }, Faded(ink, fill.a));
        Fill(picture, field, Shade(Lighter(fill, .35f), fill));
    }
    void FillOutlinedShape(const std::function<float(Vec2)>& distance) const { FillOutlinedShape(distance, color); }
    // Draws light, which has no outline. `strength` returns for each point how bright it is, from 0 to 1.
    template <class Strength>
    void DrawLight(Strength strength, Color from, Color to) const {
        for (int y = 0; y < picture.height; y++)
            for (int x = 0; x < picture.width; x++) {
                Vec2 p = Vec2{float(x) + .5f, float(y) + .5f} * (1 / picture.pixelsPerUnit) - Vec2{size / 2, size / 2};
                if (float f = Clamp01(strength(p)); f > 0) picture.BlendRow(x, y, 1, Faded(Mix(from, to, f), f));
            }
    }
};

// --- Effects of hits: open in the middle, and soon over

void Flash(const Brush& brush) {
    float start = 14 + 40 * EaseOut(brush.progress), end = 38 + 38 * EaseOut(brush.progress);
    float shortEnd = start + (end - start) * .5f, thick = 9 * (1 - brush.progress) + 1;
    auto rays = [=](Vec2 p) {  // seven long ones, and a short one between each two
        return AnyOf(TaperedLine(FoldIntoOneRay(p, 7), {start, 0}, {end, 0}, thick, 0),
                     TaperedLine(FoldIntoOneRay(p, 7, .5f / 7), {start, 0}, {shortEnd, 0}, thick * .7f, 0));
    };
    brush.FillOutlinedShape(rays, Mix(paper, brush.color, .25f + brush.progress * .75f));
}
void Ring(const Brush& brush) {
    float radius = 18 + 54 * EaseOut(brush.progress), thick = 7 * (1 - brush.progress) + 1;
    brush.FillOutlinedShape([=](Vec2 p) { return EdgeOf(shape::Circle(p, {}, radius), thick); },
                            Mix(paper, brush.color, .3f + brush.progress * .7f));
}
void Slash(const Brush& brush) {                            // a crescent that runs down along its arc
    float middle = -.24f + .42f * EaseOut(brush.progress);  // as an angle, in turns
    float halfLength = .21f - .06f * brush.progress, thick = 15 * (1 - brush.progress * .7f);
    auto crescent = [=](Vec2 p) {
        Vec2 q = p - Vec2{14, 0};
        float along = (std::atan2(q.y, -q.x) / turn - middle) / halfLength;  // 0 in the middle, 1 and -1 at the ends
        return (std::fabs(q.Length() - 60) - thick * (1 - along * along)) * .8f;
    };
    brush.FillOutlinedShape(crescent, Mix(paper, brush.color, .2f + brush.progress * .6f));
}
void Blast(const Brush& brush) {  // a burst that opens into puffs
    float out = 12 + 44 * EaseOut(brush.progress), small = 1 - brush.progress * .8f;
    bool isClosed = brush.progress < .2f;
    auto puffs = [=](Vec2 p) {
        float distance = isClosed ? shape::Circle(p, {}, 26) : noShape;
        for (int i = 0; i < 8; i++) {
            Vec2 middle = PointOnCircle(float(i) / 8 + .03f, out + 5.f * float(i % 2));
            distance = AnyOf(distance, shape::Circle(p, middle, (15 + 4.f * float(i * 3 % 4)) * small));
        }
        return distance;
    };
    auto flames = [=](Vec2 p) { return puffs(p) + 8 + 8 * brush.progress; };  // inside the puffs
    brush.FillOutlinedShape(puffs, Mix(brush.color, Color::Hex(0x8B9699), brush.progress * brush.progress));
    if (brush.progress < .55f) brush.FillOutlinedShape(flames, paper, noOutline);
}
void Lightning(const Brush& brush) {
    static constexpr Vec2 way[] = {{6, -76}, {-14, -44}, {12, -30}, {-12, 6}, {12, 16}, {-4, 62}};
    static constexpr float width[] = {0, 1, 1, 1, 1, 0};  // it ends in points
    float partsReached = Clamp01(brush.progress * 3) * 5, thick = 7 * (1 - brush.progress) + 1;
    bool hasBranch = brush.progress >= .4f;
    auto bolt = [=](Vec2 p) {
        float distance = noShape;
        for (int i = 0; i < 5 && float(i) < partsReached; i++)
            distance = AnyOf(distance, TaperedLine(p, way[i], way[i + 1], thick * width[i], thick * width[i + 1]));
        return hasBranch ? AnyOf(distance, TaperedLine(p, {12, -30}, {40, -8}, thick * .6f, 0)) : distance;
    };
    brush.FillOutlinedShape(bolt, Mix(paper, brush.color, .4f + .6f * brush.progress));
}
void Sparks(const Brush& brush) {
    float fallen = 44 * brush.progress * brush.progress + 14;  // faster and faster
    float length = 24 * (1 - brush.progress * .6f), thick = 6 * (1 - brush.progress) + 1;
    auto sparks = [=](Vec2 p) {
        float distance = noShape;
        for (int i = 0; i < 9; i++) {
            Vec2 way = PointOnCircle((float(i) + .5f) / 18 + .5f, 1);              // in the upper half of a circle
            float far = (36 + 10.f * float(i * 5 % 4)) * EaseOut(brush.progress);  // some fly further than others
            Vec2 head = way * (far + 16) + Vec2{0, fallen};
            distance = AnyOf(distance, TaperedLine(p, head, head - way * length, thick, 0));
        }
        return distance;
    };
    brush.FillOutlinedShape(sparks, Mix(paper, brush.color, .3f + .7f * brush.progress), 2);
}

// --- Missiles, smoke, ice and water

void Bolt(const Brush& brush) {  // a missile that flies to the left
    float flicker = 5 * Wave(brush.progress);
    auto body = [=](Vec2 p) {
        return AnyOf(Drop(p, {-30, 0}, 19, {78 + flicker, 0}), TaperedLine(p, {-26, -9}, {36 - flicker, -20}, 7, 0),
                     TaperedLine(p, {-26, 9}, {30 + flicker, 20}, 7, 0));
    };
    brush.FillOutlinedShape(body, brush.color);
    brush.FillOutlinedShape([=](Vec2 p) { return Drop(p, {-32, 0}, 10, {34 - flicker, 0}); }, paper, noOutline);
}
void Moon(const Brush& brush) {  // a blade of light, flying to the left
    auto crescent = [=](Vec2 p) {
        return Without(shape::Circle(p, {18, 0}, 66), shape::Circle(p, {42 + 3 * Wave(brush.progress), 0}, 62));
    };
    brush.FillOutlinedShape(crescent, brush.color);
    brush.FillOutlinedShape([=](Vec2 p) { return crescent(p) + 7; }, paper, noOutline);
}
void Smoke(const Brush& brush) {
    float out = EaseOut(brush.progress), small = 1 - brush.progress * .8f;
    auto puffs = [=](Vec2 p) {
        float distance = noShape;
        for (int i = 0; i < 7; i++) {
            float side = (float(i) - 3) / 3;  // from -1, left, to 1, right
            float radius = (13 + 4.f * float(i * 3 % 4)) * small;
            Vec2 at{side * (24 + 36 * out), 76 - radius - (8 + 26 * (1 - side * side)) * out};
            distance = AnyOf(distance, shape::Circle(p, at, radius));
        }
        return distance;
    };
    brush.FillOutlinedShape(puffs, brush.color, 2);
}
void Frost(const Brush& brush) {  // ice that grows from the ground, at y = 78, and stays
    float grown = EaseOut(Clamp01(brush.progress * 1.6f));
    static constexpr float places[] = {-42, 42, -24, 26, -54, 54}, heights[] = {88, 78, 54, 62, 36, 42};
    for (int i = 0; i < 6; i++) {
        float x = places[i];
        float tall = heights[i] * grown;
        float wide = 7 + tall * .08f;
        float lean = x * .2f;
        std::vector<Vec2> shard{{x - wide, 78},
                                {x - wide * .9f + lean, 78 - tall * .7f},
                                {x + lean * 1.6f, 78 - tall},
                                {x + wide * .9f + lean, 78 - tall * .6f},
                                {x + wide, 78}};
        brush.FillOutlinedShape([&](Vec2 p) { return shape::Polygon(p, shard); }, Faded(brush.color, .88f), 2);
        brush.FillOutlinedShape(
            [&](Vec2 p) {
                return TaperedLine(p, {x - wide * .3f, 70}, {x + lean, 78 - tall * .8f}, 1.8f, .4f);
            },
            Faded(White, .8f), noOutline);
    }
}
void Drops(const Brush& brush) {
    float far = 16 + 56 * EaseOut(brush.progress), small = 1 - brush.progress * .6f;
    float fallen = 26 + 60 * brush.progress * brush.progress;  // faster and faster
    auto drops = [=](Vec2 p) {
        float distance = noShape;
        for (int i = 0; i < 7; i++) {
            float side = (float(i) - 3) / 3;                   // from -1, left, to 1, right
            Vec2 way{side * .9f, -1 + .4f * std::fabs(side)};  // upwards, and to its side
            Vec2 at = way * far + Vec2{0, fallen};
            distance = AnyOf(distance, Drop(p, at, (8 + 3.f * float(i % 3)) * small, way * -20));
        }
        return distance;
    };
    brush.FillOutlinedShape(drops, brush.color);
}
void Bubbles(const Brush& brush) {
    for (int i = 0; i < 5; i++) {
        float risen = std::fmod(brush.progress + float(i) * .2f, 1.f);
        bool bursts = risen > .9f;
        float radius = 5 + 9 * EaseOut(risen) * (bursts ? .4f : 1.f);
        Vec2 at{(float(i * 3 % 5) - 2) * 19 + 5 * Wave(risen), 56 - 112 * risen};
        brush.FillOutlinedShape([=](Vec2 p) { return shape::Circle(p, at, radius); }, brush.color);
        brush.FillOutlinedShape(
            [=](Vec2 p) {
                return shape::Circle(p, at - Vec2{radius, radius} * .3f, radius * .28f);
            },
            White, noOutline);
    }
}

// --- Effects of strong skills: blades, broken ground, light from below

float Sword(Vec2 p, float size) {  // drawn with its point down
    Vec2 q = p * (1 / size);
    float blade = shape::Polygon(q, {{0, 70}, {-10, 52}, {-9, -18}, {9, -18}, {10, 52}});
    return AnyOf(blade, shape::Box(q, {0, -21}, {20, 4}, 3), shape::Line(q, {0, -24}, {0, -42}, 7)) * size;
}
void Blade(const Brush& brush) {  // a sword that flies point first, with light behind it
    brush.DrawLight(
        [](Vec2 p) { return .8f * Clamp01(1 - std::fabs(p.x) / 12) * Clamp01((p.y + 80) / 50) * Clamp01(-p.y / 20); },
        brush.color, paper);
    brush.FillOutlinedShape([](Vec2 p) { return Sword(p, 1); }, Mix(paper, brush.color, .45f));
    brush.FillOutlinedShape([](Vec2 p) { return shape::Line(p, {0, -12}, {0, 54}, 3); }, Faded(White, .8f), noOutline);
}
void Blades(const Brush& brush) {  // three falling swords
    for (float x : {-38.f, 38.f, 0.f})
        brush.FillOutlinedShape(
            [=](Vec2 p) {
                return Sword(p - Vec2{x, std::fabs(x) * .7f - 10}, .82f);
            },
            Mix(paper, brush.color, .5f));
}
void BladeFan(const Brush& brush) {  // five swords, spread like fingers
    for (int i : {-2, 2, -1, 1, 0}) {
        float at = float(i) * .1f, c = std::cos(at * turn), s = std::sin(at * turn);
        auto turned = [=](Vec2 p) { return Vec2{c * p.x + s * p.y, s * p.x - c * p.y}; };
        brush.FillOutlinedShape(
            [=](Vec2 p) {
                return Sword(turned(p - Vec2{0, 46}) - Vec2{0, 46}, .8f);
            },
            Mix(paper, brush.color, .5f));
    }
}
void Quake(const Brush& brush) {  // splinters of ground leap up, highest in the middle
    float up = std::sin(std::min(brush.progress * 1.15f, 1.f) * turn / 2);
    for (int i : {-3, 3, -2, 2, -1, 1, 0}) {
        float x = float(i) * 18, tall = (112 - 26 * std::fabs(float(i))) * up + 4, lean = float(i) * 5;
        std::vector<Vec2> rock{
            {x - 15, 82}, {x - 9 + lean * .6f, 80 - tall * .7f}, {x + lean, 80 - tall}, {x + 15, 82}};
        brush.FillOutlinedShape([&](Vec2 p) { return shape::Polygon(p, rock); },
                                i % 2 ? Darker(brush.color, .12f) : brush.color);
    }
}
void Pillar(const Brush& brush) {  // a beam out of the ground
    float half = 30 * std::sqrt(1 - brush.progress) + 2, high = -76 + 40 * brush.progress * brush.progress;
    brush.FillOutlinedShape(
        [=](Vec2 p) {
            return shape::Polygon(
                p, {{-half, 80}, {-half * .8f, high + 34}, {0, high}, {half * .8f, high + 34}, {half, 80}});
        },
        Faded(brush.color, .9f));
    brush.FillOutlinedShape(
        [=](Vec2 p) {
            return shape::Polygon(p, {{-half * .5f, 80}, {0, high + 26}, {half * .5f, 80}});
        },
        Faded(paper, .95f), noOutline);
}
void Speed(const Brush& brush) {  // streaks behind something that rushes to the left
    for (int i = 0; i < 6; i++) {
        float f = std::fmod(brush.progress + float(i) * .37f, 1.f), y = (float(i) - 2.5f) * 24, x = -60 + 90 * f;
        brush.FillOutlinedShape(
            [=](Vec2 p) {
                return TaperedLine(p, {x, y}, {x + 54 * (1 - f * .5f), y}, 4.5f * (1 - f), 0);
            },
            Mix(paper, brush.color, .3f), 1.6f);
    }
}
void StraightSlash(const Brush& brush) {  // one straight stroke through everything
    float reach = 75 * EaseOut(std::min(brush.progress * 2.2f, 1.f)), thick = 10 * (1 - brush.progress) + .5f;
    auto stroke = [=](Vec2 p) {
        return AnyOf(TaperedLine(p, {0, 0}, {-reach, 0}, thick, 0), TaperedLine(p, {0, 0}, {reach, 0}, thick, 0));
    };
    brush.FillOutlinedShape(stroke, brush.color, 3);
    brush.FillOutlinedShape([=](Vec2 p) { return stroke(p) + thick * .45f; }, paper, noOutline);
}

// --- Over, under and around a character

void Stars(const Brush& brush) {  // three stars that circle around a head
    for (bool drawsFarSide : {true, false})
        for (int i = 0; i < 3; i++) {
            Vec2 at = PointOnCircle(brush.progress / 3 + float(i) / 3, 1);
            bool isFar = at.y < 0;
            if (isFar != drawsFarSide) continue;
            brush.FillOutlinedShape(
                [=](Vec2 p) {
                    return Star(p - Vec2{at.x * 52, at.y * 15}, 19 + 5 * at.y);
                },
                brush.color);
        }
}
void Mark(const Brush& brush) {  // an exclamation mark
    Vec2 up{0, -4 * Wave(brush.progress)};
    brush.FillOutlinedShape(
        [=](Vec2 p) {
            return AnyOf(TaperedLine(p - up, {0, -46}, {0, 14}, 13, 7), shape::Circle(p - up, {0, 42}, 11));
        },
        brush.color, 4);
}
void Title(const Brush& brush) {  // a ribbon with a star, over the head of a character with a title
    Vec2 up{0, -3 * Wave(brush.progress)};
    auto ribbon = [=](Vec2 q) {
        Vec2 p = Mirrored(q - up, 0);
        return Without(AnyOf(shape::Box(p, {0, 0}, {52, 15}, 3), shape::Box(p, {60, 8}, {14, 13}, 1)),
                       shape::Polygon(p, {{66, 8}, {78, -8}, {78, 24}}));
    };
    brush.FillOutlinedShape(ribbon, brush.color, 3);
    brush.FillOutlinedShape([=](Vec2 p) { return Star(p - up, 20); }, paper, 2.4f);
}
void Question(const Brush& brush) {
    Vec2 up{0, -4 * Wave(brush.progress)};
    brush.FillOutlinedShape(
        [=](Vec2 q) {
            Vec2 p = q - up, hook = p - Vec2{0, -26};
            float bow = Within(EdgeOf(shape::Circle(hook, {}, 24), 8), AnyOf(RightOf(hook, 0), Above(hook, 0)));
            return AnyOf(bow, shape::Line(p, {0, -2}, {0, 14}, 16), shape::Circle(p, {0, 42}, 10));
        },
        brush.color, 4);
}
void SweatDrops(const Brush& brush) {  // they fall on both sides of a head, by turns
    for (float side : {-1.f, 1.f}) {
        float f = std::fmod(brush.progress + (side > 0 ? .5f : 0), 1.f);
        Vec2 at{side * (34 + 16 * f), -10 + 44 * f * f};
        brush.FillOutlinedShape(
            [=](Vec2 p) {
                return Drop(p, at, 12 * (1 - f * .5f), {-side * 12, -24});
            },
            brush.color, 3);
    }
}
void FootRing(const Brush& brush) {  // lies on the ground; four sparks run along it
    brush.FillOutlinedShape(
        [=](Vec2 p) {
            return EdgeOf(Ellipse(p - Vec2{0, 56}, 66, 17), 2.2f) - .8f * Wave(brush.progress);
        },
        brush.color, 1.6f);
    for (int i = 0; i < 4; i++) {
        Vec2 at = PointOnCircle(brush.progress / 4 + float(i) / 4, 1);
        brush.FillOutlinedShape(
            [=](Vec2 p) { return std::fabs(p.x - at.x * 66) * .6f + std::fabs(p.y - 56 - at.y * 17) - 6; }, paper,
            1.6f);
    }
}
void Aura(const Brush& brush) {  // wisps that rise at both sides, over a glow on the ground
    brush.DrawLight([&](Vec2 p) { return .8f - std::fabs(Ellipse(p - Vec2{0, 66}, 62, 12)) / 10; }, brush.color, paper);
    for (int i = 0; i < 8; i++) {
        float side = i % 2 ? 1 : -1, f = std::fmod(brush.progress + float(i) / 8 + float(i / 2 % 2) * .3f, 1.f),
              small = Clamp01(5 * f) * (1 - f * .7f);
        Vec2 at{side * (58 - 18 * f + 5 * Wave(f * 1.5f + float(i) * .2f)), 62 - 122 * f};
        auto wisp = [=](Vec2 p) { return Drop(p, at, 10 * small, {-side * 5 * small, -30 * small}); };
        brush.FillOutlinedShape(wisp, Faded(brush.color, .9f - f * .6f), noOutline);
        brush.FillOutlinedShape([=](Vec2 p) { return wisp(p) + 4 * small; }, Faded(paper, .8f - f * .6f), noOutline);
    }
}
void Rise(const Brush& brush) {  // light and stars that go up, as at a new level
    float fade = std::min(1.f, 3 * (1 - brush.progress));
    brush.DrawLight(
        [&](Vec2 p) {
            return fade * .8f * Clamp01(1 - std::fabs(std::fabs(p.x) - 50) / 14) *
                   Clamp01((p.y + 150 * brush.progress) / 60) * Clamp01((80 - std::fabs(p.y)) / 20);
        },
        brush.color, paper);
    for (int i = 0; i < 6; i++) {
        Vec2 at{(float(i) - 2.5f) * 25, 70 - 130 * EaseOut(brush.progress) + 12.f * float(i * 5 % 7)};
        brush.FillOutlinedShape([=](Vec2 p) { return Star(p - at, 13 * fade); }, Lighter(brush.color, .3f), 2);
    }
}

// --- Light for smiths, rewards and gates

void Glow(const Brush& brush) {
    float reach = 66 + 8 * Wave(brush.progress);
    brush.DrawLight(
        [=](Vec2 p) {
            float f = Clamp01(1 - p.Length() / reach);
            return f * f * 1.1f;
        },
        brush.color, paper);
}
void Rays(const Brush& brush) {
    float comes = 5 * brush.progress + .2f, goes = 4 * (1 - brush.progress) + .1f;  // quickly, and more slowly
    float strong = std::min({1.f, comes, goes}), reach = 50 + 28 * EaseOut(brush.progress);
    brush.DrawLight(
        [=](Vec2 p) {
            Vec2 q = FoldIntoOneRay(p, 9, brush.progress / 9);
            float far = q.x / reach, ray = Clamp01(1.2f - std::fabs(q.y) / (2 + q.x * .16f));
            return strong * Clamp01(1 - far) * std::max(ray, 1.3f - 3 * far);
        },
        brush.color, paper);
}
void Cheer(const Brush& brush) {
    float far = 14 + 50 * EaseOut(brush.progress), small = std::min(1.f, 2.4f * (1 - brush.progress));
    for (int i = 0; i < 7; i++)
        brush.FillOutlinedShape([=](Vec2 p) { return Star(p - PointOnCircle(float(i) / 7 - .25f, far), 17 * small); },
                                brush.color);
}
void Card(const Brush& brush) {  // turns over: both sides have a star, but in each other's colours
    float wide = 44 * std::cos(brush.progress * turn), half = std::max(std::fabs(wide), 2.f);
    bool showsFront = wide > 0;
    auto inset = [=](float in) {
        return [=](Vec2 p) { return shape::Box(p, {}, {std::max(half - in, .5f), 62 - in}, std::min(8.f, half - in)); };
    };
    brush.FillOutlinedShape(inset(0), Color::Hex(0xF2BC3D));
    if (half < 12) return;  // seen from the side
    brush.FillOutlinedShape(inset(5), showsFront ? brush.color : Color::Hex(0xF3E6C8), noOutline);
    brush.FillOutlinedShape(
        [=](Vec2 p) {
            return Star({p.x * 44 / half, p.y}, 24) * half / 44;
        },
        showsFront ? paper : brush.color, noOutline);
}
void Whirl(const Brush& brush) {  // rings above each other, the widest on top
    for (int i = 6; i >= 0; i--) {
        float high = float(i) / 6, wide = 12 + 46 * high;
        Vec2 at{9 * Wave(brush.progress + high) * (.4f + high), 70 - 124 * high};
        brush.FillOutlinedShape([=](Vec2 p) { return EdgeOf(Ellipse(p - at, wide, wide * .24f), 3.4f); },
                                Mix(brush.color, paper, .5f + .4f * Wave(brush.progress + high * .5f)), 2);
    }
}
void Portal(const Brush& brush) {
    auto spirals = [=](Vec2 p) {
        Vec2 q{p.x / 56, p.y / 72};
        float far = q.Length();
        float arms =
            .5f + .5f * std::sin(3 * std::atan2(q.y, q.x) + 9 * far - brush.progress * turn);  // three, turning
        return far > 1 ? 0 : Clamp01((1 - far) * 7) * (.55f + .45f * arms * far + .4f * Clamp01(.5f - far));
    };
    brush.DrawLight(spirals, brush.color, paper);
    brush.FillOutlinedShape([](Vec2 p) { return EdgeOf(Ellipse(p, 58, 73), 2.6f); }, Lighter(brush.color, .3f));
}

const std::map<std::string, void (*)(const Brush&), std::less<>> painters{
    {"flash", Flash},       {"ring", Ring},        {"slash", Slash},       {"blast", Blast},  {"lightning", Lightning},
    {"sparks", Sparks},     {"bolt", Bolt},        {"moon", Moon},         {"smoke", Smoke},  {"frost", Frost},
    {"drops", Drops},       {"bubbles", Bubbles},  {"stars", Stars},       {"mark", Mark},    {"title", Title},
    {"question", Question}, {"tired", SweatDrops}, {"footring", FootRing}, {"aura", Aura},    {"rise", Rise},
    {"glow", Glow},         {"rays", Rays},        {"cheer", Cheer},       {"card", Card},    {"whirl", Whirl},
    {"portal", Portal},     {"blade", Blade},      {"blades", Blades},     {"fan", BladeFan}, {"quake", Quake},
    {"pillar", Pillar},     {"speed", Speed},      {"cut", StraightSlash}};

}  // namespace

void Effect::Paint(engine::Picture& picture, float progress) const {
    auto painter = painters.find(kind);
    float before = picture.pixelsPerUnit;
    picture.pixelsPerUnit = float(picture.width) / size;
    if (painter != painters.end()) painter->second({picture, color, progress});
    picture.pixelsPerUnit = before;
}

Sprite Effect::Picture(int index) const {
    if (!painters.contains(kind) || index < 0 || index >= count) return {};
    int different = std::min(count, 12);  // a long series shows each picture several times
    int step = index * different / count;
    float withinStep = loops ? 0 : .4f;  // what does not loop is shown near the middle of each step, never at its end
    float t = (float(step) + withinStep) / float(different);
    auto info = std::make_unique<SpriteInfo>();
    info->name = kind + std::to_string(Pack(color)) + "_" + std::to_string(ToInt(t * 1000));
    info->size = {size, size};
    info->draw = [effect = *this, t] {
        constexpr float detail = 1.25f;
        engine::Picture picture(int(size * detail), int(size * detail));
        effect.Paint(picture, t);
        return picture;
    };
    return Sprites::Make(std::move(info));
}

}  // namespace engine
