#include "game/ui/older/UIScreenManager_StartScreen.h"

#include "engine/ui/Graphics.h"
#include "engine/world/ClipPlayer.h"

FIELDS(UIScreenManager_StartScreen, UIScreenManager)

Ref<ActiveScreen> UIScreenManager_StartScreen::Show(const std::string& screenName) {
    if (IsVisible(screenName)) return UIScreenManager::Show(screenName);
    Ref<ActiveScreen> screen = GetLoadedScreens(screenName);
    if (!screen) screen = Load(screenName, screenName);
    if (screen && screenName == "DropSystemPanel" && screen->node->ChildCount() > 0)
        screen->node->Child(0)->SetActive(true);
    return ShowLoadedScreen(screen);
}

// The translations have "Level", not "Level:", so colons are taken off first and put back.
void UIScreenManager_StartScreen::Translate(Node& panel) {
    List<Ref<Text>> withColon;
    for (auto& text : panel.GetAllInChildren<Text>(true))
        if (std::erase(text->text, ':')) withColon.Add(text);
    UIScreenManager::Translate(panel);
    for (auto& text : withColon) text->text += ":";
}

void UIScreenManager_StartScreen::ClearScreen() {
    while (!activeScreens.empty()) Hide(std::string(activeScreens[0]->ScreenName()));
}

void UIScreenManager_StartScreen::ForceHide(const std::string& screenName) {
    if (GetLoadedScreens(screenName)) ScreenStacks.Remove(screenName);
    Hide(screenName);
}

void UIScreenManager_StartScreen::AllBack() {
    if (!activeScreens.empty()) activeScreens[0]->OnBackAll();
}

void UIScreenManager_StartScreen::BackHidden(const std::string& screenName) {
    if (ScreenStacks.Count() > 1 && ScreenStacks[0] == screenName) Hide(screenName, [this] { ExecuteHideCallback(); });
}

void UIScreenManager_StartScreen::AllBackHidden() {
    while (ScreenStacks.Count() > 1) {
        Hide(std::string(ScreenStacks[0]));
        ScreenStacks.RemoveAt(0);
    }
    if (!ScreenStacks.empty()) Show(std::string(ScreenStacks[0]));
}

Task UIScreenManager_StartScreen::DelayHide(Ref<Node> panelObject, std::function<void()> hideCallback) {
    auto player = panelObject->GetOrAdd<ClipPlayer>();
    player->Play("Hide");
    while (player->IsPlaying("Hide")) co_await NextFrame();
    panelObject->SetActive(false);
    if (hideCallback) hideCallback();
}
