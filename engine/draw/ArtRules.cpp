#include "engine/draw/ArtRules.h"

#include <charconv>

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/draw/Sprite.h"

namespace engine {

namespace {

struct Piece {  // of a glyph
    Color color;
    char shape;
    std::vector<float> numbers;

    float Distance(Vec2 p) const {
        auto point = [&](std::size_t i) { return Vec2{numbers[i], numbers[i + 1]}; };
        switch (shape) {
            case 'o':
                return shape::Circle(p, point(0), numbers[2]);
            case 'l':
                return shape::Line(p, point(0), point(2), numbers[4]);
            case 'b':
                return shape::Box(p, point(0), point(2) * .5f, numbers[4]);
            default: {
                std::vector<Vec2> corners;
                for (std::size_t i = 0; i < numbers.size(); i += 2) corners.push_back(point(i));
                return shape::Polygon(p, corners);
            }
        }
    }
};
using Glyph = std::vector<Piece>;

struct Rule {
    std::vector<std::vector<std::string>> words;  // one of these, each with all its parts
    std::string look;
    int width, height;
    std::vector<std::string> arguments;

    bool Fits(const std::string& name) const {
        for (auto& all : words)
            if (std::all_of(all.begin(), all.end(), [&](auto& word) {
                    return word[0] == '=' ? name == word.substr(1) : name.find(word) != name.npos;
                }))
                return true;
        return false;
    }
};

struct Rules {
    std::map<std::string, Color> colors;
    std::map<std::string, Glyph> glyphs;
    std::vector<Rule> rules;

    Color Named(const std::string& name) const {
        auto found = colors.find(name);
        return found == colors.end() ? Color::Hex(0x8B9699) : found->second;
    }

    void Read(const std::string& text) {
        int number = 0;
        for (auto& line : Split(text, '\n')) {
            number++;
            std::istringstream words(line.substr(0, line.find(" # ")));
            std::string kind, name, word;
            if (!(words >> kind >> name) || kind[0] == '#') continue;
            bool good = true;
            if (kind == "color")
                good = words >> word && detail::ParseColor(word, colors[name]);
            else if (kind == "glyph") {
                while (words >> word) {
                    auto colon = word.find(':');
                    if (colon != word.npos)
                        glyphs[name].push_back({Named(word.substr(0, colon)), word[colon + 1], {}});
                    else
                        for (auto& part : Split(word, ','))
                            glyphs[name].back().numbers.push_back(float(ToDoubleOr0(part)));
                }
            } else if (kind == "when") {
                Rule rule;
                for (auto& either : Split(name, ',')) rule.words.push_back(Split(either, '+'));
                good = words >> rule.look >> word && std::sscanf(word.c_str(), "%dx%d", &rule.width, &rule.height) == 2;
                while (words >> word) rule.arguments.push_back(word);
                rules.push_back(std::move(rule));
            } else
                good = false;
            if (!good) LogError("art.rules:" + std::to_string(number) + ": this line is not understood");
        }
    }
};

const Rules& All() {
    static const Rules& rules = *[] {
        auto* read = new Rules;
        if (auto text = Files::Read(Files::ContentFolder() + "/art.rules"))
            read->Read(*text);
        else
            LogError("content/art.rules is missing, so sprites show as plain boxes");
        return read;
    }();
    return rules;
}

std::uint32_t Hash(std::string_view text) {
    std::uint32_t hash = 2166136261u;
    for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    return hash ^ hash >> 15;
}

Color FromHue(float hue, float light) {
    auto part = [&](float shift) { return light + .28f * std::cos(6.2832f * (hue + shift)); };
    return {part(0), part(.33f), part(.67f), 1};
}

const Color ink = Color::Hex(0x17323A);

void DrawGlyph(Picture& picture, const Glyph& glyph, Vec2 centre, float size, float thinnest = 4) {
    float scale = size / 100;
    auto local = [&](Vec2 p) { return Vec2{(p.x - centre.x) / scale + 50, (p.y - centre.y) / scale + 50}; };
    float line = std::max(thinnest, 2.2f / scale);
    for (auto& piece : glyph)
        Fill(
            picture, [&](Vec2 p) { return (piece.Distance(local(p)) - line) * scale; }, ink);
    for (auto& piece : glyph) {
        auto whole = [&](Vec2 p) { return piece.Distance(local(p)) * scale; };
        int top = int(centre.y - size / 2), bottom = int(centre.y + size / 2);
        Fill(picture, whole, Shade(Lighter(piece.color, .18f), Darker(piece.color, .18f)), 1, 0, top, 1 << 20, bottom);
        // Light from the upper left.
        Fill(
            picture,
            [&](Vec2 p) {
                return std::max(whole(p) + 2, -whole({p.x + 3, p.y + 3.5f}) - 3);
            },
            Faded(Lighter(piece.color, .7f), .5f));
    }
}

void DrawPlate(Picture& picture, Color color, float round, float edge, bool shiny) {
    Vec2 half{float(picture.width) / 2, float(picture.height) / 2};
    auto box = [&](float in, float up = 0) {
        return [=](Vec2 p) {
            return shape::Box(p, {half.x, half.y - up}, {half.x - in, half.y - in - std::fabs(up)}, round - in);
        };
    };
    Fill(picture, box(1), Shade(Darker(color, .55f), Darker(color, .75f)));
    Fill(picture, box(1 + edge, edge / 2), Shade(Lighter(color, .22f), Darker(color, .12f)));
    if (shiny) {
        auto inner = box(3 + edge, edge / 2);
        Fill(
            picture,
            [&](Vec2 p) {
                return std::max(inner(p), -inner({p.x, p.y - 3}));
            },
            Faded(White, .45f));
        Fill(
            picture, [&](Vec2 p) { return std::max(inner(p), p.y - half.y * .92f); }, Faded(White, .10f));
    }
}

void DrawWindow(Picture& picture, Color color) {
    Vec2 half{float(picture.width) / 2, float(picture.height) / 2};
    auto box = [&](float in) { return [=](Vec2 p) { return shape::Box(p, half, half - Vec2{in, in}, 18 - in); }; };
    const Color gold = Color::Hex(0xC9953A);
    Fill(picture, box(0), Faded(ink, .9f));
    Fill(picture, box(2), Shade(Lighter(gold, .35f), Darker(gold, .25f)));
    Fill(picture, box(5), ink);
    Fill(picture, box(7), Shade(Lighter(color, .06f), Darker(color, .12f)));
    auto inner = box(9);
    Fill(
        picture,
        [&](Vec2 p) {
            return std::max(inner(p), -inner({p.x, p.y - 2}));
        },
        Faded(White, .25f));
    for (float x : {8.f, half.x * 2 - 8})  // studs at the corners
        for (float y : {8.f, half.y * 2 - 8}) {
            Fill(
                picture,
                [&](Vec2 p) {
                    return shape::Circle(p, {x, y}, 7);
                },
                ink);
            Fill(
                picture,
                [&](Vec2 p) {
                    return shape::Circle(p, {x, y}, 5);
                },
                Shade(Lighter(gold, .5f), gold));
        }
}

// A landscape in layers: sky, hills that fade with distance, a castle or trees, the ground.
void DrawScene(Picture& picture, std::string_view name) {
    std::uint32_t seed = Hash(name);
    auto roll = [&seed] { return float((seed = seed * 1664525u + 1013904223u) >> 8) / float(1 << 24); };
    struct Mood {
        std::uint32_t high, low, hill, ground;
    };
    static constexpr Mood moods[] = {{0x3E8FB0, 0xFBE3B0, 0x4C9A8A, 0x2F6B4F},
                                     {0x2B5876, 0xF7B27A, 0x55718C, 0x2C4A52},
                                     {0x15323F, 0x4E8C8C, 0x2A5F66, 0x143C40},
                                     {0x7FB7D6, 0xFFF4D2, 0x7DB37A, 0x4F8A4A},
                                     {0x463A6B, 0xE99A8E, 0x5C4F86, 0x2E2B52}};
    std::size_t pick = seed / 7 % 5;
    constexpr const char* hours[] = {"morning", "dusk", "night", "day", "evening"};  // a name can say when it is
    for (std::size_t i = 0; i < 5; i++)
        if (name.find(hours[i]) != name.npos) pick = i;
    const Mood& mood = moods[pick];
    Color high = Color::Hex(mood.high), low = Color::Hex(mood.low), hill = Color::Hex(mood.hill),
          ground = Color::Hex(mood.ground);
    int w = picture.width, h = picture.height;
    float sunX = (.2f + .6f * roll()) * float(w), sunY = (.18f + .2f * roll()) * float(h), sun = float(h) * .07f;
    std::vector<float> glow(std::size_t(w), 0);
    for (int y = 0; y < h; y++) {
        for (int x = 0; x < w; x++)
            glow[std::size_t(x)] =
                std::exp(-((Vec2{float(x), float(y)} - Vec2{sunX, sunY}).Length() - sun) / (sun * 1.6f));
        Color row = Mix(high, low, Clamp01(float(y) / float(h) * 1.5f));
        std::uint32_t* to = &picture.At(0, y);  // in a loop of its own, which the compiler makes four at a time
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
        Fill(picture, puff, Shade(Faded(White, .55f), Faded(Lighter(low, .5f), .35f)), 3, int(at.x - size * 4),
             int(at.y - size * 2), int(at.x + size * 4), int(at.y + size));
    }
    for (int layer = 0; layer < 4; layer++) {
        float depth = float(layer) / 3, base = float(h) * (.50f + .15f * float(layer)),
              rise = float(h) * (.13f - .02f * float(layer));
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
                    bottom = int(y + u * 3);
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return shape::Box(p, {at, y - tall / 2 + u}, {u * .8f, tall / 2 + u});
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
        if (layer > 1)  // trees on the nearer hills
            for (int tree = 0; tree < 10 + layer * 4; tree++) {
                float x = roll() * float(w), u = float(h) * (.018f + .014f * float(layer - 1)) * (.7f + .6f * roll()),
                      y = top(x) + u * .5f;
                Color leaf = Darker(color, .12f + .15f * roll());
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return shape::Line(p, {x, y}, {x, y - u * 2}, u * .35f);
                    },
                    Darker(color, .5f), 1, int(x - u), int(y - u * 3), int(x + u), int(y + u));
                Fill(
                    picture,
                    [&](Vec2 p) {
                        return std::min({shape::Circle(p, {x, y - u * 2.6f}, u),
                                         shape::Circle(p, {x - u * .7f, y - u * 1.9f}, u * .75f),
                                         shape::Circle(p, {x + u * .7f, y - u * 1.9f}, u * .75f)});
                    },
                    Shade(Lighter(leaf, .16f), leaf), 1, int(x - u * 2), int(y - u * 4), int(x + u * 2), int(y));
            }
        std::vector<std::uint32_t> deep;  // what the ground looks like that far down
        for (int y = 0; y < h; y++)
            deep.push_back(Pack(y < 3 ? Lighter(color, .25f)
                                      : Mix(Lighter(color, .08f), Darker(color, .22f),
                                            Clamp01(float(y) / (float(h) * .22f)))));
        std::vector<int> from;
        for (int x = 0; x < w; x++) from.push_back(std::max(0, int(top(float(x)))));
        for (int y = *std::min_element(from.begin(), from.end()); y < h; y++)
            for (int x = 0; x < w; x++)
                if (int down = y - from[std::size_t(x)]; down >= 0) picture.At(x, y) = deep[std::size_t(down)];
    }
}

Picture DrawLook(const Rule& rule, const std::string& name) {
    const Rules& rules = All();
    Picture picture(rule.width, rule.height);
    std::string first = rule.arguments.empty() ? "" : rule.arguments[0],
                glyph = rule.arguments.empty() ? "" : rule.arguments.back();
    Color color = rules.Named(first);
    Vec2 half{float(rule.width) / 2, float(rule.height) / 2};
    float least = std::min(half.x, half.y);
    auto found = rules.glyphs.find(glyph);
    auto sign = [&](float size) {
        if (found != rules.glyphs.end()) DrawGlyph(picture, found->second, half, size);
    };
    if (rule.look == "scene")
        DrawScene(picture, name);
    else if (rule.look == "button")
        DrawPlate(picture, color, 20, 4, true);
    else if (rule.look == "tab")
        DrawPlate(picture, color, 14, 3, true);
    else if (rule.look == "bar")
        DrawPlate(picture, color, half.y, 2, first != "ink");
    else if (rule.look == "window")
        DrawWindow(picture, color);
    else if (rule.look == "slot")
        DrawPlate(picture, color, 16, 3, false);
    else if (rule.look == "strip") {
        Fill(
            picture, [&](Vec2 p) { return std::fabs(p.y - half.y) - half.y + 4; },
            Shade(Lighter(color, .1f), Darker(color, .15f)));
        Fill(
            picture, [&](Vec2 p) { return std::fabs(std::fabs(p.y - half.y) - half.y + 9) - 1.2f; }, Faded(White, .5f));
    } else if (rule.look == "plain")
        Fill(
            picture, [](Vec2) { return -9.f; }, color);
    else if (rule.look == "glow")
        Fill(
            picture, [](Vec2) { return -9.f; }, Clear),
            [&] {
                for (int y = 0; y < picture.height; y++)
                    for (int x = 0; x < picture.width; x++) {
                        float d = Vec2{(float(x) - half.x) / half.x, (float(y) - half.y) / half.y}.Length();
                        picture.At(x, y) = Pack(Faded(color, Clamp01(1 - d) * Clamp01(1 - d)));
                    }
            }();
    else if (rule.look == "disc" || rule.look == "round") {
        Fill(
            picture, [&](Vec2 p) { return shape::Circle(p, half, least - 1); }, Darker(color, .6f));
        Fill(
            picture, [&](Vec2 p) { return shape::Circle(p, half, least - 4); },
            Shade(Lighter(color, .3f), Darker(color, .1f)));
        if (rule.look == "round") sign(least * 1.25f);
    } else if (rule.look == "item") {  // the kind shows in the outline, the piece in the tint behind it
        std::uint32_t hash = Hash(name);
        Color tint = FromHue(float(hash % 97) / 97, .62f);
        Fill(
            picture, [&](Vec2 p) { return shape::Circle(p, half, least - 8); },
            Shade(Faded(tint, .75f), Faded(tint, .35f)), 14);
        sign(least * 1.7f);
    } else if (rule.look == "bare" && found != rules.glyphs.end())  // stands in the world, so its lines are thin
        DrawGlyph(picture, found->second, half, least * 1.9f, 1.6f);
    else
        sign(least * 1.9f);
    return picture;
}

}  // namespace

std::unique_ptr<SpriteInfo> ArtRules::Draw(std::string_view asked) {
    std::string name(asked);
    for (char& c : name) c = char(std::tolower(static_cast<unsigned char>(c)));
    auto info = std::make_unique<SpriteInfo>();
    const Rules& rules = All();
    Rule rule{{}, "item", 96, 96, {}};
    auto fitting = std::find_if(rules.rules.begin(), rules.rules.end(), [&](auto& one) { return one.Fits(name); });
    if (fitting != rules.rules.end())
        rule = *fitting;
    else if (!rules.glyphs.empty()) {  // unknown: always the same sign for the same name
        auto glyph = rules.glyphs.begin();
        std::advance(glyph, Hash(name) % rules.glyphs.size());
        rule.arguments = {glyph->first};
    }
    info->size = {float(rule.width), float(rule.height)};
    float edge = rule.look == "button" || rule.look == "window" ? 24.f
                 : rule.look == "slot" || rule.look == "tab"    ? 18.f
                                                                : 0;
    if (rule.look == "bar") edge = float(rule.height) / 2 - 1;
    info->border = {edge, edge, edge, edge};
    info->draw = [rule, name] { return DrawLook(rule, name); };
    return info;
}

}  // namespace engine
