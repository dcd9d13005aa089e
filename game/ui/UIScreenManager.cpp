#include "game/ui/UIScreenManager.h"

#include "engine/draw/Screen.h"
#include "engine/template/Templates.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"
#include "game/core/records/ViewedPlayer.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/ui/Connecting.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/LoadingWindowScreen.h"

FIELDS(UIScreenManager, Component, firstScreenName)

static bool IsLoadingWindow(std::string_view name) {
    return name == "LoadingWindowPanel" || name == "LoadingWindowPanel2" || name == "LoadingWindowPanel3";
}

Ref<UIScreenManager> UIScreenManager::Instance() {
    if (!instance) {
        Ref<Node> root = Node::Create("UiRoot");
        root->SetRect({.sizeDelta = {screenWidth, screenHeight}});
        root->Add<Raycaster>();
        root->Add<UIScreenManager>();
    }
    return instance;
}

void UIScreenManager::OnCreated() { instance = this; }
void UIScreenManager::OnDestroyed() {
    ViewedPlayer::End();
    if (!instance || instance.Get() == this) instance = {};
}

void UIScreenManager::OnFirstFrame() {
    static const std::map<std::string, int> orders{
        {"CooperativeForest", 5}, {"Forest", 5},   {"BattleTower", 4}, {"BossRaid", 4},
        {"CharacterSelect", 3},   {"WorldMap", 2}, {"Mine", 1},        {"ExtraScene", 1}};
    auto order = orders.find(Scenes::Active());
    if (auto canvas = node->Get<Canvas>()) canvas->order = order == orders.end() ? 0 : order->second;
    if (!firstScreenName.empty()) Show(firstScreenName);
    const std::string& scene = Scenes::Active();
    bool hasChat = scene != "TitleScreenVersion2" && scene != "LoadingScreen" && scene != "CharacterSelect";
    if (ChatInputCheck && hasChat) ChatInputCheck();
}

// --- Opening

Ref<ActiveScreen> UIScreenManager::Show(const std::string& screenName) {
    if (Ref<ActiveScreen> open = GetActiveScreen(screenName)) {
        if (open->isRootScreen)
            open->node->MakeFirstSibling();
        else
            BringForward(open);
        open->OnShowWhileOpen();
        return {};
    }
    if (Ref<ActiveScreen> loaded = GetLoadedScreens(screenName)) {
        loaded->node->SetParent(node, false);
        constexpr bool isNew = false;
        Place(*loaded, isNew);
        loaded->needsRedraw = true;
        return {};
    }
    return ShowLoadedScreen(Load(screenName, screenName));
}

Ref<ActiveScreen> UIScreenManager::Load(const std::string& templateName, const std::string& screenName) {
    if (GetLoadedScreens(screenName)) return {};
    Ref<Node> found = Templates::Find(templateName);
    Ref<Node> panel = found ? found->Copy(node) : Ref<Node>();
    Ref<ActiveScreen> screen = panel ? panel->Get<ActiveScreen>() : Ref<ActiveScreen>();
    if (!screen) {
        LogError(templateName + " is Load Fail! " +
                 (panel ? "It has no class that is an ActiveScreen." : "No .ui file has a panel of this name."));
        if (panel) panel->Destroy();
        return {};
    }
    panel->name = screenName;
    loadedScreens[screenName] = screen;
    loadedScreenNames.Add(screenName);
    constexpr bool isNew = true;
    Place(*screen, isNew);
    return screen;
}

Ref<ActiveScreen> UIScreenManager::ShowLoadedScreen(Ref<ActiveScreen> screen) {
    if (!screen) return {};
    Translate(*screen->node);
    screen->Show();
    screen->needsRedraw = true;
    return screen;
}
void UIScreenManager::Translate(Node& panel) {
    Localization::Translate(panel);
    if (GameInformation::buildType() == BuildData::LocateType::Korea)  // Korean letters need no bold type
        for (auto& text : panel.GetAllInChildren<Text>(true)) text->bold = text->italic = false;
}

// In some scenes panels need a depth to lie right among the scene's figures. There they fill the whole screen.
void UIScreenManager::Place(ActiveScreen& screen, bool isNew) {
    const std::string& scene = Scenes::Active();
    bool isStage = scene == "Forest" || scene == "CooperativeForest";
    bool returnsToMap = !isNew && scene == "WorldMap";
    float z = 0;
    if (scene == "Lobby") z = -200;
    if (scene == "ForestBoss") z = -230;
    if (isStage || returnsToMap) z = -10;
    if (isStage && screen.ScreenName() == "LoadingWindowPanel2") z = 60;
    Node& panel = *screen.node;
    panel.SetLocalScale({1, 1, 1});
    panel.SetLocalRotation({});
    if (scene == "Lobby" || isStage || returnsToMap)
        panel.SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    if (z != 0) panel.SetLocalPosition({0, 0, z});
}

// Makes the panel the newest in both lists, and draws it above the others.
void UIScreenManager::BringForward(Ref<ActiveScreen> screen) {
    activeScreens.Remove(screen);
    activeScreens.insert(activeScreens.begin(), screen);
    ScreenStacks.Remove(screen->ScreenName());
    ScreenStacks.insert(ScreenStacks.begin(), screen->ScreenName());
    screen->node->MakeLastSibling();
}

void UIScreenManager::ShowHidden(const std::string& screenName) {
    Ref<ActiveScreen> screen = GetLoadedScreens(screenName);
    if (!screen || IsVisible(screenName)) return;
    if (!screen->isModal) ClearScreen();
    if (screen->isRootScreen) {
        ScreenStacks.clear();
        for (auto& name : List<std::string>(loadedScreenNames))
            if (name != screenName) Unload(GetLoadedScreens(name));
    }
    BringForward(screen);
}

void UIScreenManager::ClearScreen() {
    for (auto& open : List<Ref<ActiveScreen>>(activeScreens))
        if (open) ForceHide(open->ScreenName());
}

static int LayerOf(const ActiveScreen& screen) {
    auto canvas = screen.node->Get<Canvas>();
    return canvas && canvas->overrideSorting ? canvas->order : -1;
}
static bool IsInvitation(const ActiveScreen& screen) {  // it closes by itself after some seconds
    return screen.ScreenName() == "PartyInvitePanel";
}
void UIScreenManager::RaisePopup(ActiveScreen& popup, int minLayer) {
    for (auto& open : activeScreens)
        if (open.Get() != &popup && !IsLoadingWindow(open->ScreenName()) && !IsInvitation(*open))
            minLayer = std::max(minLayer, LayerOf(*open) + 1);
    auto canvas = popup.node->GetOrAdd<Canvas>();
    canvas->overrideSorting = true;
    canvas->order = minLayer;
}

// The panel on the highest layer comes first, and the newest one within a layer.
static List<Ref<ActiveScreen>> FromAbove(List<Ref<ActiveScreen>> screens) {
    std::erase_if(screens, [](auto& screen) { return !screen; });
    std::ranges::stable_sort(screens, std::greater(), [](auto& screen) { return LayerOf(*screen); });
    return screens;
}
List<Ref<ActiveScreen>> UIScreenManager::TappableScreens() const {
    List<Ref<ActiveScreen>> fromAbove = FromAbove(activeScreens);
    auto lowest = std::ranges::find_if(fromAbove, [](auto& screen) { return !screen->isSiblingsInteractable; });
    if (lowest != fromAbove.end()) fromAbove.erase(lowest + 1, fromAbove.end());
    return fromAbove;
}
static bool HidesPanelsBelow(const ActiveScreen& screen) {
    auto veil = screen.node->Get<Image>();
    bool darkensScreen = veil && !veil->sprite && veil->color.a >= .5f;
    if (screen.isSiblingsInteractable || !darkensScreen) return false;
    constexpr float maxAreaOfQuestion = 340000;  // a small question leaves in sight what it is about
    Ref<Node> window = screen.node->Find("Window");
    return !window || window->Size().x * window->Size().y > maxAreaOfQuestion;
}
void UIScreenManager::UpdateTappableScreens() {
    auto inReach = TappableScreens();
    for (auto& screen : activeScreens)
        if (auto group = screen ? screen->node->Get<CanvasGroup>() : Ref<CanvasGroup>())
            group->interactable = inReach.Contains(screen);
    // A large popup lies over the darkened scene, not over other panels: nobody reads two titles at once.
    bool isCovered = false;
    for (auto& screen : FromAbove(activeScreens)) {
        auto group = screen->node->Get<CanvasGroup>();
        if (group && !screen->onlyShows && screen->ScreenName() != firstScreenName) group->alpha = isCovered ? 0 : 1;
        isCovered |= HidesPanelsBelow(*screen);
    }
}
bool UIScreenManager::HasPanelInFront() const {
    return std::ranges::count_if(activeScreens, [](auto& screen) { return screen && !screen->onlyShows; }) > 1;
}

bool UIScreenManager::HasLoadingWindow() const {
    return std::ranges::any_of(activeScreens,
                               [](auto& screen) { return screen && IsLoadingWindow(screen->ScreenName()); });
}

void UIScreenManager::Redraw() {
    if (!instance) return;
    auto drawn = instance->activeScreens;
    if (working) {  // only panels that cover the one at work are redrawn
        drawn = instance->TappableScreens();
        bool isUncovered = std::ranges::any_of(drawn, [](auto& screen) { return screen->busy; });
        if (isUncovered) return;
    }
    for (auto& screen : drawn)
        if (screen) screen->needsRedraw = true;
}
void UIScreenManager::OnLateFrame() {
    if (instance.Get() == this) {
        constexpr int windowOfConnecting = 2;
        if (Connecting::IsAnyActive())
            ShowLoadingScreen(windowOfConnecting);
        else
            BackLoadingScreen(windowOfConnecting);
    }
    UpdateTappableScreens();
    List<Ref<ActiveScreen>> outdated = activeScreens;
    std::erase_if(outdated, [](auto& screen) { return !screen || !screen->needsRedraw; });
    for (auto step : {&ActiveScreen::PrepareRedraw, &ActiveScreen::Redraw})
        for (auto& screen : outdated)
            if (screen) {  // an earlier one may have closed it
                screen->needsRedraw = false;
                Guard(screen->ScreenName(), [&] { ((*screen).*step)(); });
            }
}

// --- Closing

void UIScreenManager::Unload(Ref<ActiveScreen> screen) {
    if (!screen) return;
    std::string name = screen->ScreenName();
    activeScreens.Remove(screen);
    loadedScreens.erase(name);
    loadedScreenNames.Remove(name);
    screen->node->Destroy();
}

void UIScreenManager::Hide(const std::string& screenName, const std::function<void()>& hideCallback) {
    Ref<ActiveScreen> screen = GetLoadedScreens(screenName);
    if (!screen) return;
    activeScreens.Remove(screen);
    if (hideCallback) hideCallback();
    if (!screen->isRootScreen) Unload(screen);
}

void UIScreenManager::ForceHide(const std::string& screenName) {
    Ref<ActiveScreen> screen = GetLoadedScreens(screenName);
    if (!screen || screenName == firstScreenName || screenName == "DropSystemPanel") return;
    activeScreens.Remove(screen);
    ScreenStacks.Remove(screenName);
    if (!screen->isRootScreen) Unload(screen);
}

void UIScreenManager::DestroyActiveScreen(const std::string& screenName) {
    if (Ref<ActiveScreen> screen = GetActiveScreen(screenName)) activeScreens.Remove(screen);
    if (ScreenStacks.Contains(screenName)) ForceHide(screenName);
}

void UIScreenManager::Remove(ActiveScreen& uiScreen) {
    if (uiScreen.ScreenName() != firstScreenName) return;
    loadedScreens.erase(firstScreenName);
    std::erase_if(activeScreens, [&](auto& screen) { return !screen || screen.Get() == &uiScreen; });
}

// --- Looking up

Ref<ActiveScreen> UIScreenManager::GetActiveScreen(std::string_view screenName) const {
    for (auto& screen : activeScreens)
        if (screen && screen->ScreenName() == screenName) return screen;
    return {};
}
Ref<ActiveScreen> UIScreenManager::GetLoadedScreens(std::string_view screenName) const {
    auto found = loadedScreens.find(screenName);
    return found == loadedScreens.end() ? Ref<ActiveScreen>() : found->second;
}

bool UIScreenManager::CallScreen(std::string_view screenName, std::string_view operation,
                                 std::initializer_list<Value> arguments) {
    Ref<ActiveScreen> screen = GetActiveScreen(screenName);
    if (screen) Guard(screenName, [&] { screen->Call(operation, std::span(arguments.begin(), arguments.size())); });
    return bool(screen);
}

Ref<ActiveScreen> UIScreenManager::CreateGetActiveScreen(const std::string& screenName) {
    if (Ref<ActiveScreen> open = GetActiveScreen(screenName)) return open;
    Ref<ActiveScreen>& kept = neverShownScreens[screenName];
    if (!kept)
        if (Ref<Node> pattern = Templates::Find(screenName)) {
            // a copy, because callers change it, and the template must stay as it is
            Ref<Node> copy = pattern->Copy(Scenes::Shelf());
            copy->name = screenName;
            kept = copy->Get<ActiveScreen>();
        }
    return kept;
}

// --- The way back

void UIScreenManager::Back(int count) {
    auto canGoBack = [](auto& screen) { return screen && !IsInvitation(*screen); };
    for (int i = 0; i < std::max(count, 1); i++) {
        auto newest = std::ranges::find_if(activeScreens, canGoBack);
        if (newest == activeScreens.end()) return;
        Ref<ActiveScreen> screen = *newest;  // copied, as going back changes the list
        screen->OnBack();
    }
}

void UIScreenManager::AllBack() {
    if (activeScreens.empty() || loadedScreenNames.empty()) return;
    if (Ref<ActiveScreen> first = GetActiveScreen(loadedScreenNames[0])) first->OnBackAll();  // closes all others
}

void UIScreenManager::ExecuteHideCallback() {  // opens the panel below the newest one, which is closing
    if (ScreenStacks.Count() < 2) return;
    ScreenStacks.RemoveAt(0);
    Show(std::string(ScreenStacks[0]));
}

void UIScreenManager::AllBackHidden() {
    if (ScreenStacks.Count() < 2) return;
    auto names = loadedScreenNames;
    auto message = Open<DynamicErrorScreen>("DynamicErrorPanel");
    // A message whose OK button still has something to do stays open.
    if (message && !message->onOkayButtonClick.empty()) names.Remove("DynamicErrorPanel");
    for (int i = names.Count() - 1; i > 0; i--) ForceHide(names[i]);
}

void UIScreenManager::OnBackButtonRun(int count) {
    ActiveScreen::BUTTON_TAP_SFX = false;  // only one sound, however many panels close
    auto open = activeScreens;
    bool closesAll = count < 1;
    for (int i = 0; i < open.Count() && (closesAll || i < count); i++)
        if (open[i]) {
            open[i]->OnBackButtonRun();
            open[i]->CloseRun();
        }
    if (closesAll)
        AllBack();
    else
        Back(count);
    SoundManager::PlaySFX("ButtonTap");
    ActiveScreen::BUTTON_TAP_SFX = true;
}

// --- Loading windows

static std::string LoadingWindow(int number) {
    if (number == 1) return "LoadingWindowPanel";
    return number == 2 || number == 3 ? "LoadingWindowPanel" + std::to_string(number) : "";
}
void UIScreenManager::ShowLoadingScreen(int number) {
    std::string name = LoadingWindow(number);
    if (!name.empty() && !Open<LoadingWindowScreen>(name)) Show(name);
}
void UIScreenManager::BackLoadingScreen(int number) {
    if (auto window = Open<LoadingWindowScreen>(LoadingWindow(number))) window->OnBack();
}
