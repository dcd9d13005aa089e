#include "engine/draw/ArtRules.h"
#include "engine/skeleton/Figures.h"

namespace engine {

// Returns the pixel of `from` at a point, given as fractions from the upper left; transparent outside the picture.
static std::uint32_t At(const Picture& from, float x, float y) {
    if (x < 0 || y < 0 || x >= 1 || y >= 1) return 0;
    return from.At(int(x * float(from.width)), int(y * float(from.height)));
}

// Draws a part into the picture. For each pixel, it looks up which points of the part's own picture are seen there.
static void Put(Picture& picture, const Flat& place, const Attachment& part) {
    float turn = part.turn * .017453293f, s = std::sin(turn), c = std::cos(turn);
    Flat m = place * Flat{c, s, -s, c, part.at.x, part.at.y};
    float det = m.a * m.d - m.b * m.c;
    if (det == 0) return;  // squeezed to a line
    Picture from = part.sprite->draw();
    auto seenAt = [&](float x, float y) {  // undoes `m` to find the point of the part's own picture
        float right = x - m.x, down = y - m.y;
        return At(from, (right * m.d - down * m.c) / det / part.size.x + .5f,
                  .5f - (down * m.a - right * m.b) / det / part.size.y);
    };
    constexpr int fine = 3;  // samples along each side of a pixel
    for (int y = 0; y < picture.height; y++)
        for (int x = 0; x < picture.width; x++) {
            float sum[4] = {};  // of the colours, which are multiplied with alpha, and of alpha
            for (int i = 0; i < fine * fine; i++) {
                std::uint32_t seen =
                    seenAt(float(x) + (float(i % fine) + .5f) / fine, float(y) + (float(i / fine) + .5f) / fine);
                for (int k = 0; k < 4; k++) sum[k] += float(seen >> 8 * k & 255) / (255 * fine * fine);
            }
            if (sum[3] > 0) picture.BlendRow(x, y, 1, {sum[0] / sum[3], sum[1] / sum[3], sum[2] / sum[3], sum[3]});
        }
}

// Draws the figure, or its face, as large as fits.
static void Portrait(Picture& picture, const std::string& name, ArtRules::PortraitPart wanted) {
    bool face = wanted == ArtRules::PortraitPart::Face;
    std::shared_ptr<SkeletonData> data = Figures::Make(name);
    SkeletonState state(data);
    constexpr bool loops = true;
    constexpr float fadesIn = 0;  // seconds
    state.Set(0, "Idle", loops, fadesIn);
    // Calls `work` for the pictures in these slots; without a list, for all but the shadow.
    auto forEachPicture = [&](std::initializer_list<std::string_view> only, auto work) {
        for (std::size_t i = 0; i < data->slots.size(); i++) {
            const std::string& slot = data->slots[i].name;
            if (slot == "shadow" || (only.size() && std::ranges::find(only, slot) == only.end())) continue;
            if (AttachmentRef part = state.GetAttachment(int(i)); part && part->sprite)
                work(state.BoneTransform(data->slots[i].bone), *part);
        }
    };
    static constexpr std::initializer_list<std::string_view> whole{}, head{"face", "hair"},
        bust{"shirt", "face", "hair"};
    Box edges{1e9f, 1e9f, -1e9f, -1e9f};  // of what must fit into the picture
    forEachPicture(face ? head : whole, [&](const Flat& bone, const Attachment& part) {
        for (Vec2 corner : part.edge) {
            Vec2 p = bone * corner;
            edges = {std::min(edges.left, p.x), std::min(edges.bottom, p.y), std::max(edges.right, p.x),
                     std::max(edges.top, p.y)};
        }
    });
    bool isEmpty = edges.left > edges.right;
    if (isEmpty) return;
    float w = float(picture.width), h = float(picture.height),
          scale = (face ? .76f : .94f) * std::min(w / edges.Width(), h / edges.Height());
    if (face) edges.bottom -= .14f * h / scale;  // room for the shoulders
    float scaleX = face ? -scale : scale;        // a face is mirrored to look right, to the name beside it
    // The middle of `edges` comes to the middle of the picture, where y goes down.
    float x = w / 2 - scaleX * (edges.left + edges.right) / 2, y = h / 2 + scale * (edges.top + edges.bottom) / 2;
    Flat place{scaleX, 0, 0, -scale, x, y};
    forEachPicture(face ? bust : whole,
                   [&](const Flat& bone, const Attachment& part) { Put(picture, place * bone, part); });
}

static const bool here = [] {
    ArtRules::portrait = Portrait;
    return true;
}();

}  // namespace engine
