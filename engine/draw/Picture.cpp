#include "engine/draw/Picture.h"

#include <SDL_image.h>

#include "engine/core/Base.h"

namespace engine {

// Lays a colour over a pixel. `rest` is how much of the pixel stays, from 0 to 255.
static std::uint32_t Blend(std::uint32_t pixel, std::uint32_t over, std::uint32_t rest) {
    std::uint32_t blended = 0;
    for (int shift = 0; shift < 32; shift += 8) {  // red, green, blue, alpha
        std::uint32_t sum = (over >> shift & 255) + ((pixel >> shift & 255) * rest + 127) / 255;
        blended |= std::min(sum, 255u) << shift;
    }
    return blended;
}

void Picture::BlendRow(int x, int y, int count, Color color) {
    std::uint32_t over = Pack(color), rest = 255 - (over >> 24);
    std::uint32_t* pixel = &At(x, y);
    bool isClear = over == 0, isOpaque = rest == 0;
    if (isClear) return;
    if (isOpaque) {
        std::fill_n(pixel, count, over);
        return;
    }
    std::uint32_t before = 0, blended = over;  // kept for the next pixel, which is mostly alike
    for (; count > 0; count--, pixel++) {
        if (*pixel != before) {
            before = *pixel;
            blended = Blend(before, over, rest);
        }
        *pixel = blended;
    }
}

Picture Picture::Part(int left, int top, int wide, int tall) const {
    if (left < 0 || top < 0 || wide < 1 || tall < 1 || left > width - wide || top > height - tall)
        Fail("a part lies outside its picture");
    Picture part(wide, tall);
    for (int y = 0; y < tall; y++)
        for (int x = 0; x < wide; x++) part.At(x, y) = At(left + x, top + y);
    return part;
}

static std::string SdlError() { return SDL_GetError(); }

// Files have colours that are not multiplied with alpha.
static std::uint32_t MultiplyWithAlpha(const std::uint8_t* pixel) {
    int alpha = pixel[3];
    auto part = [&](int index) { return std::uint32_t(pixel[index] * alpha + 127) / 255; };
    return part(0) | part(1) << 8 | part(2) << 16 | std::uint32_t(alpha) << 24;
}

// Reads a PNG or JPEG with four bytes for each pixel. The caller frees the result.
static SDL_Surface* LoadSurface(std::string_view file) {
    constexpr int closesSource = 1, largest = 8192;
    SDL_Surface* loaded = IMG_Load_RW(SDL_RWFromConstMem(file.data(), int(file.size())), closesSource);
    if (!loaded) Fail("the picture is damaged: " + SdlError());
    bool isTooLarge = loaded->w > largest || loaded->h > largest;
    SDL_Surface* plain = isTooLarge ? nullptr : SDL_ConvertSurfaceFormat(loaded, SDL_PIXELFORMAT_RGBA32, 0);
    SDL_FreeSurface(loaded);
    if (!plain) Fail("the picture is too large");
    return plain;
}

Picture Picture::Decode(std::string_view file) {
    SDL_Surface* surface = LoadSurface(file);
    Picture picture(surface->w, surface->h);
    for (int y = 0; y < surface->h; y++) {
        auto* row = static_cast<const std::uint8_t*>(surface->pixels) + std::ptrdiff_t(y) * surface->pitch;
        for (int x = 0; x < surface->w; x++) picture.At(x, y) = MultiplyWithAlpha(row + x * 4);
    }
    SDL_FreeSurface(surface);
    return picture;
}

Vec2 Picture::Size(std::string_view file) {
    constexpr std::string_view png = "\x89PNG\r\n\x1a\n";
    if (file.size() < 24 || !file.starts_with(png)) {
        Picture whole = Decode(file);
        return {float(whole.width), float(whole.height)};
    }
    auto number = [&](std::size_t at) {
        std::uint32_t all = 0;
        for (std::size_t i = 0; i < 4; i++) all = all << 8 | static_cast<unsigned char>(file[at + i]);
        return float(all);
    };
    constexpr std::size_t width = 16, height = 20;  // where a PNG has them
    return {number(width), number(height)};
}

void Picture::SavePng(const std::string& path) const {
    std::vector<std::uint32_t> straight(pixels.size());  // a file's colours are not multiplied with alpha
    for (std::size_t i = 0; i < pixels.size(); i++) {
        std::uint32_t p = pixels[i], a = p >> 24;
        if (!a) continue;
        auto withoutAlpha = [&](int shift) { return std::min((p >> shift & 255) * 255 / a, 255u) << shift; };
        straight[i] = withoutAlpha(0) | withoutAlpha(8) | withoutAlpha(16) | a << 24;
    }
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(straight.data(), width, height, 32, width * 4, SDL_PIXELFORMAT_RGBA32);
    int failed = surface ? IMG_SavePNG(surface, path.c_str()) : 1;
    SDL_FreeSurface(surface);
    if (failed) Fail(path + " could not be written: " + SdlError());
}

Color Mix(Color a, Color b, float f) {
    return {a.r + (b.r - a.r) * f, a.g + (b.g - a.g) * f, a.b + (b.b - a.b) * f, a.a + (b.a - a.a) * f};
}

float shape::Box(Vec2 p, Vec2 centre, Vec2 halfSize, float cornerRadius, float radians) {
    Vec2 q = p - centre;
    if (radians != 0) {
        float s = std::sin(radians), c = std::cos(radians);
        q = {q.x * c + q.y * s, q.y * c - q.x * s};
    }
    // How far the point is outside a smaller box with sharp corners. All points within `cornerRadius` of it are inside.
    float x = std::fabs(q.x) - halfSize.x + cornerRadius, y = std::fabs(q.y) - halfSize.y + cornerRadius;
    float outside = Vec2{std::max(x, 0.f), std::max(y, 0.f)}.Length(), inside = std::min(std::max(x, y), 0.f);
    return outside + inside - cornerRadius;
}

float shape::Line(Vec2 p, Vec2 a, Vec2 b, float thickness) {
    Vec2 way = b - a, to = p - a;
    float length = way.x * way.x + way.y * way.y;
    float f = length > 0 ? Clamp01((to.x * way.x + to.y * way.y) / length) : 0;
    return (to - way * f).Length() - thickness / 2;
}

float shape::Polygon(Vec2 p, const Vec2* corners, std::size_t count) {
    float nearest = 1e9f;
    bool inside = false;
    for (std::size_t i = 0, before = count - 1; i < count; before = i, i++) {
        Vec2 a = corners[i], b = corners[before];
        nearest = std::min(nearest, Line(p, a, b, 0));
        // A point is inside if a line from it to the right crosses an odd number of edges.
        bool isAtItsHeight = (a.y > p.y) != (b.y > p.y);
        if (isAtItsHeight && p.x < (b.x - a.x) * (p.y - a.y) / (b.y - a.y) + a.x) inside = !inside;
    }
    return inside ? -nearest : nearest;
}

}  // namespace engine
