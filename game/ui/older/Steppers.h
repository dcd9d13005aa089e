// Fades and grows things by one fixed step a call. A caller steps once a frame until `isHide` is set.
#pragma once
#include "game/core/runtime/Singleton.h"

namespace engine {
class SpriteRenderer;
}

// The two colours of a background that changes from one to the other.
class Gradient : public Component {
public:
    Color topColor{1, 1, 1, 1}, bottomColor{0, 0, 0, 1};
    bool isHide = false;
};

class AlphaTweener {
public:
    bool isHide = false, isInitializeAlpha = false, isStartGradientTween = false;
    static AlphaTweener& Instance();

    void SetSpriteRenderAlphaToZero(SpriteRenderer& sr);
    void SetSpriteRendererAlphaToOne(SpriteRenderer& sr);
    void TweenSpriteRendererAlpha(SpriteRenderer& sr);  // fades it in
    void SetTextAlphaToZero(Text& textUI);
    void SetTextAlphaToOne(Text& textUI);
    void TweenTextAlphaToZero(Text& textUI);
    void TweenTextAlphaToOne(Text& textUI);
    void TweenGradientAlphaToZero(Gradient& gradient);  // ends when the upper colour is gone
};

class ScaleTweener {
public:
    static inline float INITIAL_SCALE_VALUE = 0.035f;  // the scale of a text at its full size
    bool isHide = false, isInitializeScale = false;
    static ScaleTweener& Instance();

    void InitializeScaleToDefault(Text& textUI, float defaultScale);
    void SetTextScaleToInitial(Text& textUI) { InitializeScaleToDefault(textUI, 0.035f); }
    void TweenTextScaleToZero(Text& textUI);
    void TweenTextScaleToOriginal(Text& textUI);
};
