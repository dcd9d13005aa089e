// What widgets are made of: texts and pictures.
#pragma once
#include "engine/draw/Sprite.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Renderer.h"

namespace engine {

class Graphic : public Renderer {
public:
    bool hit = true;     // takes touches
    Color tint = White;  // multiplies `color`; a button darkens its picture with it
    Box Bounds() const override;
    // Fades to this alpha. The seconds follow the game's time scale.
    void CrossFadeAlpha(float alpha, float seconds);
    float fadeAlpha = 1;

private:
    Task Fade(float alpha, float seconds);
};

class Text : public Graphic {
public:
    Text() { hit = false; }
    std::string text;  // never changed here, because code reads back what it has set
    std::string font;
    // If maxSize > 0, the text gets the largest size from minSize to maxSize that fits the box.
    float size = 24, minSize = 12, maxSize = 0, lineSpacing = 1;
    bool bold = false, italic = false, rich = true, wrap = true, overflow = true;
    TextAlign align = TextAlign::MiddleCenter;
    Color outline = {0.05f, 0.12f, 0.15f, 1};
    float outlineWidth = 0;
    Sprite plate;  // lies behind the words, as wide as they are

    float PreferredWidth() const;
    float PreferredHeight() const;  // at its present width
    void Draw(Painter& painter, const Flat& place) override;
    const TextLayout& Layout();
    bool FitsBox();  // whether all letters lie within the box

private:
    TextStyle Style() const;
    TextLayout layout;
    TextStyle lastLayoutStyle;
    std::string lastLayoutText = "\x01", lastLayoutFont;
    Vec2 lastLayoutBox;
};

enum class ImageType { Auto, Simple, Sliced, Filled };  // Auto: sliced if the sprite has borders

class Image : public Graphic {
public:
    Sprite sprite;  // without a sprite it shows the plain colour
    ImageType type = ImageType::Auto;
    FillMethod fillMethod = FillMethod::Horizontal;
    int fillOrigin = 0;
    bool clockwise = true, keepAspect = false, flipX = false;
    Sprite plate;  // lies behind it, and is larger by `rim` on each side
    float rim = 0;
    Color veil = Clear;  // covers all of the screen that was drawn before this image, and takes its touches

    float FillAmount() const { return fillAmount; }
    void SetFillAmount(float amount) { fillAmount = Clamp01(amount); }
    Box Bounds() const override;
    void Draw(Painter& painter, const Flat& place) override;
    float fillAmount = 1;
};

// A picture in the world. Its size is the sprite's size times `unitsPerPixel`.
class SpriteRenderer : public Renderer {
public:
    Sprite sprite;
    bool flipX = false;
    float unitsPerPixel = 0.01f;
    Vec2 tiled;  // if set, copies of the sprite fill this size
    Box Bounds() const override;
    void Draw(Painter& painter, const Flat& place) override;
};

}  // namespace engine
