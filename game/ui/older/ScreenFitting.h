// Fits cameras and panels to screens of another shape. The window itself keeps to 16:9 already, so in it these change
// nothing; they matter where a platform hands over the whole screen.
#pragma once
#include "engine/core/ClassInfo.h"
#include "game/core/runtime/Singleton.h"

namespace engine {
class Camera;
}

Vec2 FittedScreenSize();  // width and height in pixels

class CameraResolution : public Component {  // 16:9, with black bands
public:
    int ScreenSizeX = 0, ScreenSizeY = 0;  // the screen's size at the last fitting
    void RescaleCamera(Vec2 screen);
    void OnFirstFrame() override { RescaleCamera(FittedScreenSize()); }
};

class CameraResolution_Title : public Component {  // a 16:9 band for the main camera, the sides for two others
public:
    bool main = false, left = false;
    void Fit(Vec2 screen);
    void OnCreated() override { Fit(FittedScreenSize()); }
};

// Each stretches one panel when it starts.
class FitScreen : public Component {
public:
    void OnFirstFrame() override { Fit(FittedScreenSize()); }
    virtual void Fit(Vec2 screen) = 0;
};

struct FitHeight : FitScreen {
    void Stretch(Ref<Node> panel, Vec2 screen);
};
struct FitWidth : FitScreen {  // `layoutHeight` is for a width of 1280
    void Stretch(Ref<Node> panel, Ref<Node> scaleSource, float layoutHeight, Vec2 screen);
};

class CharacterSelect_FitScreen : public FitHeight {
public:
    Ref<Node> panelCharacterSelect;
    void Fit(Vec2 screen) override { Stretch(panelCharacterSelect, screen); }
};
class Loading_FitScreen : public FitHeight {
public:
    Ref<Node> panelLoading;
    void Fit(Vec2 screen) override { Stretch(panelLoading, screen); }
};
class GameSettings_FitScreen : public FitWidth {
public:
    Ref<Node> panelGameSettings;
    void Fit(Vec2 screen) override { Stretch(panelGameSettings, panelGameSettings, 800, screen); }
};
class Intro_FitScreen : public FitWidth {
public:
    Ref<Node> panelIntroSkip;
    void Fit(Vec2 screen) override { Stretch(panelIntroSkip, panelIntroSkip, 800, screen); }
};
class Merchant_FitScreen : public FitWidth {
public:
    Ref<Node> panelMerchant;
    void Fit(Vec2 screen) override { Stretch(panelMerchant, node, 800, screen); }
};
class PopUp_FitScreen : public FitWidth {
public:
    Ref<Node> panelPopUp;
    void Fit(Vec2 screen) override { Stretch(panelPopUp, node, 800, screen); }
};
class TitleScreen_FitScreen : public FitWidth {
public:
    Ref<Node> panelTitleScreen;
    void Fit(Vec2 screen) override { Stretch(panelTitleScreen, panelTitleScreen, 720, screen); }
};
class Potion_FitScreen : public FitScreen {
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
