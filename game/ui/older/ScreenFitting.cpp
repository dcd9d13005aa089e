#include "game/ui/older/ScreenFitting.h"

#include "engine/draw/Screen.h"
#include "engine/ui/Camera.h"

FIELDS(CameraResolution, Component)
FIELDS(CameraResolution_Title, Component, main, left)
FIELDS(CharacterSelect_FitScreen, Component, panelCharacterSelect)
FIELDS(Loading_FitScreen, Component, panelLoading)
FIELDS(GameSettings_FitScreen, Component, panelGameSettings)
FIELDS(Intro_FitScreen, Component, panelIntroSkip)
FIELDS(Merchant_FitScreen, Component, panelMerchant)
FIELDS(PopUp_FitScreen, Component, panelPopUp)
FIELDS(TitleScreen_FitScreen, Component, panelTitleScreen)
FIELDS(Potion_FitScreen, Component, panelTitleScreen)
FIELDS(C_C_InputField, Component)

Vec2 ScreenPixelSize() { return Screen::IsOpen() ? Screen::SizeInPixels() : Vec2{screenWidth, screenHeight}; }

void CameraResolution::RescaleCamera(Vec2 screen) {
    if (int(screen.x) == ScreenSizeX && int(screen.y) == ScreenSizeY) return;
    ScreenSizeX = int(screen.x);
    ScreenSizeY = int(screen.y);
    float shape = screen.x / screen.y / (16.f / 9);
    float width = shape < 1 ? 1 : 1 / shape, height = shape < 1 ? shape : 1;
    node->Get<Camera>()->viewport = {(1 - width) / 2, (1 - height) / 2, (1 + width) / 2, (1 + height) / 2};
}

void CameraResolution_Title::Fit(Vec2 screen) {
    float band = (screen.x / 16 - screen.y / 9) * .5f / (screen.x / 16);
    Box& view = node->Get<Camera>()->viewport;
    if (main) {
        auto inBand = [&](float x) { return band + (1 - 2 * band) * x; };
        view.left = inBand(view.left);
        view.right = inBand(view.right);
    } else
        view = left ? Box{0, 0, band, 1} : Box{1 - band, 0, 1, 1};
}

void PanelHeightFitter::StretchPanel(Ref<Node> panel, Vec2 screen) {
    Vec3 scale = panel->LocalScale();
    scale.y = float(1.6 * double(screen.y) / double(screen.x));
    panel->SetLocalScale(scale);
}
void PanelWidthFitter::StretchPanel(Ref<Node> panel, Ref<Node> scaleSource, float layoutHeight, Vec2 screen) {
    Vec3 scale = panel->LocalScale();
    scale.x = scaleSource->LocalScale().x * layoutHeight / 1280 * screen.x / screen.y;
    panel->SetLocalScale(scale);
}
void Potion_FitScreen::Fit(Vec2) {
    Vec3 scale = panelTitleScreen->LocalScale();
    panelTitleScreen->SetLocalScale({1, scale.y, scale.z});
}

void SettingLocation::BackButtonlocation(Node& button) {
    Placement place = button.Rect();
    place.anchorMin = place.anchorMax = {.5f, .5f};
    button.SetRect(place);
    button.SetLocalPosition({-249.5f, 354.8f, -200});
}
