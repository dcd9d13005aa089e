#include "engine/draw/Scenery.h"

#include <algorithm>

namespace engine {

struct RandomGenerator {
    std::uint32_t seed;
    float operator()() {  // from 0 to 1
        seed = seed * 1664525u + 1013904223u;
        return float(seed >> 8) / float(1 << 24);
    }
};

namespace {

// A row of five balls with a flat foot.
float Cloud(Vec2 p, Vec2 at, float size) {
    float distance = 1e9f;
    for (int i = -2; i <= 2; i++) {
        Vec2 ball = at + Vec2{float(i) * size, float(i * i) * size * .16f};
        distance = std::min(distance, shape::Circle(p, ball, size * (1.1f - .22f * std::fabs(float(i)))));
    }
    return std::max(distance, p.y - at.y - size * .55f);
}

struct LandscapeColors {
    Color high, low, hill, ground;  // high and low: of the sky
};

// Without a land it is a wood. Its name can say the time of day, else the seed chooses one.
LandscapeColors ColorsOf(std::string_view name, const Land* land, std::uint32_t seed) {
    if (land) return {land->high, land->low, land->far, land->near};
    static constexpr struct {
        const char* time;
        LandscapeColors colors;
    } times[] = {
        {"morning", {Color::Hex(0x3E8FB0), Color::Hex(0xFBE3B0), Color::Hex(0x4C9A8A), Color::Hex(0x2F6B4F)}},
        {"dusk", {Color::Hex(0x2B5876), Color::Hex(0xF7B27A), Color::Hex(0x55718C), Color::Hex(0x2C4A52)}},
        {"night", {Color::Hex(0x15323F), Color::Hex(0x4E8C8C), Color::Hex(0x2A5F66), Color::Hex(0x143C40)}},
        {"day", {Color::Hex(0x7FB7D6), Color::Hex(0xFFF4D2), Color::Hex(0x7DB37A), Color::Hex(0x4F8A4A)}},
        {"evening", {Color::Hex(0x463A6B), Color::Hex(0xE99A8E), Color::Hex(0x5C4F86), Color::Hex(0x2E2B52)}},
    };
    const auto* chosen = &times[seed / 7 % std::size(times)];
    for (auto& one : times)
        if (name.find(one.time) != name.npos) chosen = &one;
    return chosen->colors;
}

void DrawSkyWithSun(Picture& picture, Color high, Color low, RandomGenerator& roll) {
    int w = picture.width, h = picture.height;
    Vec2 sun{(.2f + .6f * roll()) * float(w), (.18f + .2f * roll()) * float(h)};
    float radius = float(h) * .07f;
    std::vector<float> glow(std::size_t(w), 0);
    for (int y = 0; y < h; y++) {
        for (int x = 0; x < w; x++) {
            float distance = (Vec2{float(x), float(y)} - sun).Length() - radius;
            glow[std::size_t(x)] = std::exp(-distance / (radius * 1.6f));
        }
        Color row = Mix(high, low, Clamp01(float(y) / float(h) * 1.5f));
        std::uint32_t* to = &picture.At(0, y);  // a loop of its own, so that the compiler vectorises it
        for (int x = 0; x < w; x++) to[x] = Pack(Mix(row, Color::Hex(0xFFF6DC), Clamp01(glow[std::size_t(x)]) * .85f));
    }
}

void DrawClouds(Picture& picture, Color low, RandomGenerator& roll) {
    float w = float(picture.width), h = float(picture.height);
    for (int i = 0; i < 6; i++) {
        Vec2 at{roll() * w, (.06f + .3f * roll()) * h};
        float size = (.6f + roll()) * h * .05f;
        auto cloud = [&](Vec2 p) { return Cloud(p, at, size); };
        constexpr float softEdge = 3;
        Fill(picture, cloud, Shade(Faded(White, .6f), Faded(Lighter(low, .5f), 0)), softEdge, int(at.x - size * 4),
             int(at.y - size * 2), int(at.x + size * 4), int(at.y + size));
    }
}

// Five towers with pointed roofs, the highest one at `foot`.
void DrawCastle(Picture& picture, Vec2 foot, Color stone) {
    static constexpr float heights[] = {4.5f, 6.5f, 9, 6.5f, 4.5f};
    float unit = float(picture.height) * .022f;
    for (int i = 0; i < 5; i++) {
        float tall = unit * heights[i], x = foot.x + float(i - 2) * unit * 1.9f;
        auto tower = [&](Vec2 p) {  // reaches into the hill
            return shape::Box(p, {x, foot.y - tall / 2 + unit * 4}, {unit * .8f, tall / 2 + unit * 4});
        };
        auto roof = [&](Vec2 p) {
            float edge = foot.y - tall + unit;
            return shape::Polygon(p, {{x - unit * 1.1f, edge}, {x + unit * 1.1f, edge}, {x, foot.y - tall - unit * 2}});
        };
        int left = int(x - unit * 2);
        int top = int(foot.y - tall - unit * 3);
        int right = int(x + unit * 2);
        int bottom = int(foot.y + unit * 9);
        Fill(picture, tower, stone, 1, left, top, right, bottom);
        Fill(picture, roof, Darker(stone, .25f), 1, left, top, right, bottom);
    }
}

// Fills the picture below a line, which `top` gives for each column of pixels. The colour gets darker with the depth.
void FillHill(Picture& picture, const std::function<float(float)>& top, Color color) {
    int w = picture.width, h = picture.height;
    std::vector<std::uint32_t> colors;  // by the depth in pixels
    for (int y = 0; y < h; y++) {
        float depth = Clamp01(float(y) / (float(h) * .22f));
        colors.push_back(Pack(y < 3 ? Lighter(color, .25f) : Mix(Lighter(color, .08f), Darker(color, .22f), depth)));
    }
    std::vector<int> tops;
    for (int x = 0; x < w; x++) tops.push_back(std::max(0, int(top(float(x)))));
    for (int y = *std::min_element(tops.begin(), tops.end()); y < h; y++)
        for (int x = 0; x < w; x++)
            if (int depth = y - tops[std::size_t(x)]; depth >= 0) picture.At(x, y) = colors[std::size_t(depth)];
}

// The upper edge of a row of hills: a sum of waves, each shorter and lower than the one before.
class HillLine {
public:
    HillLine(float base, float rise, float nearness, float width, RandomGenerator& roll) : base(base), rise(rise) {
        for (int i = 0; i < waves; i++) {
            phase[i] = roll() * 6.28f;
            rate[i] = (.7f + 1.5f * float(i) + .8f * roll()) * 6.28f / width * (1 + nearness * .5f);
        }
    }
    float operator()(float x) const {
        float y = base;
        for (int i = 0; i < waves; i++) y -= rise * std::sin(x * rate[i] + phase[i]) / float(1 + i);
        return y;
    }

private:
    static constexpr int waves = 4;
    float base, rise, phase[waves], rate[waves];
};

}  // namespace

namespace {

std::uint32_t SeedOf(std::string_view name) {
    std::uint32_t seed = 2166136261u;
    for (char c : name) seed = (seed ^ static_cast<unsigned char>(c)) * 16777619u;
    return seed ^ seed >> 15;
}

// The first things of the list are the most frequent.
const std::string& ChooseThing(const std::vector<std::string>& things, RandomGenerator& roll) {
    float part = roll() * roll();
    return things[std::size_t(part * float(things.size()))];
}

const std::vector<std::string>& ThingsOf(const Land* land) {
    // Never destroyed, so that it can be used until the program has ended.
    static const auto& woods = *new std::vector<std::string>{"tree", "tree", "pine"};
    return land ? land->things : woods;
}

// Four rows of hills under a sky with the sun and clouds.
class Landscape {
public:
    Landscape(Picture& picture, std::string_view name, const Land* land, const Stand& draw)
        : picture(picture),
          land(land),
          draw(draw),
          roll{SeedOf(name)},
          colors(ColorsOf(name, land, roll.seed)),
          isStage(name.starts_with("stand_")),
          width(float(picture.width)),
          height(float(picture.height)) {}

    void Draw() {
        DrawSkyWithSun(picture, colors.high, colors.low, roll);
        DrawClouds(picture, colors.low, roll);
        for (int row = 0; row <= nearestRow; row++) DrawHills(row);  // begins with the farthest
    }

private:
    static constexpr int castleRow = 1, nearestRow = 3;

    void DrawHills(int row) {
        bool isMeadow = isStage && row == nearestRow;  // flat and open, as somebody is shown on it
        float nearness = float(row) / nearestRow;
        float base = height * (isMeadow ? .62f : .50f + .15f * float(row));
        float rise = height * (isMeadow ? .012f : .13f - .02f * float(row));
        Color color = Mix(Mix(colors.low, colors.hill, .45f + .55f * nearness), colors.ground, nearness * nearness);
        HillLine top(base, rise, nearness, width, roll);
        if (row == castleRow) DrawCastleOn(top, color);
        bool hasThings = row > castleRow && !isMeadow;
        if (hasThings) ScatterThings(top, row, color);
        FillHill(picture, top, color);
    }

    void DrawCastleOn(const HillLine& top, Color hill) {
        float x = (.25f + .5f * roll()) * width;
        DrawCastle(picture, {x, top(x)}, Mix(hill, colors.low, .25f));
    }

    void ScatterThings(const HillLine& top, int row, Color haze) {
        int count = 10 + row * 4;
        float pale = land ? .5f : .7f;
        for (int i = 0; i < count; i++) {
            float x = roll() * width;
            float size = height * (.018f + .014f * float(row - 1)) * (.7f + .6f * roll());
            const std::string& thing = ChooseThing(ThingsOf(land), roll);
            draw(thing, {x, top(x) + size * .5f}, size * 4, haze, pale);
        }
    }

    Picture& picture;
    const Land* land;  // null: a wood
    const Stand& draw;
    RandomGenerator roll;
    LandscapeColors colors;
    bool isStage;
    float width, height;
};

}  // namespace

void DrawLandscape(Picture& picture, std::string_view name, const Land* land, const Stand& draw) {
    Landscape(picture, name, land, draw).Draw();
}

namespace {

// The upper edge of one of three rows of hills along a window's foot.
struct FootHill {
    int row;  // 0 is the farthest
    float pictureHeight;

    float operator()(float x) const {
        float bend = float(row) * 2.3f + 1;
        float base = pictureHeight * (.52f + .17f * float(row));
        return base - pictureHeight * .09f * (std::sin(x * .0062f + bend) + .5f * std::sin(x * .0151f + bend * 2));
    }
};

void DrawShiningLantern(Picture& picture, Vec2 foot, float size, Color hill, const Stand& draw) {
    auto shine = [=](Vec2 p) { return shape::Circle(p, {foot.x + size * .2f, foot.y - size * .55f}, 9); };
    constexpr float softEdge = 34;
    Fill(picture, shine, Faded(Color::Hex(0xFFD66B), .35f), softEdge, int(foot.x - size), int(foot.y - size * 1.4f),
         int(foot.x + size * 1.4f), int(foot.y));
    draw("lantern", foot + Vec2{0, 4}, size, hill, .1f);
}

void DrawTreesAndLanterns(Picture& picture, const FootHill& top, Color hill, const Stand& draw, RandomGenerator& roll) {
    constexpr int count = 13;
    float largerInFront = top.row == 1 ? 1 : 1.35f;
    for (int i = 0; i < count; i++) {
        float x = float(picture.width) * (float(i) + .2f + .6f * roll()) / count;
        float size = float(picture.height) * (.24f + .1f * roll()) * largerInFront;
        Vec2 foot{x, top(x)};
        bool isLantern = (i + top.row) % 4 == 1;
        if (isLantern)
            DrawShiningLantern(picture, foot, size, hill, draw);
        else
            draw(i % 3 ? "pine" : "tree", foot + Vec2{0, 4}, size, hill, .8f);
    }
}

void DrawDistantCastle(const Picture& picture, const FootHill& top, Color hill, const Stand& draw) {
    float x = float(picture.width) * .2f;
    draw("spires", {x, top(x) + 8}, float(picture.height) * .5f, hill, .84f);
}

// Fills the picture below the hill's edge, which is a little lighter.
void FillFootHill(Picture& picture, const FootHill& top, Color color) {
    std::uint32_t edge = Pack(Lighter(color, .15f)), hill = Pack(color);
    for (int x = 0; x < picture.width; x++) {
        int highest = int(top(float(x)));
        for (int y = highest; y < picture.height; y++) picture.At(x, y) = y < highest + 2 ? edge : hill;
    }
}

void FadeToHalf(Picture& picture) {
    for (auto& pixel : picture.pixels) {
        std::uint32_t faint = 0;
        for (int shift = 0; shift < 32; shift += 8) faint |= (pixel >> shift & 255) * 125 / 255 << shift;
        pixel = faint;
    }
}

}  // namespace

void DrawWindowFoot(Picture& picture, Color color, const Stand& draw) {
    RandomGenerator roll{5};
    for (int row = 0; row < 3; row++) {
        Color hill = Darker(color, .14f * float(row));
        FootHill top{row, float(picture.height)};
        if (row == 0)
            DrawDistantCastle(picture, top, hill, draw);
        else
            DrawTreesAndLanterns(picture, top, hill, draw, roll);
        FillFootHill(picture, top, hill);
    }
    FadeToHalf(picture);  // so that words over it stay easy to read
}

namespace {

// A tile of a stage's layer. All lengths are in units.
class Tile {
public:
    Tile(Picture& picture, const Land& land, std::uint32_t seed, const Stand& draw)
        : picture(picture),
          land(land),
          draw(draw),
          roll{seed},
          width(float(picture.width) / picture.pixelsPerUnit),
          height(float(picture.height) / picture.pixelsPerUnit),
          middle(height - layerPivotHeight),
          feet(middle + 270) {}

    void DrawSkyAndMountains() {
        for (int y = 0; y < picture.height; y++) {
            float depth = Clamp01(float(y) / float(picture.height) * 1.6f);
            std::fill_n(&picture.At(0, y), picture.width, Pack(Mix(land.high, land.low, depth)));
        }
        for (int i = 0; i < 5; i++) {
            Vec2 at{width * (.12f + .19f * float(i)), height * (.1f + .22f * roll())};
            float size = 40 + 45 * roll();
            if (land.underground) continue;  // only now, so that the mountains stay the same
            FillShape({at.x - size * 4, at.y - size * 2}, {at.x + size * 4, at.y + size},
                      Faded(Lighter(land.low, .5f), .6f), 2, [&](Vec2 p) { return Cloud(p, at, size); });
        }
        Color far = Mix(land.far, land.low, .6f);
        FillBelow(MakeRidge(middle + 20, 110, 9), far, Mix(far, land.low, .5f), 300);
    }

    void DrawFarHills() {
        Color hill = Mix(land.far, land.low, .32f);
        Ridge top = MakeRidge(middle + 90, 80, 6);
        ScatterThings(top, 9, 210, Mix(land.far, land.low, .5f), .62f);
        FillBelow(top, hill, Mix(hill, land.low, .35f), 260);
    }

    void DrawNearHills() {
        Color hill = Mix(land.near, land.low, .22f);
        Ridge top = MakeRidge(middle + 190, 30, 5);
        ScatterThings(top, 11, 400, Mix(land.near, land.low, .35f), .42f);
        FillBelow(top, hill, Darker(hill, .1f), 160);
    }

    // The path on which characters walk, with grass behind it and dark ground before it.
    void DrawPath() {
        Ridge grass = MakeRidge(feet - 50, 7, 12), upperEdge = MakeRidge(feet - 16, 4, 9),
              lowerEdge = MakeRidge(feet + 120, 5, 9);
        ScatterThings(grass, 5, 150, land.ground, .25f);
        FillBelow(grass, Lighter(land.ground, .08f), land.ground, 60);
        FillBelow(upperEdge, Lighter(land.path, .06f), land.path, 120);
        for (int i = 0; i < 26; i++) {
            Vec2 stone{40 + (width - 80) * roll(), feet + 10 + 95 * roll()}, half{9 + 16 * roll(), 4 + 5 * roll()};
            Color color = roll() < .5f ? Darker(land.path, .16f) : Lighter(land.path, .3f);
            FillShape({stone.x - 30, stone.y - 15}, {stone.x + 30, stone.y + 15}, Faded(color, .8f), 1,
                      [&](Vec2 p) { return shape::Box(p, stone, half, half.y); });
        }
        FillBelow(lowerEdge, Darker(land.ground, .12f), Darker(land.ground, .62f), 330);
    }

    // Blades of grass before everything, below the characters' feet.
    void DrawForeground() {
        Color dark = Darker(land.near, .62f);
        Ridge top = MakeRidge(height - 60, 16, 7);
        for (int i = 0; i < 46; i++) {
            float x = width * (float(i) + roll()) / 46, tall = 50 + 70 * roll(), lean = 50 * (roll() - .5f);
            for (float side : {0.f, x < 60 ? width : -width}) {  // a blade that crosses an edge shows at both edges
                Vec2 foot{x + side, HeightAt(top, x) + 20}, tip{foot.x + lean, foot.y - tall};
                FillShape({foot.x - 60, tip.y}, {foot.x + 60, foot.y}, dark, 1, [&](Vec2 p) {
                    return shape::Polygon(p, {{foot.x - 9, foot.y}, tip, {foot.x + 9, foot.y}});
                });
            }
        }
        FillBelow(top, dark, Darker(dark, .4f), 90);
    }

private:
    using Ridge = std::vector<float>;  // the height of a line, for each column of pixels

    Picture& picture;
    const Land& land;
    const Stand& draw;
    RandomGenerator roll;
    float width, height, middle, feet;  // feet: where characters walk

    // Makes a ridge whose left and right ends meet, as tiles stand side by side.
    Ridge MakeRidge(float base, float rise, float finest) {
        Ridge top(std::size_t(picture.width), base);
        for (float rate = 1; rate <= finest; rate += 1 + float(int(rate) / 2)) {
            float phase = roll() * 6.2832f;
            for (int x = 0; x < picture.width; x++)
                top[std::size_t(x)] -= rise / rate * std::sin(6.2832f * rate * float(x) / float(picture.width) + phase);
        }
        return top;
    }

    float HeightAt(const Ridge& top, float x) const { return top[std::size_t(x * picture.pixelsPerUnit) % top.size()]; }

    // Fills the tile below a ridge, from `light` down to `deep`, with a bright upper edge.
    void FillBelow(const Ridge& top, Color light, Color deep, float depth) {
        std::vector<std::uint32_t> colors;  // by the depth in pixels
        for (int y = 0; y < picture.height; y++) {
            Color color = Mix(light, deep, Clamp01(float(y) / picture.pixelsPerUnit / depth));
            colors.push_back(Pack(y < 3 ? Lighter(light, .2f) : color));
        }
        for (int y = 0; y < picture.height; y++)
            for (int x = 0; x < picture.width; x++) {
                int down = y - int(top[std::size_t(x)] * picture.pixelsPerUnit);
                if (down >= 0) picture.At(x, y) = colors[std::size_t(down)];
            }
    }

    // Fills a shape that lies between these two corners.
    template <class Distance>
    void FillShape(Vec2 upperLeft, Vec2 lowerRight, Color color, float edgeWidth, const Distance& distance) {
        auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
        Fill(picture, distance, color, edgeWidth, pixel(upperLeft.x), pixel(upperLeft.y), pixel(lowerRight.x),
             pixel(lowerRight.y));
    }

    // Lets the land's things stand along a ridge. `pale` is how much they fade into `haze`.
    void ScatterThings(const Ridge& top, int count, float size, Color haze, float pale) {
        for (int i = 0; i < count; i++) {
            float x = width * (float(i) + .15f + .7f * roll()) / float(count), own = size * (.75f + .5f * roll());
            float part = roll() * roll();  // so the first things of the land's list are the most frequent
            const std::string& thing = land.things[std::size_t(part * float(land.things.size()))];
            for (float side : {0.f, x < own ? width : -width})  // a thing that crosses an edge is drawn at both edges
                if (x + side > -own && x + side < width + own)
                    draw(thing, {x + side, HeightAt(top, x) + size * .05f}, own, haze, pale);
        }
    }
};

}  // namespace

void DrawLandscapeLayer(Picture& picture, std::string_view layer, const Land& land, std::uint32_t seed,
                        const Stand& draw) {
    Tile tile(picture, land, seed, draw);
    if (layer == "back") return tile.DrawSkyAndMountains();
    if (layer == "third") return tile.DrawFarHills();
    if (layer == "second") return tile.DrawNearHills();
    if (layer == "first") return tile.DrawPath();
    tile.DrawForeground();
}

namespace {

// What lies on flat ground. All lengths are in units.
class GroundCover {
public:
    GroundCover(Picture& picture, std::uint32_t seed)
        : picture(picture),
          roll{seed},
          width(float(picture.width) / picture.pixelsPerUnit),
          height(float(picture.height) / picture.pixelsPerUnit) {}

    // Wide and flat slabs with gaps between them, so that they seem to lie and not to stand.
    void DrawSlabs() {
        constexpr int rows = 13;
        constexpr float narrowest = 120;
        for (int row = 0; row < rows; row++) {
            // A row begins anywhere and goes once around the tile.
            float high = height / rows, at = roll() * width, lastStart = at + width - narrowest;
            while (at < lastStart) {
                float wide = std::min(150 + 170 * roll(), lastStart + narrowest - at);
                float strength = roll();  // the faintest slabs are missing, and grass grows in a few of these gaps
                Vec2 half{wide / 2 - 9, high / 2 - 8 - 9 * roll()};
                Vec2 middle{std::fmod(at + wide / 2, width), (float(row) + .5f) * high};
                at += wide;
                if (strength < .05f) DrawTuft(middle, 42, .3f);
                if (strength < .22f) continue;
                FillPill(middle + Vec2{0, 5}, half, Faded(dark, .2f));
                FillPill(middle, half, Shade(Color::Hex(0xD9D4C6), Color::Hex(0xA39E94)), 1, .16f + .22f * strength);
            }
        }
    }

    void DrawUnevenGround() {
        for (int i = 0; i < 34; i++) {
            float near = (float(i) + roll()) / 34, size = 60 + 170 * near;
            Vec2 at{roll() * width, height * near}, half{size * (1 + roll()), size * .13f};
            FillPill(at, half, i % 2 ? Faded(White, .13f) : Faded(dark, .08f), 4);
        }
    }

    void DrawRemainsOfPavement() {
        for (int i = 0; i < 8; i++) {
            Vec2 at{roll() * width, height * (float(i) + .3f + .4f * roll()) / 8};
            for (int row = -1; row <= 1; row++)
                for (int column = -2; column <= 2; column++) {
                    Vec2 half{62 + 14 * roll(), 25};
                    Vec2 slab = at + Vec2{float(column) * 158 + float(row) * 52, float(row) * 60};
                    // Fewer slabs are left towards the rim.
                    bool isKept = roll() > .16f * float(std::abs(column) + std::abs(row) * 2) + .08f;
                    bool isInside = slab.y >= half.y + 8 && slab.y <= height - half.y - 8;
                    if (!isKept || !isInside) continue;
                    FillPill(slab + Vec2{0, 5}, half, Faded(dark, .2f));
                    FillPill(slab, half, Shade(Color::Hex(0xE3DDCB), Color::Hex(0xB9B2A2)), 1, .3f + .14f * roll());
                }
        }
    }

    void DrawMeadow() {
        const Color white = Color::Hex(0xFFF6DC), yellow = Color::Hex(0xFFD66B);
        ScatterThings(70, [&](Vec2 at, float size, float what) {
            if (what < .62f)
                DrawTuft(at, size, .42f);
            else if (what < .85f)
                DrawFlowers(at, size, what < .74f ? white : yellow);
            else
                DrawStone(at, size);
        });
    }

    void DrawStonesWithGrass() {
        ScatterThings(46, [&](Vec2 at, float size, float what) {
            if (what < .2f)
                DrawTuft(at, size, .42f);
            else
                DrawStone(at, size);
        });
    }

private:
    static constexpr Color dark = Color::Hex(0x17323A);
    Picture& picture;
    RandomGenerator roll;
    float width, height;

    // Calls `drawOne` with a place, a size and a number between 0 and 1 that chooses the thing.
    void ScatterThings(int count, auto&& drawOne) {
        for (int i = 0; i < count; i++) {
            float near = (float(i) + roll()) / float(count), size = 26 + 52 * near;
            Vec2 at{roll() * width, height * (.02f + .96f * near)};
            drawOne(at, size, roll());
        }
    }

    void DrawTuft(Vec2 foot, float size, float strength) {
        for (int blade = -2; blade <= 2; blade++) {
            float lean = float(blade) * size * .3f, tall = size * (1.1f - .2f * std::fabs(float(blade)));
            Color color = blade % 2 ? Faded(White, strength * .7f) : Faded(dark, strength);
            FillShape(foot, {size, size * 1.2f}, color, 1, [&](Vec2 p) {
                return shape::Polygon(p, {{lean * .4f - size * .1f, 0}, {lean, -tall}, {lean * .4f + size * .1f, 0}});
            });
        }
    }

    void DrawFlowers(Vec2 at, float size, Color color) {
        for (int i = 0; i < 3; i++) {
            Vec2 flower = at + Vec2{(float(i) - 1) * size * .7f, i == 1 ? -size * .3f : 0};
            FillPill(flower, {size * .2f, size * .2f}, color);
            FillPill(flower, {size * .07f, size * .07f}, Color::Hex(0xEE8A35));
        }
    }

    void DrawStone(Vec2 at, float size) {
        FillPill(at + Vec2{0, size * .1f}, {size * .75f, size * .3f}, Faded(dark, .3f));
        FillPill(at, {size * .7f, size * .26f}, Shade(Color::Hex(0xE3E0D0), Color::Hex(0xA9ABA0)));
    }

    void FillPill(Vec2 at, Vec2 half, Shade shade, float edgeWidth = 1, float strength = 1) {
        shade = {Faded(shade.top, strength), Faded(shade.bottom, strength)};
        FillShape(at, half + Vec2{edgeWidth * 2, edgeWidth * 2}, shade, edgeWidth,
                  [&](Vec2 p) { return shape::Box(p, {}, half, half.y); });
    }

    // Fills a shape around `at`, also where it reaches over the left or right edge.
    template <class Distance>
    void FillShape(Vec2 at, Vec2 reach, const Shade& shade, float edgeWidth, const Distance& distance) {
        auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
        for (float side : {0.f, width, -width}) {
            float x = at.x + side;
            if (x + reach.x <= 0 || x - reach.x >= width) continue;
            auto moved = [&](Vec2 p) { return distance(p - Vec2{x, at.y}); };
            Fill(picture, moved, shade, edgeWidth, pixel(x - reach.x), pixel(at.y - reach.y), pixel(x + reach.x),
                 pixel(at.y + reach.y));
        }
    }
};

}  // namespace

void DrawGroundCover(Picture& picture, std::string_view kind, std::uint32_t seed) {
    GroundCover cover(picture, seed);
    if (kind == "slabs") return cover.DrawSlabs();
    cover.DrawUnevenGround();
    if (kind == "grass") return cover.DrawMeadow();
    cover.DrawRemainsOfPavement();
    cover.DrawStonesWithGrass();
}

}  // namespace engine
