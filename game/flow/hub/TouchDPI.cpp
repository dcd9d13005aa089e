// In the village a finger may move by a fifth of an inch before its tap becomes a drag, however dense the screen.
#include "engine/device/Device.h"
#include "engine/draw/Screen.h"
#include "engine/ui/Input.h"
#include "game/core/Game.h"

class TouchDPI : public Component {
public:
    void OnFirstFrame() override {
        constexpr float pixelDragValue = .2f;  // inches
        float across = Screen::IsOpen() ? Screen::SizeInPixels().x : screenWidth;
        if (int pixels = int(pixelDragValue * Device::Dpi()); pixels > 0)
            Input::dragThreshold = float(pixels) * screenWidth / across;
    }
    void OnDestroyed() override { Input::dragThreshold = before; }

private:
    float before = Input::dragThreshold;
};
FIELDS(TouchDPI, Component)
