#include "engine/draw/Painter.h"

#include "engine/draw/Corner.h"

namespace engine {

// Not inlined into Add, which runs for every quad, because it is rarely called.
[[gnu::noinline]] void Painter::Vertices::Grow(std::size_t minCount) {
    room = std::max(minCount, room * 2);
    auto more = std::make_unique_for_overwrite<Vertex[]>(room);
    std::copy_n(all.get(), count, more.get());
    all = std::move(more);
}

void Painter::Clear() {
    vertices.clear();
    indices.clear();
    batches.clear();
    clips.clear();
    open = none;
    opacity = 1;
}

void Painter::PushClip(Box pixels) {
    if (!clips.empty()) {
        const Box& outer = clips.back();
        pixels = {std::max(pixels.left, outer.left), std::max(pixels.bottom, outer.bottom),
                  std::min(pixels.right, outer.right), std::min(pixels.top, outer.top)};
    }
    clips.push_back(pixels);
    open = none;
}
void Painter::PopClip() {
    clips.pop_back();
    open = none;
}
bool Painter::IsFullyClipped() const {
    return !clips.empty() && (clips.back().Width() < 1 || clips.back().Height() < 1);
}

// Draws the sprite's art if the screen has not shown it yet. Returns false if the clip hides the whole box: then the
// art waits, so that a long list does not first draw the pictures of all its rows.
bool Painter::SeeArt(const SpriteInfo& sprite, const Flat& place, const Box& box) const {
    bool isDrawn = sprite.page >= 0;
    if (isDrawn) return true;
    if (!clips.empty() && !clips.back().Overlaps(ToPixels(place, box))) return false;
    Pages::See(sprite);
    return true;
}

Box Painter::ToPixels(const Flat& place, const Box& box) const {
    Flat m = view * place;
    Box all{1e9f, 1e9f, -1e9f, -1e9f};
    for (Vec2 corner :
         {Vec2{box.left, box.bottom}, Vec2{box.left, box.top}, Vec2{box.right, box.bottom}, Vec2{box.right, box.top}}) {
        Vec2 p = m * corner;
        all = {std::min(all.left, p.x), std::min(all.bottom, p.y), std::max(all.right, p.x), std::max(all.top, p.y)};
    }
    return all;
}

[[gnu::noinline]] void Painter::Begin(int page) {
    Pages::Use(page);
    Batch& batch = batches.emplace_back();  // filled in place, because a copy would wait for what was just written
    batch.page = page;
    batch.firstVertex = int(vertices.size());
    batch.firstIndex = int(indices.size());
    if (!clips.empty()) batch.clip = clips.back();
}

void Painter::Quad(const Flat& place, const Box& box, int page, const Box& uv, std::uint32_t color) {
    if (IsFullyClipped()) return;
    CornerTransform in(view * place);
    Vertex* to = AddQuads(page);
    Put(to[0], in.At({box.left, box.bottom}, uv.left, uv.bottom), color);
    Put(to[1], in.At({box.right, box.bottom}, uv.right, uv.bottom), color);
    Put(to[2], in.At({box.right, box.top}, uv.right, uv.top), color);
    Put(to[3], in.At({box.left, box.top}, uv.left, uv.top), color);
}

void Painter::Rectangle(const Flat& place, const Box& box, Color color) {
    auto white = Pages::White();
    Quad(place, box, white.page, white.uv, PackColorWithOpacity(color));
}

void Painter::Image(const Flat& place, const Box& box, const Sprite& sprite, Color color, bool flipX) {
    if (!sprite) return Rectangle(place, box, color);
    if (!SeeArt(*sprite.operator->(), place, box)) return;
    Box uv = sprite->uv;
    if (flipX) std::swap(uv.left, uv.right);
    Quad(place, box, sprite->page, uv, PackColorWithOpacity(color));
}

// Draws the landscape along the lower edge of a window. Narrow windows show only a part of it, with more cut off at the
// right than at the left.
static void DrawFoot(Painter& painter, const Flat& place, const Box& box, const SpriteInfo& foot, std::uint32_t color) {
    constexpr float edge = 9, smallestWindow = 300, leftShareOfCut = .22f;
    if (box.Width() < smallestWindow || box.Height() < smallestWindow || !Pages::See(foot)) return;
    float scale = std::clamp(box.Height() / 620, .62f, 1.f), wide = box.Width() - 2 * edge;
    float seenPart = std::min(1.f, wide / scale / foot.size.x);
    Box uv = foot.uv;
    float across = uv.right - uv.left;
    uv.left += across * ((1 - seenPart) * leftShareOfCut);
    uv.right = uv.left + across * seenPart;
    painter.Quad(place, {box.left + edge, box.bottom + edge, box.right - edge, box.bottom + edge + foot.size.y * scale},
                 foot.page, uv, color);
}

// The lines that cut a width or height into a border, a middle and a border.
using Cuts = std::array<float, 4>;
struct NineParts {
    Cuts x, y;  // in the units of the box
    Cuts u, v;  // texture coordinates
};

static NineParts CutIntoNine(const Box& box, const SpriteInfo& sprite) {
    const Box &border = sprite.border, &uv = sprite.uv;
    auto cutWidth = [&](const Box& all, float scale) {
        return Cuts{all.left, all.left + border.left * scale, all.right - border.right * scale, all.right};
    };
    auto cutHeight = [&](const Box& all, float scale) {
        return Cuts{all.bottom, all.bottom + border.bottom * scale, all.top - border.top * scale, all.top};
    };
    // If the box is too small for the borders, all of them shrink by the same factor.
    float wide = std::max(border.left + border.right, 1.f), tall = std::max(border.top + border.bottom, 1.f);
    bool isTooSmall = box.Width() < wide || box.Height() < tall;
    float shrink = isTooSmall ? std::min(box.Width() / wide, box.Height() / tall) : 1;
    float uPerUnit = uv.Width() / sprite.size.x, vPerUnit = (uv.top - uv.bottom) / sprite.size.y;
    return {cutWidth(box, shrink), cutHeight(box, shrink), cutWidth(uv, uPerUnit), cutHeight(uv, vPerUnit)};
}

// If the middle has no width, as in most bars, the three parts are drawn as one.
static int PartsDrawnTogether(const Cuts& inBox, const Cuts& inPicture) {
    bool hasNoMiddle = std::fabs(inBox[2] - inBox[1]) < .001f && std::fabs(inPicture[2] - inPicture[1]) < 1e-6f;
    return hasNoMiddle ? 3 : 1;
}

static void DrawNineParts(Painter& painter, const Flat& toPixels, int page, const NineParts& parts,
                          std::uint32_t color) {
    CornerTransform in(toPixels);
    Corner along[4], up[4];  // corner (i, j) is along[i] + up[j]
    for (std::size_t i = 0; i < 4; i++) {
        along[i] = in.x * parts.x[i] + Corner{0, 0, parts.u[i], 0};
        up[i] = in.y * parts.y[i] + (in.origin + Corner{0, 0, 0, parts.v[i]});
    }
    int columns = PartsDrawnTogether(parts.x, parts.u), rows = PartsDrawnTogether(parts.y, parts.v);
    for (int left = 0; left < 3; left += columns)
        for (int bottom = 0; bottom < 3; bottom += rows) {
            int right = left + columns, top = bottom + rows;
            bool hasSize = parts.x[std::size_t(right)] > parts.x[std::size_t(left)] &&
                           parts.y[std::size_t(top)] > parts.y[std::size_t(bottom)];
            if (!hasSize) continue;
            Painter::Vertex* to = painter.AddQuads(page);
            Put(to[0], along[left] + up[bottom], color);
            Put(to[1], along[right] + up[bottom], color);
            Put(to[2], along[right] + up[top], color);
            Put(to[3], along[left] + up[top], color);
        }
}

void Painter::SlicedImage(const Flat& place, const Box& box, const Sprite& sprite, Color color) {
    if (!sprite || sprite->border == Box()) return Image(place, box, sprite, color);
    const SpriteInfo& info = *sprite.operator->();
    if (!SeeArt(info, place, box)) return;
    if (IsFullyClipped()) return;
    std::uint32_t packed = PackColorWithOpacity(color);
    DrawNineParts(*this, view * place, info.page, CutIntoNine(box, info), packed);
    if (info.foot) DrawFoot(*this, place, box, *info.foot, packed);
}

void Painter::Triangles(const Flat& place, int page, std::span<const Vec2> points, std::span<const Vec2> uvs,
                        std::span<const std::uint16_t> cornerIndices, std::uint32_t color) {
    if (IsFullyClipped() || cornerIndices.empty()) return;
    Begin(page);
    open = none;
    Flat m = view * place;
    Vertex* to = vertices.Add(points.size());
    for (std::size_t i = 0; i < points.size(); i++) {
        Vec2 p = m * points[i];
        *to++ = {p.x, p.y, uvs[i].x, uvs[i].y, color};
    }
    indices.insert(indices.end(), cornerIndices.begin(), cornerIndices.end());
}

static constexpr float fullTurn = 6.2831853f;

// Returns where a ray from the centre leaves the box.
static Vec2 FindEdge(Vec2 centre, float angle) {
    Vec2 way{std::cos(angle), std::sin(angle)};
    float far = 9;  // more than any way inside the box
    if (way.x > 1e-5f) far = std::min(far, (1 - centre.x) / way.x);
    if (way.x < -1e-5f) far = std::min(far, -centre.x / way.x);
    if (way.y > 1e-5f) far = std::min(far, (1 - centre.y) / way.y);
    if (way.y < -1e-5f) far = std::min(far, -centre.y / way.y);
    return centre + way * far;
}

// How a picture is filled around a point of its box. Places are 0 to 1 within the box, angles are radians.
struct Fan {
    Vec2 centre;
    float start, sweep;  // where the filling begins, and how far it goes at most
    bool clockwise;

    // How far the filling has to go to reach this point.
    float AngleTo(Vec2 point) const {
        Vec2 way = point - centre;
        float direction = std::atan2(way.y, way.x);
        return std::fmod((clockwise ? start - direction : direction - start) + 4 * fullTurn, fullTurn);
    }
    // The point of the box's outline that the filling reaches at this angle.
    Vec2 EdgeAt(float angle) const { return FindEdge(centre, clockwise ? start - angle : start + angle); }
};

static Fan MakeFan(FillMethod method, int origin, bool clockwise) {
    struct Origin {
        Vec2 centre;
        float start;  // in turns, for a clockwise filling
    };
    // By `origin`: the side, or the corner, around which the picture fills.
    static constexpr Origin halves[] = {{{.5f, 0}, .5f}, {{0, .5f}, .25f}, {{.5f, 1}, 0}, {{1, .5f}, .75f}};
    static constexpr Origin quarters[] = {{{0, 0}, .25f}, {{0, 1}, 0}, {{1, 1}, .75f}, {{1, 0}, .5f}};
    if (method == FillMethod::Radial360) {
        static constexpr float starts[] = {.75f, 0, .25f, .5f};  // bottom, right, top, left
        return {{.5f, .5f}, starts[origin & 3] * fullTurn, fullTurn, clockwise};
    }
    bool isHalf = method == FillMethod::Radial180;
    const Origin& from = isHalf ? halves[origin & 3] : quarters[origin & 3];
    Fan fan{from.centre, from.start * fullTurn, isHalf ? fullTurn / 2 : fullTurn / 4, clockwise};
    if (!clockwise) fan.start -= fan.sweep;
    return fan;
}

static Vec2 PointIn(const Box& box, Vec2 fraction) {
    return {box.left + box.Width() * fraction.x, box.bottom + box.Height() * fraction.y};
}

struct PartlyShown {  // a picture of which `amount` (0 to 1) is drawn
    const Flat& place;
    const Box& box;
    int page;
    Box uv;
    std::uint32_t color;
    float amount;
};

static void FillAlong(Painter& painter, const PartlyShown& picture, bool isHorizontal, bool beginsAtLowEnd) {
    float low = beginsAtLowEnd ? 0 : 1 - picture.amount, high = low + picture.amount;
    auto shownPart = [&](const Box& all) {
        Vec2 from = PointIn(all, isHorizontal ? Vec2{low, 0} : Vec2{0, low});
        Vec2 to = PointIn(all, isHorizontal ? Vec2{high, 1} : Vec2{1, high});
        return Box{from.x, from.y, to.x, to.y};
    };
    painter.Quad(picture.place, shownPart(picture.box), picture.page, shownPart(picture.uv), picture.color);
}

// Lists the angles at which the outline of the filled part has a corner, from 0 to `end`.
static void FindCorners(const Fan& fan, float end, std::vector<float>& angles) {
    angles.assign({0, end});
    for (Vec2 corner : {Vec2{0, 0}, Vec2{1, 0}, Vec2{1, 1}, Vec2{0, 1}}) {
        bool isCentre = (corner - fan.centre).Length() < .01f;
        if (isCentre) continue;
        float angle = fan.AngleTo(corner);
        if (angle < end) angles.push_back(angle);
    }
    std::sort(angles.begin(), angles.end());
}

// Draws triangles around the fan's centre, along the outline of the box.
static void FillAround(Painter& painter, const PartlyShown& picture, const Fan& fan) {
    static std::vector<float> angles;  // static, so that they keep their memory
    static std::vector<Vec2> points, uvs;
    static std::vector<std::uint16_t> triangles;
    FindCorners(fan, picture.amount * fan.sweep, angles);
    points.assign({PointIn(picture.box, fan.centre)});
    uvs.assign({PointIn(picture.uv, fan.centre)});
    for (float angle : angles) {
        Vec2 edge = fan.EdgeAt(angle);
        points.push_back(PointIn(picture.box, edge));
        uvs.push_back(PointIn(picture.uv, edge));
    }
    triangles.clear();
    for (std::size_t i = 1; i + 1 < points.size(); i++)
        for (std::size_t corner : {std::size_t(0), i, i + 1}) triangles.push_back(std::uint16_t(corner));
    painter.Triangles(picture.place, picture.page, points, uvs, triangles, picture.color);
}

void Painter::Filled(const Flat& place, const Box& box, const Sprite& sprite, Color color, FillMethod method,
                     int origin, float amount, bool clockwise) {
    amount = Clamp01(amount);
    if (amount == 0) return;
    if (amount == 1) return Image(place, box, sprite, color);
    auto [page, uv] = Pages::White();
    if (sprite) {
        Pages::See(*sprite.operator->());
        page = sprite->page;
        uv = sprite->uv;
    }
    PartlyShown picture{place, box, page, uv, PackColorWithOpacity(color), amount};
    bool isHorizontal = method == FillMethod::Horizontal;
    if (isHorizontal || method == FillMethod::Vertical)
        FillAlong(*this, picture, isHorizontal, origin == 0);
    else
        FillAround(*this, picture, MakeFan(method, origin, clockwise));
}

}  // namespace engine
