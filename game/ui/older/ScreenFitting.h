// Fits cameras and panels to screens of another shape. The window itself keeps to 16:9 already, so in it these change
// nothing; they matter where a platform hands over the whole screen.
#pragma once
#include "engine/core/ClassInfo.h"
#include "game/core/runtime/Singleton.h"

namespace engine {
class Camera;
}

Vec2 ScreenPixelSize();  // width and height in pixels

class CameraResolution : public Component {  // shows a 16:9 picture between black bands
public:
    int ScreenSizeX = 0, ScreenSizeY = 0;  // the screen's size at the last fitting
    void RescaleCamera(Vec2 screen);
    void OnFirstFrame() override { RescaleCamera(ScreenPixelSize()); }
};

class CameraResolution_Title : public Component {  // the main camera shows a 16:9 band, and two others show the sides
public:
    bool main = false, left = false;
    void Fit(Vec2 screen);
    void OnCreated() override { Fit(ScreenPixelSize()); }
};

// The base of the classes below: each stretches one panel when it starts.
class PanelScreenFitter : public Component {
public:
    void OnFirstFrame() override { Fit(ScreenPixelSize()); }
    virtual void Fit(Vec2 screen) = 0;
};

struct PanelHeightFitter : PanelScreenFitter {
    void StretchPanel(Ref<Node> panel, Vec2 screen);
};
struct PanelWidthFitter : PanelScreenFitter {  // `layoutHeight`: the height of the panel's layout, which is 1280 wide
    void StretchPanel(Ref<Node> panel, Ref<Node> scaleSource, float layoutHeight, Vec2 screen);
};

class CharacterSelect_FitScreen : public PanelHeightFitter {
public:
    Ref<Node> panelCharacterSelect;
    void Fit(Vec2 screen) override { StretchPanel(panelCharacterSelect, screen); }
};
class Loading_FitScreen : public PanelHeightFitter {
public:
    Ref<Node> panelLoading;
    void Fit(Vec2 screen) override { StretchPanel(panelLoading, screen); }
};
class GameSettings_FitScreen : public PanelWidthFitter {
public:
    Ref<Node> panelGameSettings;
    void Fit(Vec2 screen) override { StretchPanel(panelGameSettings, panelGameSettings, 800, screen); }
};
class Intro_FitScreen : public PanelWidthFitter {
public:
    Ref<Node> panelIntroSkip;
    void Fit(Vec2 screen) override { StretchPanel(panelIntroSkip, panelIntroSkip, 800, screen); }
};
class Merchant_FitScreen : public PanelWidthFitter {
public:
    Ref<Node> panelMerchant;
    void Fit(Vec2 screen) override { StretchPanel(panelMerchant, node, 800, screen); }
};
class PopUp_FitScreen : public PanelWidthFitter {
public:
    Ref<Node> panelPopUp;
    void Fit(Vec2 screen) override { StretchPanel(panelPopUp, node, 800, screen); }
};
class TitleScreen_FitScreen : public PanelWidthFitter {
public:
    Ref<Node> panelTitleScreen;
    void Fit(Vec2 screen) override { StretchPanel(panelTitleScreen, panelTitleScreen, 720, screen); }
};
class Potion_FitScreen : public PanelScreenFitter {
public:
    Ref<Node> panelTitleScreen;
    void Fit(Vec2 screen) override;
};

struct SettingLocation {
    static void BackButtonlocation(Node& button);
};
class C_C_InputField : public Component {  // a field of fixed width
public:
    void OnFirstFrame() override { node->SetSize({650, node->Size().y}); }
};
