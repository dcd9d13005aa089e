#include "engine/draw/ArtRules.h"
#include "engine/skeleton/Figures.h"

namespace engine {

// A part of a figure, as it lies in the portrait.
class PlacedPart {
public:
    PlacedPart(const Attachment& part, const Flat& boneInPortrait) : size(part.size) {
        float turn = part.turn * .017453293f, s = std::sin(turn), c = std::cos(turn);
        toPortrait = boneInPortrait * Flat{c, s, -s, c, part.at.x, part.at.y};
        determinant = toPortrait.a * toPortrait.d - toPortrait.b * toPortrait.c;
        if (!IsSqueezedToLine()) pixels = part.sprite->draw();
    }
    bool IsSqueezedToLine() const { return determinant == 0; }

    // Returns the pixel that is seen at a point of the portrait; transparent beside the part.
    std::uint32_t PixelAt(float x, float y) const {
        const Flat& m = toPortrait;
        float right = x - m.x, down = y - m.y;
        float u = (right * m.d - down * m.c) / determinant / size.x + .5f;  // fractions from the upper left
        float v = .5f - (down * m.a - right * m.b) / determinant / size.y;
        bool isInside = u >= 0 && v >= 0 && u < 1 && v < 1;
        return isInside ? pixels.At(int(u * float(pixels.width)), int(v * float(pixels.height))) : 0;
    }

private:
    Flat toPortrait;
    float determinant;
    Vec2 size;
    Picture pixels;
};

// Returns the average colour of nine points in a pixel of the portrait, so that edges are smooth.
static Color AverageColor(const PlacedPart& part, int x, int y) {
    constexpr int fine = 3;  // points along each side of the pixel
    float sum[4] = {};       // of red, green and blue, which are multiplied with alpha, and of alpha
    for (int i = 0; i < fine * fine; i++) {
        std::uint32_t pixel =
            part.PixelAt(float(x) + (float(i % fine) + .5f) / fine, float(y) + (float(i / fine) + .5f) / fine);
        for (int k = 0; k < 4; k++) sum[k] += float(pixel >> 8 * k & 255) / (255 * fine * fine);
    }
    auto [red, green, blue, alpha] = sum;
    if (alpha == 0) return {0, 0, 0, 0};
    return {red / alpha, green / alpha, blue / alpha, alpha};
}

static void DrawPart(Picture& portrait, const PlacedPart& part) {
    if (part.IsSqueezedToLine()) return;
    for (int y = 0; y < portrait.height; y++)
        for (int x = 0; x < portrait.width; x++) {
            Color color = AverageColor(part, x, y);
            if (color.a > 0) portrait.BlendRow(x, y, 1, color);
        }
}

using SlotNames = std::initializer_list<std::string_view>;

// Calls `work` with the bone and the picture of each of these slots; without names, of all slots but the shadow.
static void ForEachPicture(SkeletonState& figure, SlotNames names, auto work) {
    for (int i = 0; i < int(figure.data->slots.size()); i++) {
        const SkeletonData::Slot& slot = figure.data->slots[std::size_t(i)];
        bool isWanted = names.size() == 0 || std::ranges::find(names, slot.name) != names.end();
        AttachmentRef part = figure.GetAttachment(i);
        if (slot.name == "shadow" || !isWanted || !part || !part->sprite) continue;
        work(figure.BoneTransform(slot.bone), *part);
    }
}

// Returns the edges of all these pictures together, in the figure's units; a box with left > right if there are none.
static Box EdgesOf(SkeletonState& figure, SlotNames names) {
    Box edges{1e9f, 1e9f, -1e9f, -1e9f};
    ForEachPicture(figure, names, [&edges](const Flat& bone, const Attachment& part) {
        for (Vec2 corner : part.edge) {
            Vec2 p = bone * corner;
            edges = {std::min(edges.left, p.x), std::min(edges.bottom, p.y), std::max(edges.right, p.x),
                     std::max(edges.top, p.y)};
        }
    });
    return edges;
}

// Returns how units of the figure become pixels, so that the middle of `edges` is in the middle of the portrait. There,
// y goes down.
static Flat InMiddle(const Picture& portrait, const Box& edges, float scaleX, float scaleY) {
    float width = float(portrait.width), height = float(portrait.height);
    Flat toPixels;  // `a` and `d` scale x and y, then `x` and `y` are added
    toPixels.a = scaleX;
    toPixels.d = -scaleY;
    toPixels.x = width / 2 - scaleX * (edges.left + edges.right) / 2;
    toPixels.y = height / 2 + scaleY * (edges.top + edges.bottom) / 2;
    return toPixels;
}

// Draws the figure, or its face, as large as fits.
static void Portrait(Picture& portrait, const std::string& name, ArtRules::PortraitPart wanted) {
    bool isFace = wanted == ArtRules::PortraitPart::Face;
    static constexpr SlotNames all{}, head{"face", "hair"}, headAndShoulders{"shirt", "face", "hair"};
    SkeletonState figure(Figures::Make(name));
    constexpr bool loops = true;
    constexpr float fadesIn = 0;  // seconds
    figure.Set(0, "Idle", loops, fadesIn);
    Box edges = EdgesOf(figure, isFace ? head : all);
    bool isEmpty = edges.left > edges.right;
    if (isEmpty) return;
    float width = float(portrait.width), height = float(portrait.height);
    float scale = (isFace ? .76f : .94f) * std::min(width / edges.Width(), height / edges.Height());
    if (isFace) edges.bottom -= .14f * height / scale;  // room for the shoulders
    float scaleX = isFace ? -scale : scale;             // a face is mirrored to look right, to the name beside it
    Flat toPortrait = InMiddle(portrait, edges, scaleX, scale);
    ForEachPicture(figure, isFace ? headAndShoulders : all, [&](const Flat& bone, const Attachment& part) {
        DrawPart(portrait, PlacedPart(part, toPortrait * bone));
    });
}

static const bool here = [] {
    ArtRules::portrait = Portrait;
    return true;
}();

}  // namespace engine
