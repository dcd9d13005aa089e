#include "engine/ui/Graphics.h"

#include "engine/core/Time.h"
#include "engine/draw/Screen.h"

namespace engine {

FIELDS(Renderer, Component, layer, order, color)
FIELDS(Graphic, Renderer, hit)
FIELDS(Text, Graphic, text, font, size, minSize, maxSize, lineSpacing, bold, italic, rich, wrap, overflow, align,
       outline, outlineWidth, plate)
FIELDS(Image, Graphic, sprite, type, fillMethod, fillOrigin, clockwise, keepAspect, flipX, plate, rim, veil, fillAmount)
FIELDS(SpriteRenderer, Renderer, sprite, flipX, unitsPerPixel, tiled)

Box Graphic::Bounds() const { return node->IsWidget() ? node->LocalBox() : Box(); }

static Color ShownColor(const Graphic& graphic) {
    Color a = graphic.color, b = graphic.tint;
    return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a * graphic.fadeAlpha};
}

void Graphic::CrossFadeAlpha(float alpha, float seconds) {
    StopTasks("Fade");
    if (seconds <= 0 || !node->Active())  // nobody would see it change
        fadeAlpha = alpha;
    else
        StartTask(Fade(alpha, seconds));
}
Task Graphic::Fade(float alpha, float seconds) {
    float from = fadeAlpha;
    for (float passed = 0; passed < seconds; passed += Time::delta) {
        fadeAlpha = Lerp(from, alpha, passed / seconds);
        co_await NextFrame();
    }
    fadeAlpha = alpha;
}

TextStyle Text::Style() const {
    return {.font = font,
            .size = size,
            .bold = bold,
            .rich = rich,
            .wrap = wrap,
            .overflow = overflow,
            .bestFit = maxSize > 0,
            .minSize = minSize,
            .maxSize = maxSize,
            .lineSpacing = lineSpacing,
            .align = align,
            .italic = italic};
}
float Text::PreferredWidth() const { return TextLayout::PreferredSize(text, Style()).x; }
float Text::PreferredHeight() const {
    return TextLayout::PreferredSize(text, Style(), wrap && node->IsWidget() ? node->Size().x : 0).y;
}

const TextLayout& Text::Layout() {
    Vec2 box = node->IsWidget() ? node->Size() : Vec2();
    TextStyle style = Style();
    if (text != lastLayoutText || box != lastLayoutBox || !(style == lastLayoutStyle)) {
        layout = TextLayout(text, style, box);
        lastLayoutText = text;
        lastLayoutBox = box;
        lastLayoutStyle = style;
        lastLayoutFont = font;
        lastLayoutStyle.font = lastLayoutFont;  // a style only refers to its font's name, and `font` may change
    }
    return layout;
}

bool Text::FitsBox() {
    if (text.empty() || !node->IsWidget()) return true;
    Vec2 box = node->Size(), size = Layout().size;
    return size.x <= box.x + 2 && size.y <= box.y + Layout().fontSize * .45f;  // a line is higher than its letters
}

// Draws the text's plate behind its words.
static void PaintPlate(Painter& painter, const Flat& place, const Text& text, Vec2 words) {
    // 0 for left or top, .5 for the middle, 1 for right or bottom.
    const float column = float(int(text.align) % 3) / 2, row = float(int(text.align) / 3) / 2;
    const Box box = text.node->LocalBox();
    const float left = box.left + (box.Width() - words.x) * column;
    const float top = box.top - (box.top - box.bottom - words.y) * row;
    // How far the plate reaches beyond the words: its round ends lie beside them.
    const float beside = text.plate->border.left - 4, above = std::max(-2.f, (text.plate->size.y - words.y) / 2);
    const Box behindWords{left - beside, top - words.y - above, left + words.x + beside, top + above};
    painter.SlicedImage(place, behindWords, text.plate, {1, 1, 1, ShownColor(text).a});
}

void Text::Draw(Painter& painter, const Flat& place) {
    if (text.empty()) return;
    const TextLayout& lines = Layout();
    Vec2 corner{-lines.size.x / 2, -lines.size.y / 2};  // in the world, the text is centred on its node
    if (node->IsWidget()) {
        const Box box = node->LocalBox();
        corner = {box.left, box.bottom};
        if (plate) PaintPlate(painter, place, *this, lines.size);
    }
    lines.Paint(painter, place * Flat{1, 0, 0, 1, corner.x, corner.y}, ShownColor(*this), outline, outlineWidth);
}

Box Image::Bounds() const {
    constexpr float far = 4000;
    return veil.a > 0 ? Box{-far, -far, far, far} : Graphic::Bounds();
}

// The largest box in the middle of this one that has the picture's proportions.
static Box FitAspect(const Box& box, Vec2 picture) {
    const float scale = std::min(box.Width() / picture.x, box.Height() / picture.y);
    const Vec2 middle{(box.left + box.right) / 2, (box.bottom + box.top) / 2}, half = picture * (scale / 2);
    return {middle.x - half.x, middle.y - half.y, middle.x + half.x, middle.y + half.y};
}

// Draws a bar, which keeps its round ends however full it is.
static void PaintBar(Painter& painter, const Flat& place, const Image& bar, Box box, Color color) {
    const float width = box.Width() * bar.fillAmount;
    if (width <= 0) return;
    const bool beginsAtLeft = bar.fillOrigin == 0;
    if (beginsAtLeft)
        box.right = box.left + width;
    else
        box.left = box.right - width;
    painter.SlicedImage(place, box, bar.sprite, color);
}

void Image::Draw(Painter& painter, const Flat& place) {
    const Color shownColor = ShownColor(*this);
    if (shownColor.a <= 0) return;
    if (veil.a > 0) painter.Rectangle({}, {0, 0, screenWidth, screenHeight}, veil);  // darkens all that lies below
    Box box = node->LocalBox();
    if (plate) {
        const Box behindImage{box.left - rim, box.bottom - rim, box.right + rim, box.top + rim};
        painter.SlicedImage(place, behindImage, plate, {1, 1, 1, shownColor.a});
    }
    if (keepAspect && sprite && box.Width() > 0 && box.Height() > 0) box = FitAspect(box, sprite->size);
    const bool isFilled = type == ImageType::Filled;
    const bool isBar = isFilled && fillMethod == FillMethod::Horizontal && sprite && sprite->border != Box();
    const bool canBeSliced = sprite && !flipX;  // `SlicedImage` can't mirror
    const bool isSliced = type == ImageType::Sliced || (type == ImageType::Auto && canBeSliced);
    if (isBar)
        PaintBar(painter, place, *this, box, shownColor);
    else if (isFilled)
        painter.Filled(place, box, sprite, shownColor, fillMethod, fillOrigin, fillAmount, clockwise);
    else if (isSliced)
        painter.SlicedImage(place, box, sprite, shownColor);
    else
        painter.Image(place, box, sprite, shownColor, flipX);
}

Box SpriteRenderer::Bounds() const {
    if (!sprite) return {};
    Vec2 size = tiled == Vec2() ? sprite->size * unitsPerPixel : tiled, pivot = sprite->pivot;
    return {-size.x * pivot.x, -size.y * pivot.y, size.x * (1 - pivot.x), size.y * (1 - pivot.y)};
}

void SpriteRenderer::Draw(Painter& painter, const Flat& place) {
    if (!sprite) return;
    Box box = Bounds();
    if (tiled == Vec2()) return painter.Image(place, box, sprite, color, flipX);
    Vec2 one = sprite->size * unitsPerPixel;
    constexpr float rounding = .001f;  // without it, a copy too many could begin at the very edge
    for (float y = box.bottom; y < box.top - rounding; y += one.y)
        for (float x = box.left; x < box.right - rounding; x += one.x)
            painter.Image(place, {x, y, x + one.x, y + one.y}, sprite, color, flipX);
}

}  // namespace engine
