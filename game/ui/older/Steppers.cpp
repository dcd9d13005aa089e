#include "game/ui/older/Steppers.h"

#include "engine/ui/Graphics.h"

FIELDS(Gradient, Component, topColor, bottomColor, isHide)

constexpr float alphaStep = 0.05f, shrinkStep = 0.005f, growStep = 0.05f;

AlphaTweener& AlphaTweener::Instance() {
    static AlphaTweener tweener;
    return tweener;
}
ScaleTweener& ScaleTweener::Instance() {
    static ScaleTweener tweener;
    return tweener;
}

static bool Fade(Color& color, float step) {  // true once it has reached its last value
    color = {1, 1, 1, color.a + step};
    return step > 0 ? color.a >= 1 : color.a <= 0;
}

void AlphaTweener::SetSpriteRenderAlphaToZero(SpriteRenderer& sr) {
    sr.color = {1, 1, 1, 0};
    isHide = isInitializeAlpha = false;
}
void AlphaTweener::SetSpriteRendererAlphaToOne(SpriteRenderer& sr) { sr.color = White; }
void AlphaTweener::TweenSpriteRendererAlpha(SpriteRenderer& sr) { isHide |= Fade(sr.color, alphaStep); }
void AlphaTweener::SetTextAlphaToZero(Text& textUI) { textUI.color = {1, 1, 1, 0}; }
void AlphaTweener::SetTextAlphaToOne(Text& textUI) { textUI.color = White; }
void AlphaTweener::TweenTextAlphaToZero(Text& textUI) { isHide |= Fade(textUI.color, -alphaStep); }
void AlphaTweener::TweenTextAlphaToOne(Text& textUI) { isHide |= Fade(textUI.color, alphaStep); }

void AlphaTweener::TweenGradientAlphaToZero(Gradient& gradient) {
    // Both colours are kept in whole steps of 1/255.
    auto bytes = [](float part) { return float(Round(double(Clamp01(part)) * 255) / 255); };
    bool over = bytes(gradient.topColor.a) - alphaStep <= 0;
    for (Color* color : {&gradient.topColor, &gradient.bottomColor})
        *color = {bytes(color->r), bytes(color->g), bytes(color->b), bytes(bytes(color->a) - alphaStep)};
    if (over) {
        isStartGradientTween = false;
        isHide = true;
    }
}

static float Grow(Text& text, float step) {
    Vec3 scale = text.node->LocalScale();
    text.node->SetLocalScale({scale.x + step, scale.y + step, scale.z + step});
    return scale.x + step;
}
void ScaleTweener::InitializeScaleToDefault(Text& textUI, float defaultScale) {
    INITIAL_SCALE_VALUE = defaultScale;
    textUI.node->SetLocalScale({defaultScale, defaultScale, defaultScale});
}
void ScaleTweener::TweenTextScaleToZero(Text& textUI) { isHide |= Grow(textUI, -shrinkStep) <= 0; }
void ScaleTweener::TweenTextScaleToOriginal(Text& textUI) { isHide |= Grow(textUI, growStep) >= INITIAL_SCALE_VALUE; }
