#include "engine/draw/Scenery.h"

#include <algorithm>

namespace engine {

struct RandomGenerator {
    std::uint32_t seed;
    float operator()() { return float((seed = seed * 1664525u + 1013904223u) >> 8) / float(1 << 24); }
};

// A landscape in layers: sky, hills that fade with distance, a castle or trees, the ground.
void DrawLandscape(Picture& picture, std::string_view name, const Land* land, const Stand& draw) {
    // Never destroyed, so that it can be used until the program has ended.
    static const auto& woods = *new std::vector<std::string>{"tree", "tree", "pine"};
    const std::vector<std::string>& things = land ? land->things : woods;
    std::uint32_t seed = 2166136261u;
    for (char c : name) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
    RandomGenerator roll{seed ^= seed >> 15};
    struct Palette {
        std::uint32_t high, low, hill, ground;
    };
    static constexpr Palette moods[] = {{0x3E8FB0, 0xFBE3B0, 0x4C9A8A, 0x2F6B4F},
                                        {0x2B5876, 0xF7B27A, 0x55718C, 0x2C4A52},
                                        {0x15323F, 0x4E8C8C, 0x2A5F66, 0x143C40},
                                        {0x7FB7D6, 0xFFF4D2, 0x7DB37A, 0x4F8A4A},
                                        {0x463A6B, 0xE99A8E, 0x5C4F86, 0x2E2B52}};
    std::size_t pick = seed / 7 % 5;
    constexpr const char* hours[] = {"morning", "dusk", "night", "day", "evening"};  // a name can say the time of day
    for (std::size_t i = 0; i < 5; i++)
        if (name.find(hours[i]) != name.npos) pick = i;
    const Palette& mood = moods[pick];
    Color high = Color::Hex(mood.high), low = Color::Hex(mood.low), hill = Color::Hex(mood.hill),
          ground = Color::Hex(mood.ground);
    if (land) high = land->high, low = land->low, hill = land->far, ground = land->near;
    int w = picture.width, h = picture.height;
    float sunX = (.2f + .6f * roll()) * float(w), sunY = (.18f + .2f * roll()) * float(h), sun = float(h) * .07f;
    std::vector<float> glow(std::size_t(w), 0);
    for (int y = 0; y < h; y++) {
        for (int x = 0; x < w; x++)
            glow[std::size_t(x)] =
                std::exp(-((Vec2{float(x), float(y)} - Vec2{sunX, sunY}).Length() - sun) / (sun * 1.6f));
        Color row = Mix(high, low, Clamp01(float(y) / float(h) * 1.5f));
        std::uint32_t* to = &picture.At(0, y);  // a loop of its own, so that the compiler vectorises it
        for (int x = 0; x < w; x++) to[x] = Pack(Mix(row, Color::Hex(0xFFF6DC), Clamp01(glow[std::size_t(x)]) * .85f));
    }
    for (int cloud = 0; cloud < 6; cloud++) {
        Vec2 at{roll() * float(w), (.06f + .3f * roll()) * float(h)};
        float size = (.6f + roll()) * float(h) * .05f;
        auto puff = [&](Vec2 p) {
            float d = 1e9f;
            for (int i = -2; i <= 2; i++)
                d = std::min(d, shape::Circle(p, at + Vec2{float(i) * size, float(i * i) * size * .16f},
                                              size * (1.1f - .22f * std::fabs(float(i)))));
            return std::max(d, p.y - at.y - size * .55f);
        };
        Fill(picture, puff, Shade(Faded(White, .6f), Faded(Lighter(low, .5f), 0)), 3, int(at.x - size * 4),
             int(at.y - size * 2), int(at.x + size * 4), int(at.y + size));
    }
    bool isStage = name.starts_with("stand_");  // somebody is shown on it, so its foreground is an open meadow
    for (int layer = 0; layer < 4; layer++) {
        bool isMeadow = isStage && layer == 3;
        float depth = float(layer) / 3, base = float(h) * (isMeadow ? .62f : .50f + .15f * float(layer)),
              rise = float(h) * (isMeadow ? .012f : .13f - .02f * float(layer));
        Color color = Mix(Mix(low, hill, .45f + .55f * depth), ground, depth * depth);
        float phase[4], rate[4];
        for (int i = 0; i < 4; i++)
            phase[i] = roll() * 6.28f,
            rate[i] = (.7f + 1.5f * float(i) + .8f * roll()) * 6.28f / float(w) * (1 + depth * .5f);
        auto top = [&](float x) {
            float y = base;
            for (int i = 0; i < 4; i++) y -= rise * std::sin(x * rate[i] + phase[i]) / float(1 + i);
            return y;
        };
        if (layer == 1) {  // a castle far off
            float x = (.25f + .5f * roll()) * float(w), y = top(x), u = float(h) * .022f;
            Color stone = Mix(color, low, .25f);
            for (int i = -2; i <= 2; i++) {
                float tall = u * (i == 0 ? 9.f : i % 2 ? 6.5f : 4.5f), at = x + float(i) * u * 1.9f;
                int left = int(at - u * 2), top = int(y - tall - u * 3), right = int(at + u * 2),
                    bottom = int(y + u * 9);
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return shape::Box(p, {at, y - tall / 2 + u * 4}, {u * .8f, tall / 2 + u * 4});  // into the hill
                    },
                    stone, 1, left, top, right, bottom);
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return shape::Polygon(
                            p, {{at - u * 1.1f, y - tall + u}, {at + u * 1.1f, y - tall + u}, {at, y - tall - u * 2}});
                    },
                    Darker(stone, .25f), 1, left, top, right, bottom);
            }
        }
        if (layer > 1 && !isMeadow)  // things like trees, on the nearer hills
            for (int i = 0; i < 10 + layer * 4; i++) {
                float x = roll() * float(w), u = float(h) * (.018f + .014f * float(layer - 1)) * (.7f + .6f * roll());
                const std::string& thing = things[std::size_t(roll() * roll() * float(things.size()))];
                draw(thing, {x, top(x) + u * .5f}, u * 4, color, land ? .5f : .7f);
            }
        std::vector<std::uint32_t> deep;  // colour of the ground by its depth in pixels
        for (int y = 0; y < h; y++)
            deep.push_back(
                Pack(y < 3 ? Lighter(color, .25f)
                           : Mix(Lighter(color, .08f), Darker(color, .22f), Clamp01(float(y) / (float(h) * .22f)))));
        std::vector<int> from;
        for (int x = 0; x < w; x++) from.push_back(std::max(0, int(top(float(x)))));
        for (int y = *std::min_element(from.begin(), from.end()); y < h; y++)
            for (int x = 0; x < w; x++)
                if (int down = y - from[std::size_t(x)]; down >= 0) picture.At(x, y) = deep[std::size_t(down)];
    }
}

void DrawWindowFoot(Picture& picture, Color color, const Stand& draw) {
    RandomGenerator roll{5};
    float w = float(picture.width), h = float(picture.height);
    const Color light = Color::Hex(0xFFD66B);
    for (int layer = 0; layer < 3; layer++) {
        Color hill = Darker(color, .14f * float(layer));
        auto top = [&](float x) {
            float bend = float(layer) * 2.3f + 1;
            return h * (.52f + .17f * float(layer)) -
                   h * .09f * (std::sin(x * .0062f + bend) + .5f * std::sin(x * .0151f + bend * 2));
        };
        if (layer == 0) draw("spires", {w * .2f, top(w * .2f) + 8}, h * .5f, hill, .84f);
        for (int i = 0; layer && i < 13; i++) {
            float x = w * (float(i) + .2f + .6f * roll()) / 13,
                  size = h * (.24f + .1f * roll()) * (layer == 1 ? 1 : 1.35f);
            bool isLantern = (i + layer) % 4 == 1;
            if (isLantern)  // its light
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return shape::Circle(p, {x + size * .2f, top(x) - size * .55f}, 9);
                    },
                    Faded(light, .35f), 34, int(x - size), int(top(x) - size * 1.4f), int(x + size * 1.4f),
                    int(top(x)));
            draw(isLantern ? "lantern" : i % 3 ? "pine" : "tree", {x, top(x) + 4}, size, hill, isLantern ? .1f : .8f);
        }
        for (int x = 0; x < picture.width; x++)
            for (int y = int(top(float(x))); y < picture.height; y++)
                picture.At(x, y) = Pack(y < int(top(float(x))) + 2 ? Lighter(hill, .15f) : hill);
    }
    for (auto& pixel : picture.pixels) {  // faint, so that words over it stay easy to read
        std::uint32_t faint = 0;
        for (int shift = 0; shift < 32; shift += 8) faint |= (pixel >> shift & 255) * 125 / 255 << shift;
        pixel = faint;
    }
}

// --- Tiles of a stage's layers; characters walk `feet` units below the middle

void DrawLandscapeLayer(Picture& picture, std::string_view layer, const Land& land, std::uint32_t seed,
                        const Stand& draw) {
    constexpr float feet = 270;
    RandomGenerator roll{seed};
    float w = float(picture.width) / picture.pixelsPerUnit, h = float(picture.height) / picture.pixelsPerUnit,
          middle = h - layerPivotHeight;
    int wide = picture.width, tall = picture.height;
    // The heights of a ridge whose left and right ends meet, as tiles stand side by side.
    auto ridge = [&](float base, float rise, float finest) {
        std::vector<float> top(std::size_t(wide), base);
        for (float rate = 1; rate <= finest; rate += 1 + float(int(rate) / 2)) {
            float phase = roll() * 6.2832f;
            for (int x = 0; x < wide; x++)
                top[std::size_t(x)] -= rise / rate * std::sin(6.2832f * rate * float(x) / float(wide) + phase);
        }
        return top;
    };
    // Fills the picture below the line `top`, from `light` down to `deep`, with a bright upper edge.
    auto below = [&](const std::vector<float>& top, Color light, Color deep, float depth) {
        std::vector<std::uint32_t> colors;
        for (int y = 0; y < tall; y++)
            colors.push_back(Pack(y < 3 ? Lighter(light, .2f)
                                        : Mix(light, deep, Clamp01(float(y) / picture.pixelsPerUnit / depth))));
        for (int y = 0; y < tall; y++)
            for (int x = 0; x < wide; x++)
                if (int down = y - int(top[std::size_t(x)] * picture.pixelsPerUnit); down >= 0)
                    picture.At(x, y) = colors[std::size_t(down)];
    };
    auto at = [&](const std::vector<float>& top, float x) {
        return top[std::size_t(x * picture.pixelsPerUnit) % top.size()];
    };
    auto scatter = [&](const std::vector<float>& top, int count, float size, float pale, Color haze) {
        for (int i = 0; i < count; i++) {
            float x = w * (float(i) + .15f + .7f * roll()) / float(count), big = size * (.75f + .5f * roll());
            const std::string& thing = land.things[std::size_t(roll() * roll() * float(land.things.size()))];
            for (float side : {0.f, x < big ? w : -w})  // a thing that crosses an edge is drawn at both edges
                if (x + side > -big && x + side < w + big)
                    draw(thing, {x + side, at(top, x) + size * .05f}, big, haze, pale);
        }
    };

    if (layer == "back") {
        for (int y = 0; y < tall; y++) {
            std::uint32_t row = Pack(Mix(land.high, land.low, Clamp01(float(y) / float(tall) * 1.6f)));
            std::fill_n(&picture.At(0, y), wide, row);
        }
        for (int i = 0; i < 5; i++) {
            Vec2 cloud{w * (.12f + .19f * float(i)), h * (.1f + .22f * roll())};
            float size = 40 + 45 * roll();
            if (land.underground) continue;
            auto puff = [&](Vec2 p) {
                float d = 1e9f;
                for (int k = -2; k <= 2; k++)
                    d = std::min(d, shape::Circle(p, cloud + Vec2{float(k) * size, float(k * k) * size * .16f},
                                                  size * (1.1f - .22f * std::fabs(float(k)))));
                return std::max(d, p.y - cloud.y - size * .55f);
            };
            auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
            Fill(picture, puff, Faded(Lighter(land.low, .5f), .6f), 2, pixel(cloud.x - size * 4),
                 pixel(cloud.y - size * 2), pixel(cloud.x + size * 4), pixel(cloud.y + size));
        }
        Color far = Mix(land.far, land.low, .6f);
        below(ridge(middle + 20, 110, 9), far, Mix(far, land.low, .5f), 300);
    } else if (layer == "third") {
        Color hill = Mix(land.far, land.low, .32f);
        auto top = ridge(middle + 90, 80, 6);
        scatter(top, 9, 210, .62f, Mix(land.far, land.low, .5f));
        below(top, hill, Mix(hill, land.low, .35f), 260);
    } else if (layer == "second") {
        Color hill = Mix(land.near, land.low, .22f);
        auto top = ridge(middle + 190, 30, 5);
        scatter(top, 11, 400, .42f, Mix(land.near, land.low, .35f));
        below(top, hill, Darker(hill, .1f), 160);
    } else if (layer == "first") {
        auto grass = ridge(middle + feet - 50, 7, 12), path = ridge(middle + feet - 16, 4, 9),
             edge = ridge(middle + feet + 120, 5, 9);
        scatter(grass, 5, 150, .25f, land.ground);
        below(grass, Lighter(land.ground, .08f), land.ground, 60);
        below(path, Lighter(land.path, .06f), land.path, 120);
        for (int i = 0; i < 26; i++) {  // stones
            Vec2 stone{40 + (w - 80) * roll(), middle + feet + 10 + 95 * roll()};
            Vec2 half{9 + 16 * roll(), 4 + 5 * roll()};
            auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
            Fill(
                picture, [&](Vec2 p) { return shape::Box(p, stone, half, half.y); },
                Faded(roll() < .5f ? Darker(land.path, .16f) : Lighter(land.path, .3f), .8f), 1, pixel(stone.x - 30),
                pixel(stone.y - 15), pixel(stone.x + 30), pixel(stone.y + 15));
        }
        below(edge, Darker(land.ground, .12f), Darker(land.ground, .62f), 330);
    } else {  // "front": blades of grass before everything, below the characters' feet
        Color dark = Darker(land.near, .62f);
        auto top = ridge(h - 60, 16, 7);
        std::vector<Vec2> blades;
        for (int i = 0; i < 46; i++) {
            float x = w * (float(i) + roll()) / 46, tall = 50 + 70 * roll(), lean = 50 * (roll() - .5f);
            for (float side : {0.f, x < 60 ? w : -w}) {
                Vec2 foot{x + side, at(top, x) + 20};
                auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return shape::Polygon(
                            p, {{foot.x - 9, foot.y}, {foot.x + lean, foot.y - tall}, {foot.x + 9, foot.y}});
                    },
                    dark, 1, pixel(foot.x - 60), pixel(foot.y - tall), pixel(foot.x + 60), pixel(foot.y));
            }
        }
        below(top, dark, Darker(dark, .4f), 90);
    }
}

void DrawGroundCover(Picture& picture, std::string_view kind, std::uint32_t seed) {
    RandomGenerator roll{seed};
    const Color dark = Color::Hex(0x17323A);
    float w = float(picture.width) / picture.pixelsPerUnit, h = float(picture.height) / picture.pixelsPerUnit;
    // Fills a shape around `at`, also where it reaches over the left or right edge.
    auto put = [&](Vec2 at, Vec2 reach, const Shade& shade, float edge, auto distance) {
        auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
        for (float side : {0.f, w, -w}) {
            float x = at.x + side;
            if (x + reach.x <= 0 || x - reach.x >= w) continue;
            Fill(
                picture,
                [&](Vec2 p) {
                    return distance(p - Vec2{x, at.y});
                },
                shade, edge, pixel(x - reach.x), pixel(at.y - reach.y), pixel(x + reach.x), pixel(at.y + reach.y));
        }
    };
    auto pill = [&](Vec2 at, Vec2 half, Shade shade, float edge = 1, float strength = 1) {
        shade = {Faded(shade.top, strength), Faded(shade.bottom, strength)};
        put(at, half + Vec2{edge * 2, edge * 2}, shade, edge, [&](Vec2 p) { return shape::Box(p, {}, half, half.y); });
    };
    auto tuft = [&](Vec2 foot, float size, float strength) {
        for (int blade = -2; blade <= 2; blade++) {
            float lean = float(blade) * size * .3f, tall = size * (1.1f - .2f * std::fabs(float(blade)));
            put(foot, {size, size * 1.2f}, Faded(blade % 2 ? White : dark, blade % 2 ? strength * .7f : strength), 1,
                [&](Vec2 p) {
                    return shape::Polygon(p,
                                          {{lean * .4f - size * .1f, 0}, {lean, -tall}, {lean * .4f + size * .1f, 0}});
                });
        }
    };
    if (kind == "slabs") {  // wide and flat, with gaps between them, so that they seem to lie and not to stand
        constexpr int rows = 13;
        for (int row = 0; row < rows; row++) {
            float high = h / rows, at = roll() * w;
            for (float end = at + w - 120; at < end;) {
                float wide = std::min(150 + 170 * roll(), end + 120 - at), light = roll();
                Vec2 half{wide / 2 - 9, high / 2 - 8 - 9 * roll()};
                Vec2 middle{std::fmod(at + wide / 2, w), (float(row) + .5f) * high};
                at += wide;
                if (light < .22f) {
                    if (light < .05f) tuft(middle, 42, .3f);
                    continue;
                }
                pill(middle + Vec2{0, 5}, half, Faded(dark, .2f));
                pill(middle, half, Shade(Color::Hex(0xD9D4C6), Color::Hex(0xA39E94)), 1, .16f + .22f * light);
            }
        }
        return;
    }
    bool isGrass = kind == "grass";
    for (int i = 0; i < 34; i++) {  // uneven ground
        float near = (float(i) + roll()) / 34, size = 60 + 170 * near;
        pill({roll() * w, h * near}, {size * (1 + roll()), size * .13f},
             Faded(i % 2 ? White : dark, i % 2 ? .13f : .08f), 4);
    }
    for (int i = 0; i < 8 && !isGrass; i++) {  // what is left of a paved floor
        Vec2 at{roll() * w, h * (float(i) + .3f + .4f * roll()) / 8};
        for (int row = -1; row <= 1; row++)
            for (int column = -2; column <= 2; column++) {
                Vec2 half{62 + 14 * roll(), 25};
                Vec2 slab = at + Vec2{float(column) * 158 + float(row) * 52, float(row) * 60};
                bool isThere = roll() > .16f * float(std::abs(column) + std::abs(row) * 2) + .08f;
                if (!isThere || slab.y < half.y + 8 || slab.y > h - half.y - 8) continue;
                pill(slab + Vec2{0, 5}, half, Faded(dark, .2f));
                pill(slab, half, Shade(Color::Hex(0xE3DDCB), Color::Hex(0xB9B2A2)), 1, .3f + .14f * roll());
            }
    }
    int count = isGrass ? 70 : 46;
    for (int i = 0; i < count; i++) {
        float near = (float(i) + roll()) / float(count), size = 26 + 52 * near;
        Vec2 at{roll() * w, h * (.02f + .96f * near)};
        float what = roll();
        if (what < (isGrass ? .62f : .2f))
            tuft(at, size, .42f);
        else if (isGrass && what < .85f)  // flowers
            for (int petal = 0; petal < 3; petal++) {
                Vec2 flower = at + Vec2{(float(petal) - 1) * size * .7f, petal == 1 ? -size * .3f : 0};
                pill(flower, {size * .2f, size * .2f}, what < .74f ? Color::Hex(0xFFF6DC) : Color::Hex(0xFFD66B));
                pill(flower, {size * .07f, size * .07f}, Color::Hex(0xEE8A35));
            }
        else {
            pill(at + Vec2{0, size * .1f}, {size * .75f, size * .3f}, Faded(dark, .3f));
            pill(at, {size * .7f, size * .26f}, Shade(Color::Hex(0xE3E0D0), Color::Hex(0xA9ABA0)));
        }
    }
}

}  // namespace engine
