#include "game/flow/older/LoadScene.h"

#include "engine/ui/Controls.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Scenes.h"
#include "game/flow/title/TitleScreen.h"

using namespace GameInformation;

FIELDS(LoadScene, Component, cameraMain)

void LoadScene::OnFirstFrame() {
    static const List<std::string> play{"Lobby", "WorldMap", "Forest", "ForestBoss", "Mine", "CooperativeForest"};
    if (SceneName == "TitleScreenVersion2") LoadTitleScreen();
    if (play.Contains(SceneName)) StartTask(LoadNextScene(SceneName));
}

Task LoadScene::LoadNextScene(std::string scene) {
    co_await NextFrame();
    Scenes::Load(scene);
}

// Ends the start-up: shows the title's sign-in, and removes the download bar.
void LoadScene::LoadTitleScreen() {
    Scenes::Load("LoadingScreen");
    Ref<Node> download = Node::FindActive("CanvasSlider");
    if (download && !isLogout) download->Child(0)->Child(0)->Get<Slider>()->SetValue(1);
    auto title = TitleScreen_Brantovo::Get();
    title->ChecNewLogIn();
    Guard("sign-in", [&] { title->EnableSignIn(); });
    if (cameraMain) cameraMain->Destroy();
    if (download) download->Destroy();
}
