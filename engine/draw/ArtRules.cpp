#include "engine/draw/ArtRules.h"

#include <charconv>

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/draw/Effects.h"
#include "engine/draw/Scenery.h"
#include "engine/draw/Shapes.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/Words.h"

namespace engine {

namespace {

struct Piece {  // one shape of a glyph, a small drawing that content/art.rules defines
    enum Shape : char { Disc = 'o', Ring = 'r', Line = 'l', Plate = 'b' };  // any other letter: a polygon
    Color color;
    char shape;
    std::string worn;  // if set, `ArtRules::worn` gives the color for this part
    // Disc: middle and radius. Ring: the same and its thickness. Line: both ends and its thickness. Plate: middle, size
    // and radius of the corners. Polygon: its corners.
    std::vector<float> numbers;
    std::vector<Vec2> corners;  // the numbers as points, for a polygon

    float Distance(Vec2 p) const {
        auto point = [&](std::size_t i) { return Vec2{numbers[i], numbers[i + 1]}; };
        switch (shape) {
            case Disc:
                return shape::Circle(p, point(0), numbers[2]);
            case Ring:
                return EdgeOf(shape::Circle(p, point(0), numbers[2]), numbers[3] / 2);
            case Line:
                return shape::Line(p, point(0), point(2), numbers[4]);
            case Plate:
                return shape::Box(p, point(0), point(2) * .5f, numbers[4]);
            default:
                return shape::Polygon(p, corners);
        }
    }
    float Thickness() const {
        if (shape == Disc) return 2 * numbers[2];
        if (shape == Ring) return numbers[3];
        if (shape == Line) return numbers[4];
        if (shape == Plate) return std::min(numbers[2], numbers[3]);
        Vec2 least = corners[0], most = corners[0];
        for (Vec2 at : corners) {
            least = {std::min(least.x, at.x), std::min(least.y, at.y)};
            most = {std::max(most.x, at.x), std::max(most.y, at.y)};
        }
        return std::min(most.x - least.x, most.y - least.y);
    }
};
using Glyph = std::vector<Piece>;

using WordAlternatives = std::vector<std::vector<std::string>>;  // a name fits if it has all words of one inner list
constexpr std::string_view anyName = "*";

struct Rule {
    WordAlternatives words;
    std::string look;
    int width, height;
    std::vector<std::string> arguments;

    bool Matches(std::string_view bundle, const std::string& name) const {
        return std::any_of(words.begin(), words.end(), [&](auto& all) {
            return std::all_of(all.begin(), all.end(), [&](const std::string& word) {
                if (word.ends_with('/')) return bundle == word.substr(0, word.size() - 1);
                bool meansWholeName = word[0] == '=';
                return meansWholeName ? name == word.substr(1) : name.find(word) != name.npos;
            });
        });
    }
};

WordAlternatives ReadWordAlternatives(const std::string& text) {
    WordAlternatives either;
    for (auto& all : Split(text, ',')) either.push_back(Split(all, '+'));
    return either;
}
bool MatchesWords(const WordAlternatives& either, const Words& words) {
    return std::any_of(either.begin(), either.end(), [&](auto& all) {
        return std::all_of(all.begin(), all.end(), [&](auto& word) { return word == anyName || words.Have(word); });
    });
}

struct Rules {
    std::map<std::string, Color> colors;
    std::vector<std::pair<WordAlternatives, Effect>> effects, sheets;
    std::vector<std::pair<WordAlternatives, Color>> tints;
    std::vector<Land> lands;
    std::vector<std::pair<WordAlternatives, CreatureLook>> creatures;
    std::map<std::string, Glyph> glyphs;
    std::vector<Rule> rules;

    Color FindColor(const std::string& name) const {
        auto found = colors.find(name);
        return found == colors.end() ? Color::Hex(0x8B9699) : found->second;
    }

    bool IsColorName(const std::string& name) const { return name == "-" || colors.contains(name); }

    const Glyph* FindGlyph(const std::string& name) const {  // null if there is none
        auto found = glyphs.find(name);
        return found == glyphs.end() ? nullptr : &found->second;
    }

    void Read(const std::string& text) {
        int number = 0;
        for (auto& line : Split(text, '\n')) {
            number++;
            std::istringstream words(line.substr(0, line.find(" # ")));
            std::string kind, name;
            if (!(words >> kind >> name) || kind[0] == '#') continue;
            if (!ReadLine(kind, name, words))
                LogError("art.rules:" + std::to_string(number) + ": this line is not understood: " + line);
        }
    }

private:
    // These read the words that follow the name in a line. They return false if they do not understand them.

    bool ReadLine(const std::string& kind, const std::string& name, std::istream& words) {
        if (kind == "color") return ReadColor(words, colors[name]);
        if (kind == "glyph") return ReadGlyph(words, glyphs[name]);
        if (kind == "when") return ReadRule(name, words);
        if (kind == "tint") return ReadTint(name, words);
        if (kind == "creature") return ReadCreature(name, words);
        if (kind == "land") return ReadLand(name, words);
        if (kind == "effect") return ReadEffect(name, words, effects);
        if (kind == "sheet") return ReadEffect(name, words, sheets);
        return false;
    }

    static bool ReadColor(std::istream& words, Color& color) {
        std::string word;
        return words >> word && detail::ParseColor(word, color);
    }

    // "color:shape" begins a piece of the glyph. Its numbers follow, separated by commas and blanks.
    bool ReadGlyph(std::istream& words, Glyph& glyph) const {
        for (std::string word; words >> word;) {
            auto colon = word.find(':');
            if (colon != word.npos) {
                std::string color = word.substr(0, colon), wornPart = colors.contains(color) ? "" : color;
                glyph.push_back({FindColor(color), word[colon + 1], wornPart, {}, {}});
                continue;
            }
            Piece& piece = glyph.back();
            auto& numbers = piece.numbers;
            for (auto& part : Split(word, ',')) numbers.push_back(float(ToDoubleOr0(part)));
            if (numbers.size() % 2 == 0) piece.corners.push_back({numbers.end()[-2], numbers.end()[-1]});
        }
        return true;
    }

    bool ReadRule(const std::string& name, std::istream& words) {
        Rule rule;
        rule.words = ReadWordAlternatives(name);
        std::string size;
        bool good = words >> rule.look >> size && std::sscanf(size.c_str(), "%dx%d", &rule.width, &rule.height) == 2;
        for (std::string argument; words >> argument;) rule.arguments.push_back(argument);
        rules.push_back(std::move(rule));
        return good;
    }

    bool ReadTint(const std::string& name, std::istream& words) {
        std::string color;
        words >> color;
        tints.emplace_back(ReadWordAlternatives(name), FindColor(color));
        return IsColorName(color);
    }

    bool ReadCreature(const std::string& name, std::istream& words) {
        CreatureLook look;
        std::string color;
        bool good = words >> look.build >> color >> look.size && IsColorName(color) &&
                    std::ranges::find(CreatureLook::builds, look.build) != std::end(CreatureLook::builds);
        if (color != "-") look.color = FindColor(color);
        for (std::string trait; words >> trait;) {
            good &= CreatureLook::IsTrait(trait);
            look.traits.push_back(trait);
        }
        creatures.emplace_back(ReadWordAlternatives(name), std::move(look));
        return good;
    }

    bool ReadLand(const std::string& name, std::istream& words) {
        Land land{name};
        for (Color* color : {&land.high, &land.low, &land.far, &land.near, &land.ground, &land.path})
            if (!ReadColor(words, *color)) return false;
        for (std::string thing; words >> thing;)
            if (thing == "underground")
                land.underground = true;
            else
                land.things.push_back(thing);
        if (land.things.empty()) return false;
        lands.push_back(std::move(land));
        return true;
    }

    bool ReadEffect(const std::string& name, std::istream& words,
                    std::vector<std::pair<WordAlternatives, Effect>>& all) const {
        Effect effect;
        std::string color;
        bool good =
            words >> effect.kind >> color >> effect.seconds >> effect.count && effect.seconds > 0 && IsColorName(color);
        effect.color = FindColor(color);
        for (std::string word; words >> word;) {
            if (word == "loops") effect.loops = true;
            if (word == "stands") effect.stands = true;
            if (word == "any") effect.general = true;
        }
        all.emplace_back(ReadWordAlternatives(name), effect);
        return good;
    }
};

const Rules& LoadedRules() {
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

Color ColorFromHue(float hue, float light) {
    auto part = [&](float shift) { return light + .28f * std::cos(6.2832f * (hue + shift)); };
    return {part(0), part(.33f), part(.67f), 1};
}

const Color ink = Color::Hex(0x17323A);

// Where a glyph, which has 100 x 100 units, lies in a picture.
struct GlyphPlace {
    Vec2 centre;
    float size;
    float Scale() const { return size / 100; }
    // Distance to the edge of a piece that is larger by `outline` on all sides.
    float Distance(const Piece& piece, Vec2 p, float outline = 0) const {
        Vec2 inGlyph{(p.x - centre.x) / Scale() + 50, (p.y - centre.y) / Scale() + 50};
        return (piece.Distance(inGlyph) - outline) * Scale();
    }
};

// Light comes from the upper left, so a piece is light at this side and dark at the other.
void DrawRims(Picture& picture, const Piece& piece, const GlyphPlace& place) {
    float width = std::min(std::max(3.f, place.Scale() * 1.5f), piece.Thickness() * place.Scale() / 4);
    Vec2 toLowerRight{.65f * width, .76f * width};
    auto fillRim = [&](Vec2 side, Color color) {
        auto rim = [&](Vec2 p) { return Without(place.Distance(piece, p), place.Distance(piece, p + side)); };
        Fill(picture, rim, color);
    };
    fillRim(toLowerRight, Faded(Darker(piece.color, .45f), .5f));
    fillRim(toLowerRight * -1, Faded(Lighter(piece.color, .7f), .6f));
}

void DrawPiece(Picture& picture, const Piece& piece, const GlyphPlace& place) {
    constexpr int edge = 1, left = 0, right = 1 << 20;  // the whole width
    int top = int(place.centre.y - place.size / 2), bottom = int(place.centre.y + place.size / 2);
    auto shape = [&](Vec2 p) { return place.Distance(piece, p); };
    Fill(picture, shape, Shade(Lighter(piece.color, .18f), Darker(piece.color, .18f)), edge, left, top, right, bottom);
    DrawRims(picture, piece, place);
}

void DrawGlyph(Picture& picture, const Glyph& glyph, Vec2 centre, float size, float thinnestOutline = 4) {
    GlyphPlace place{centre, size};
    float outline = std::max(thinnestOutline, 2.2f / place.Scale());  // in the glyph's units
    for (auto& piece : glyph) {  // all outlines come first, so that they surround the whole glyph
        auto larger = [&](Vec2 p) { return place.Distance(piece, p, outline); };
        Fill(picture, larger, ink);
    }
    for (auto& piece : glyph) DrawPiece(picture, piece, place);
}

// The crack in a broken thing, as it crosses one row of pixels.
struct CrackInRow {
    float x;
    float slant;  // turns a distance along the row into the real one, as the crack is not upright

    float DistanceFromLeft(int pixel) const { return (float(pixel) + .5f - x) * slant; }  // below 0: left of it
};
CrackInRow FindCrack(const Picture& picture, int row) {
    static constexpr float zigzag[] = {.56f, .5f, .6f, .5f, .58f};  // from the top down, in parts of the width
    constexpr int steps = int(std::size(zigzag)) - 1;
    float width = float(picture.width), height = float(picture.height);
    float stepsDown = float(row) / height * steps;
    int step = std::min(int(stepsDown), steps - 1);
    float lean = (zigzag[step + 1] - zigzag[step]) * width;
    return {.x = zigzag[step] * width + lean * (stepsDown - float(step)),
            .slant = 1 / std::hypot(1.f, lean * steps / height)};
}

// Returns a pixel as it is in a part of the thing, with an inked line along the part's edge. The pixel is so far
// outside that edge, or inside if the distance is below 0.
std::uint32_t CutPixel(std::uint32_t pixel, float outside) {
    constexpr float lineWidth = 3;
    std::uint32_t cut = 0, black = Pack(ink);
    float kept = Clamp01(.5f - outside), inked = Clamp01(outside + lineWidth + .5f);
    float alpha = float(pixel >> 24) / 255;
    for (int shift = 0; shift < 32; shift += 8) {
        float own = float(pixel >> shift & 255), dark = float(black >> shift & 255) * alpha;
        cut |= std::uint32_t((own + (dark - own) * inked) * kept + .5f) << shift;
    }
    return cut;
}

void PutIfVisible(Picture& picture, int x, int y, std::uint32_t pixel) {
    bool isInside = x < picture.width && y < picture.height, isVisible = pixel >> 24;
    if (isInside && isVisible) picture.At(x, y) = pixel;
}

// The picture of a broken thing: its left half, and beside it a chip, which is the lower part of the right half.
Picture Broken(const Picture& whole) {
    constexpr int chipAside = 9, chipDown = 4;  // how far the chip has fallen
    Picture broken(whole.width, whole.height);
    broken.pixelsPerUnit = whole.pixelsPerUnit;
    for (int y = 0; y < whole.height; y++) {
        CrackInRow crack = FindCrack(whole, y);
        float aboveChip = float(whole.height) * .6f - float(y);
        for (int x = 0; x < whole.width; x++) {
            float outsideHalf = crack.DistanceFromLeft(x), outsideChip = std::max(-outsideHalf, aboveChip);
            if (outsideHalf < 1) broken.At(x, y) = CutPixel(whole.At(x, y), outsideHalf);
            if (outsideChip < 1)
                PutIfVisible(broken, x + chipAside, y + chipDown, CutPixel(whole.At(x, y), outsideChip));
        }
    }
    return broken;
}
void BlendOver(Picture& onto, const Picture& over) {
    for (std::size_t i = 0; i < onto.pixels.size(); i++) {
        std::uint32_t top = over.pixels[i];
        std::uint32_t below = onto.pixels[i];
        std::uint32_t rest = 255 - (top >> 24);
        std::uint32_t mixed = 0;
        for (int shift = 0; shift < 32; shift += 8)
            mixed |= std::min((top >> shift & 255) + (below >> shift & 255) * rest / 255, 255u) << shift;
        onto.pixels[i] = mixed;
    }
}

// Leaves only what lies inside the shape.
void Clip(Picture& picture, const std::function<float(Vec2)>& distance) {
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            float seen = Clamp01(.5f - distance({float(x) + .5f, float(y) + .5f}));
            std::uint32_t& pixel = picture.At(x, y);
            std::uint32_t clipped = 0;
            for (int shift = 0; shift < 32; shift += 8)
                clipped |= std::uint32_t(float(pixel >> shift & 255) * seen + .5f) << shift;
            pixel = clipped;
        }
}

// The uppermost part of a shape, which catches the light.
auto UpperEdge(const auto& shape, float high) {
    return [=](Vec2 p) { return Without(shape(p), shape({p.x, p.y - high})); };
}

struct PlateStyle {
    float round, edge;  // radius of its corners, and width of the dark edge
    bool shiny = false;
};
void DrawPlate(Picture& picture, Color color, const PlateStyle& style) {
    auto [round, edge, shiny] = style;
    Vec2 half{float(picture.width) / 2, float(picture.height) / 2};
    // A box that is smaller than the picture by `inset` on each side, and lies higher by `raised`.
    auto box = [&](float inset, float raised = 0) {
        return [=](Vec2 p) {
            Vec2 halfSize{half.x - inset, half.y - inset - std::fabs(raised)};
            return shape::Box(p, {half.x, half.y - raised}, halfSize, round - inset);
        };
    };
    Fill(picture, box(1), Shade(Darker(color, .55f), Darker(color, .75f)));  // the edge; the face lies on it
    Fill(picture, box(1 + edge, edge / 2), Shade(Lighter(color, .22f), Darker(color, .12f)));
    if (!shiny) return;
    auto shine = box(3 + edge, edge / 2);
    auto upperHalf = [&](Vec2 p) { return Within(shine(p), Above(p, half.y * .92f)); };
    Fill(picture, UpperEdge(shine, 3), Faded(White, .45f));
    Fill(picture, upperHalf, Faded(White, .10f));
}

void DrawCornerStuds(Picture& picture, Color gold) {
    float width = float(picture.width), height = float(picture.height);
    for (float x : {8.f, width - 8})
        for (float y : {8.f, height - 8}) {
            auto outline = [=](Vec2 p) { return shape::Circle(p, {x, y}, 7); };
            auto stud = [=](Vec2 p) { return shape::Circle(p, {x, y}, 5); };
            Fill(picture, outline, ink);
            Fill(picture, stud, Shade(Lighter(gold, .5f), gold));
        }
}

// Draws boxes over each other. Each leaves a line of the one before in sight.
void DrawWindowFrame(Picture& picture, Color color) {
    Vec2 half{float(picture.width) / 2, float(picture.height) / 2};
    auto box = [&](float inset) {  // smaller than the picture by so much on each side
        return [=](Vec2 p) { return shape::Box(p, half, half - Vec2{inset, inset}, 18 - inset); };
    };
    const Color gold = Color::Hex(0xC9953A);
    Color lit{std::min(1.f, color.r * 1.35f), std::min(1.f, color.g * 1.35f), std::min(1.f, color.b * 1.35f), color.a};
    bool isPaper = color.g > .7f;  // `lit` would turn it white and grey
    Shade inside = isPaper ? Shade(Lighter(color, .25f), Darker(color, .06f)) : Shade(lit, Darker(color, .25f));
    Fill(picture, box(0), Faded(ink, .9f));
    Fill(picture, box(2), Shade(Lighter(gold, .35f), Darker(gold, .25f)));
    Fill(picture, box(5), ink);
    Fill(picture, box(7), inside);
    Fill(picture, UpperEdge(box(9), 2), Faded(White, .25f));
    DrawCornerStuds(picture, gold);
}

float FlatCorner(const Rule& rule) { return std::min(16.f, float(rule.height) / 2); }

// A tab with a gold edge; only the edge if the color is clear.
void DrawChosenTab(Picture& picture, Color color) {
    Vec2 half{float(picture.width) / 2, float(picture.height) / 2};
    auto box = [&](float inset) {  // smaller than the picture by so much on each side
        return [=](Vec2 p) { return shape::Box(p, half, half - Vec2{inset, inset}, 14 - inset); };
    };
    const Color gold = Color::Hex(0xFFD66B);
    Fill(picture, box(1), ink);
    Fill(picture, box(3), Shade(Lighter(gold, .3f), Darker(gold, .12f)));
    if (color.a) return Fill(picture, box(7), Shade(Lighter(color, .1f), Darker(color, .12f)));
    Fill(picture, box(7), ink);
    auto outsideTab = [&](Vec2 p) { return -box(8)(p); };
    Clip(picture, outsideTab);
}

constexpr float ribbonTop = 3, roomBelowRibbon = 13;  // for its folded ends, which hang lower

void DrawRibbonEnd(Picture& picture, Color color, bool isRight) {
    float width = float(picture.width), height = float(picture.height), bottom = height - roomBelowRibbon;
    auto at = [=](float x, float y) { return Vec2{isRight ? width - x : x, y}; };
    std::vector<Vec2> tail{at(4, 14), at(42, 14), at(42, height - 4), at(4, height - 4), at(15, height / 2 + 5)};
    std::vector<Vec2> fold{at(26, bottom), at(42, bottom), at(42, height - 4)};  // joins the tail to the band
    auto outline = [&](Vec2 p) { return shape::Polygon(p, tail) - 2; };
    auto tailShape = [&](Vec2 p) { return shape::Polygon(p, tail); };
    auto foldShape = [&](Vec2 p) { return shape::Polygon(p, fold); };
    Fill(picture, outline, Faded(ink, .8f));
    Fill(picture, tailShape, Shade(Darker(color, .1f), Darker(color, .3f)));
    Fill(picture, foldShape, Darker(color, .6f));
}

void DrawRibbonBand(Picture& picture, Color color) {
    float width = float(picture.width), top = ribbonTop, bottom = float(picture.height) - roomBelowRibbon;
    auto band = [=](Vec2 p, float larger = 0) {
        Vec2 halfSize{width / 2 - 25 + larger, (bottom - top) / 2 + larger};
        return shape::Box(p, {width / 2, (top + bottom) / 2}, halfSize, 2);
    };
    auto outline = [&](Vec2 p) { return band(p, 2); };
    Fill(picture, outline, Faded(ink, .8f));
    Fill(picture, band, Shade(Lighter(color, .16f), Darker(color, .16f)));
    for (float y : {top + 5, bottom - 5}) {  // a light line along each edge
        auto line = [&](Vec2 p) { return Within(EdgeOf(Above(p, y), 1), band(p)); };
        Fill(picture, line, Faded(White, .45f));
    }
}

// A band with folded ends.
void DrawRibbon(Picture& picture, Color color) {
    DrawRibbonEnd(picture, color, false);
    DrawRibbonEnd(picture, color, true);
    DrawRibbonBand(picture, color);
}

// Draws a glyph that stands at `foot` in a landscape: without outlines, and faded into `haze`.
void DrawDistantGlyph(Picture& picture, const Glyph& glyph, Vec2 foot, float size, Color haze, float pale) {
    float scale = size / 100;
    constexpr Vec2 footOfGlyph{50, 94};  // of its 100 x 100 units
    auto local = [&](Vec2 p) {
        return Vec2{(p.x - foot.x) / scale + footOfGlyph.x, (p.y - foot.y) / scale + footOfGlyph.y};
    };
    auto pixel = [&](float units) { return int(units * picture.pixelsPerUnit); };
    int left = pixel(foot.x - size / 2), right = pixel(foot.x + size / 2);
    int top = pixel(foot.y - size * .94f), bottom = pixel(foot.y + size * .06f);
    for (auto& piece : glyph)
        Fill(
            picture, [&](Vec2 p) { return piece.Distance(local(p)) * scale; },
            Shade(Mix(Lighter(piece.color, .12f), haze, pale), Mix(Darker(piece.color, .12f), haze, pale)), 1, left,
            top, right, bottom);
}

// Finds the land whose name is in `name`, else the land with the number that `name` begins with. Numbers beyond the
// last land begin again with the first, in another light.
Land FindLand(const std::string& name) {
    const auto& lands = LoadedRules().lands;
    if (lands.empty()) return {"none", {}, {}, {}, {}, {}, {}, {"tree"}};
    for (auto& land : lands)
        if (name.find(land.name) != name.npos) return land;
    int number = std::max(1, ToIntOr0(name.substr(0, name.find_first_not_of("0123456789")))) - 1;
    int count = int(lands.size());
    Land land = lands[std::size_t(number % count)];
    static constexpr std::uint32_t lights[] = {0xFFFFFF, 0xF2A67A, 0x5F6FB0, 0xE7D27A, 0x9A6FB8};
    if (int round = number / count % int(std::size(lights)))
        for (Color* color : {&land.high, &land.low, &land.far, &land.near, &land.ground, &land.path})
            *color = Mix(*color, Color::Hex(lights[round]), .28f);
    return land;
}

// --- The looks that a rule can choose

struct Drawing {
    const Rule& rule;
    const std::string &name, &asked;            // the picture's name in lower case, and as it was asked for
    std::string firstArgument, secondArgument;  // the rule's arguments, empty if there are none
    Color color;                                // the one that the first argument names
    Vec2 middle;                                // of the picture, and so half of its size
    float radius;                               // of the largest circle in it
    Picture& picture;
};

// Draws the glyph that the last argument names.
void DrawSign(Drawing& drawing, float size, float thinnestOutline = 4) {
    const std::string& name = drawing.secondArgument.empty() ? drawing.firstArgument : drawing.secondArgument;
    if (const Glyph* glyph = LoadedRules().FindGlyph(name))
        DrawGlyph(drawing.picture, *glyph, drawing.middle, size, thinnestOutline);
}

Stand ThingPainter(Picture& picture) {  // for landscapes
    return [&](const std::string& thing, Vec2 foot, float size, Color haze, float pale) {
        if (const Glyph* glyph = LoadedRules().FindGlyph(thing))
            DrawDistantGlyph(picture, *glyph, foot, size, haze, pale);
    };
}

// The rule's argument is a land, or "land" for the one whose number is at the end of the picture's name. Without an
// argument it is a wood.
void DrawScene(Drawing& drawing) {
    const std::string& landName = drawing.firstArgument;
    Stand paintThing = ThingPainter(drawing.picture);
    if (landName.empty()) return DrawLandscape(drawing.picture, drawing.name, nullptr, paintThing);
    std::string numberInName = drawing.name.substr(drawing.name.find_last_not_of("0123456789") + 1);
    Land land = FindLand(landName == "land" ? numberInName : landName);
    DrawLandscape(drawing.picture, drawing.name, &land, paintThing);
}

// Layers and ground are large, so they are drawn at half the resolution.
void HalveResolution(Drawing& drawing) {
    drawing.picture = Picture(drawing.rule.width / 2, drawing.rule.height / 2);
    drawing.picture.pixelsPerUnit = .5f;
}

void DrawLayer(Drawing& drawing) {
    HalveResolution(drawing);
    DrawLandscapeLayer(drawing.picture, drawing.firstArgument, FindLand(drawing.name), Hash(drawing.name),
                       ThingPainter(drawing.picture));
}

void DrawGround(Drawing& drawing) {
    HalveResolution(drawing);
    DrawGroundCover(drawing.picture, drawing.firstArgument, Hash(drawing.name));
}

void DrawFlat(Drawing& drawing) {
    auto box = [&](Vec2 p) {
        return shape::Box(p, drawing.middle, drawing.middle - Vec2{1, 1}, FlatCorner(drawing.rule) - 1);
    };
    Fill(drawing.picture, box, drawing.color);
}

void DrawBar(Drawing& drawing) {
    DrawPlate(drawing.picture, drawing.color,
              {.round = drawing.middle.y, .edge = 2, .shiny = drawing.firstArgument != "ink"});
}

// A band with a light line along each edge.
void DrawStrip(Drawing& drawing) {
    // How far a point is beyond the picture's upper or lower edge; below 0 inside.
    auto beyondEdge = [&](Vec2 p) { return EdgeOf(Above(p, drawing.middle.y), drawing.middle.y); };
    constexpr float free = 4, toLine = 9;  // from the edge to the band and to its lines
    auto band = [&](Vec2 p) { return beyondEdge(p) + free; };
    auto lines = [&](Vec2 p) { return EdgeOf(beyondEdge(p) + toLine, 1.2f); };
    Fill(drawing.picture, band, Shade(Lighter(drawing.color, .1f), Darker(drawing.color, .15f)));
    Fill(drawing.picture, lines, Faded(White, .5f));
}

void DrawPlain(Drawing& drawing) {
    auto everywhere = [](Vec2) { return -9.f; };
    Fill(drawing.picture, everywhere, drawing.color);
}

void DrawGlow(Drawing& drawing) {
    for (int y = 0; y < drawing.picture.height; y++)
        for (int x = 0; x < drawing.picture.width; x++) {
            Vec2 fromMiddle{(float(x) - drawing.middle.x) / drawing.middle.x,
                            (float(y) - drawing.middle.y) / drawing.middle.y};
            float light = Clamp01(1 - fromMiddle.Length());
            drawing.picture.At(x, y) = Pack(Faded(drawing.color, light * light));
        }
}

auto DiscIn(const Drawing& drawing, float margin) {
    return [middle = drawing.middle, radius = drawing.radius - margin](Vec2 p) {
        return shape::Circle(p, middle, radius);
    };
}

void DrawDisc(Drawing& drawing) {
    Fill(drawing.picture, DiscIn(drawing, 1), Darker(drawing.color, .6f));
    Fill(drawing.picture, DiscIn(drawing, 4), Shade(Lighter(drawing.color, .3f), Darker(drawing.color, .1f)));
}

void DrawSignOnDisc(Drawing& drawing) {
    DrawDisc(drawing);
    DrawSign(drawing, drawing.radius * 1.25f);
}

void DrawSignOnPlate(Drawing& drawing) {
    DrawPlate(drawing.picture, Darker(drawing.color, .45f), {.round = 16, .edge = 3});
    DrawSign(drawing, drawing.radius * 1.5f);
}

// The face of a character or creature on a disc. The rule's second argument names it, or else the picture's name does.
void DrawFace(Drawing& drawing) {
    Fill(drawing.picture, DiscIn(drawing, 1), Darker(drawing.color, .6f));
    Fill(drawing.picture, DiscIn(drawing, 4), Shade(Lighter(drawing.color, .35f), Darker(drawing.color, .1f)));
    if (!ArtRules::portrait) return;
    Picture face(drawing.picture.width, drawing.picture.height);
    bool isNamedByRule = !drawing.secondArgument.empty();
    const std::string& figure = isNamedByRule ? drawing.secondArgument : drawing.asked;
    ArtRules::portrait(face, figure, ArtRules::PortraitPart::Face);
    Clip(face, DiscIn(drawing, 4));
    BlendOver(drawing.picture, face);
}

// A whole figure. Its name is the picture's, with the rule's argument behind it. With the argument "dim" only the
// outline is drawn, of a character that the player has never had: "FoxDim" is the outline of "FoxLobby".
void DrawPortrait(Drawing& drawing) {
    if (!ArtRules::portrait) return;
    constexpr auto whole = ArtRules::PortraitPart::WholeFigure;
    bool isOutline = drawing.firstArgument == "dim";
    if (!isOutline) return ArtRules::portrait(drawing.picture, drawing.asked + drawing.firstArgument, whole);
    ArtRules::portrait(drawing.picture, drawing.asked.substr(0, drawing.asked.rfind("Dim")) + "Lobby", whole);
    for (auto& pixel : drawing.picture.pixels) pixel = Pack(Faded(ink, float(pixel >> 24) / 255 * .8f));
}

constexpr float effectMoment = .38f;  // pictures show an effect at this part of its time

// The rule's arguments are the effect's colour and kind. What it leaves open follows from the picture's name.
Effect ChooseEffect(const Drawing& drawing) {
    constexpr const char* kinds[] = {"flash", "slash", "drops", "stars", "blast",
                                     "moon",  "rise",  "frost", "bolt",  "ring"};
    std::uint32_t hash = Hash(drawing.name);
    Effect effect{drawing.secondArgument, drawing.color};
    if (drawing.secondArgument.empty()) effect.kind = kinds[hash % std::size(kinds)];
    if (drawing.firstArgument != "-") return effect;
    effect.color = ColorFromHue(float(hash % 97) / 97, .62f);
    for (auto& [words, tint] : LoadedRules().tints)
        if (MatchesWords(words, Words(drawing.name))) effect.color = tint;
    return effect;
}

void DrawEffect(Drawing& drawing) { ChooseEffect(drawing).Paint(drawing.picture, effectMoment); }

void DrawSpell(Drawing& drawing) {
    Effect effect = ChooseEffect(drawing);
    DrawPlate(drawing.picture, Darker(effect.color, .6f), {.round = 16, .edge = 3});
    Picture inside(drawing.picture.width, drawing.picture.height);
    effect.Paint(inside, effectMoment);
    auto faceOfPlate = [&](Vec2 p) {
        return shape::Box(p, {drawing.middle.x, drawing.middle.y - 1.5f}, drawing.middle - Vec2{5, 6.5f}, 11);
    };
    Clip(inside, faceOfPlate);
    BlendOver(drawing.picture, inside);
}

// Draws the stars of a thing down its left side, from the top, as the amount that the player owns is written below.
void DrawStars(Drawing& drawing, int count) {
    const Glyph* star = LoadedRules().FindGlyph("star");
    if (!star) return;
    float apart = std::min(14.f, drawing.middle.y * 1.5f / float(std::max(1, count)));
    for (int i = 0; i < count; i++)
        DrawGlyph(drawing.picture, *star, {drawing.middle.x * .25f, drawing.middle.y * .25f + apart * float(i)}, 19, 7);
}

// Gives a glyph the colours that the thing has where a figure wears it.
Glyph InColorsOf(const std::string& thing, Glyph glyph) {
    for (auto& piece : glyph)
        if (!piece.worn.empty() && ArtRules::worn) piece.color = ArtRules::worn(thing, piece.worn);
    return glyph;
}

// A thing on a faint light. The second argument can be "broken", a number of stars, "level" if that number is the last
// letter of the name, or "=NAME" for a thing with the colours of another one.
void DrawItem(Drawing& drawing) {
    const std::string& detail = drawing.secondArgument;
    bool isBroken = detail == "broken", isLikeOther = detail.starts_with('=');
    constexpr float softEdge = 40;
    Fill(drawing.picture, DiscIn(drawing, 22), Faded(White, .3f), softEdge);
    if (const Glyph* glyph = LoadedRules().FindGlyph(drawing.firstArgument)) {
        std::string thingWithColors = isLikeOther ? detail.substr(1) : drawing.asked;
        Picture thing(drawing.picture.width, drawing.picture.height);
        DrawGlyph(thing, InColorsOf(thingWithColors, *glyph), drawing.middle, drawing.radius * 1.7f);
        BlendOver(drawing.picture, isBroken ? Broken(thing) : thing);
    }
    bool hasStars = !detail.empty() && !isBroken && !isLikeOther;
    if (!hasStars) return;
    char stars = detail == "level" ? drawing.name.back() : detail[0];
    if (std::isdigit(static_cast<unsigned char>(stars))) DrawStars(drawing, stars - '0');
}

// Stands in the world, so its lines are thin.
void DrawBare(Drawing& drawing) {
    DrawSign(drawing, drawing.radius * 1.9f, std::min(1.6f, 640 / float(drawing.rule.width)));
}

void DrawIcon(Drawing& drawing) { DrawSign(drawing, drawing.radius * 1.9f); }

constexpr struct {
    std::string_view name;
    void (*draw)(Drawing& drawing);
} looks[] = {
    {"scene", DrawScene},
    {"layer", DrawLayer},
    {"ground", DrawGround},
    {"window", [](Drawing& drawing) { DrawWindowFrame(drawing.picture, drawing.color); }},
    {"foot", [](Drawing& drawing) { DrawWindowFoot(drawing.picture, drawing.color, ThingPainter(drawing.picture)); }},
    {"button",
     [](Drawing& drawing) { DrawPlate(drawing.picture, drawing.color, {.round = 20, .edge = 4, .shiny = true}); }},
    {"tab",
     [](Drawing& drawing) { DrawPlate(drawing.picture, drawing.color, {.round = 14, .edge = 3, .shiny = true}); }},
    {"slot", [](Drawing& drawing) { DrawPlate(drawing.picture, drawing.color, {.round = 16, .edge = 3}); }},
    {"bar", DrawBar},
    {"chosen", [](Drawing& drawing) { DrawChosenTab(drawing.picture, drawing.color); }},
    {"ribbon", [](Drawing& drawing) { DrawRibbon(drawing.picture, drawing.color); }},
    {"flat", DrawFlat},
    {"strip", DrawStrip},
    {"plain", DrawPlain},
    {"glow", DrawGlow},
    {"disc", DrawDisc},
    {"round", DrawSignOnDisc},
    {"badge", DrawSignOnPlate},
    {"face", DrawFace},
    {"portrait", DrawPortrait},
    {"effect", DrawEffect},
    {"spell", DrawSpell},
    {"item", DrawItem},
    {"bare", DrawBare},
};

Picture DrawByRule(const Rule& rule, const std::string& name, const std::string& asked) {
    std::string first = rule.arguments.empty() ? "" : rule.arguments[0];
    std::string second = rule.arguments.size() < 2 ? "" : rule.arguments[1];
    Vec2 middle{float(rule.width) / 2, float(rule.height) / 2};
    Picture picture(rule.width, rule.height);
    Drawing drawing{.rule = rule,
                    .name = name,
                    .asked = asked,
                    .firstArgument = first,
                    .secondArgument = second,
                    .color = LoadedRules().FindColor(first),
                    .middle = middle,
                    .radius = std::min(middle.x, middle.y),
                    .picture = picture};
    auto draw = DrawIcon;  // for "icon" and any other word
    for (auto& look : looks)
        if (look.name == rule.look) draw = look.draw;
    draw(drawing);
    return picture;
}

}  // namespace

CreatureLook ArtRules::FindCreatureLook(std::string_view name) {
    Words words(name);
    for (auto& [either, rule] : LoadedRules().creatures)
        if (MatchesWords(either, words)) return rule;
    return {};
}

static std::optional<Effect> Pick(const std::vector<std::pair<WordAlternatives, Effect>>& effects,
                                  std::string_view name) {
    Words words(name);
    for (auto& [either, effect] : effects)
        if (MatchesWords(either, words)) {
            Effect found = effect;
            auto tint =
                std::ranges::find_if(LoadedRules().tints, [&](auto& one) { return MatchesWords(one.first, words); });
            if (tint != LoadedRules().tints.end()) found.color = tint->second;
            return found;
        }
    return std::nullopt;
}
std::optional<Effect> Effect::FindByName(std::string_view name) {
    auto effect = Pick(LoadedRules().effects, name);
    return effect && effect->kind != "creature" ? effect : std::nullopt;
}
std::optional<Effect> Effect::Sheet(std::string_view name) {
    auto sheet = Pick(LoadedRules().sheets, name);
    return sheet ? sheet : FindByName(name);
}

// Finds a picture by its number in a sheet that no bundle has: "Naga_Attack1_3" is the fourth of "Naga_Attack1".
static Sprite FindSheetSprite(std::string_view name) {
    auto last = name.rfind('_');
    bool hasTwoUnderscores = last != name.npos && name.rfind('_', last - 1) != name.npos;
    if (!hasTwoUnderscores || name.find_first_not_of("0123456789", last + 1) != name.npos) return {};
    auto effect = Pick(LoadedRules().sheets, name.substr(0, last));
    return effect ? effect->Picture(ToIntOr0(name.substr(last + 1)) % effect->count) : Sprite();
}

static Rule ChooseRule(std::string_view bundle, const std::string& name, std::string_view asked) {
    const Rules& rules = LoadedRules();
    for (auto& rule : rules.rules)
        if (rule.Matches(bundle, name)) return rule;
    Rule rule{{}, "item", 96, 96, {}};
    if (rules.glyphs.empty()) return rule;
    // No rule fits: the name chooses a glyph, always the same one.
    auto glyph = rules.glyphs.begin();
    std::advance(glyph, Hash(name) % rules.glyphs.size());
    rule.arguments = {glyph->first};
    LogError("no file and no rule of content/art.rules has the picture \"" + std::string(asked) + "\"");
    return rule;
}

// The widths of the edges that are not stretched with the picture.
static Box BorderOf(const Rule& rule) {
    if (rule.look == "ribbon") return {52, 0, 52, 0};
    float width = 0;
    if (rule.look == "button" || rule.look == "window") width = 24;
    if (rule.look == "slot" || rule.look == "tab" || rule.look == "chosen") width = 18;
    if (rule.look == "bar") width = float(rule.height) / 2;
    if (rule.look == "flat") width = FlatCorner(rule);
    return {width, width, width, width};
}

// Whether another thread draws the picture, because it takes long.
static bool IsDrawnAside(const Rule& rule) {
    constexpr int large = 300;
    if (rule.look == "bare") return rule.width >= large;
    return rule.look == "scene" || rule.look == "foot" || rule.look == "layer" || rule.look == "ground";
}

// The same picture under another name.
static std::unique_ptr<SpriteInfo> SecondSprite(const Sprite& original) {
    auto info = std::make_unique<SpriteInfo>(*original.operator->());
    info->sheet = original.operator->();
    info->page = -1;
    return info;
}

static std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = char(std::tolower(static_cast<unsigned char>(c)));
    return lower;
}

std::unique_ptr<SpriteInfo> ArtRules::Draw(std::string_view bundle, std::string_view asked) {
    if (Sprite picture = FindSheetSprite(asked)) return SecondSprite(picture);
    std::string name = Lower(asked);
    Rule rule = ChooseRule(bundle, name, asked);
    auto info = std::make_unique<SpriteInfo>();
    info->size = {float(rule.width), float(rule.height)};
    info->border = BorderOf(rule);
    if (rule.look == "layer") info->pivot.y = layerPivotHeight / info->size.y;
    bool hasFoot = rule.look == "window" && rule.arguments.size() > 1;
    if (hasFoot) info->foot = Sprites::Find(rule.arguments[1]).operator->();
    info->draw = [rule, name, asked = std::string(asked)] { return DrawByRule(rule, name, asked); };
    info->aside = IsDrawnAside(rule);
    return info;
}

}  // namespace engine
