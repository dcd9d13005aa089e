// Opens the panels of a scene by name, keeps them in order and remembers the way back. One in each scene.
#pragma once
#include "game/ui/ActiveScreen.h"

class UIScreenManager : public Component {
public:
    static Ref<UIScreenManager> Instance();  // makes one if the scene has none
    static bool isInstance() { return bool(instance); }

    std::string firstScreenName;  // the scene's first panel, such as the hub's

    // The new panel's screen; none if it was open already (it comes to the front) or cannot be made.
    Ref<ActiveScreen> Show(const std::string& screenName);
    void ShowHidden(const std::string& screenName);  // a loaded screen on top; its own Show calls this
    void Hide(const std::string& screenName, const std::function<void()>& hideCallback = {});
    void ForceHide(const std::string& screenName);
    void DestroyActiveScreen(const std::string& screenName);
    void Remove(ActiveScreen& uiScreen);

    Ref<ActiveScreen> GetActiveScreen(std::string_view screenName) const;  // among the open ones, newest first
    template <class T>
    Ref<T> GetActiveScreen() const {  // of exactly this class
        for (auto& screen : activeScreens)
            if (screen->info == &classInfo<T>) return screen.template As<T>();
        return {};
    }
    template <class T>
    Ref<T> Open(std::string_view screenName) const {  // by name, taken as a T
        return GetActiveScreen(screenName).template As<T>();
    }
    Ref<ActiveScreen> GetLoadedScreens(std::string_view screenName) const;
    const List<Ref<ActiveScreen>>& GetActiveScreenList() const { return activeScreens; }
    bool IsVisible(std::string_view screenName) const { return bool(GetActiveScreen(screenName)); }
    // The screen of a panel that need not be open, for its data. Not shown; one for each manager.
    Ref<ActiveScreen> CreateGetActiveScreen(const std::string& screenName);
    Ref<ActiveScreen> ShowEventScreen(const std::string& name) { return Show(name); }
    template <class T>
    void Run(std::string_view strScreenName, std::string_view strFuncName) {
        if (Ref<T> screen = Open<T>(strScreenName)) screen->Run(strFuncName);
    }

    // --- The way back
    void Back(int count);
    void AllBack();
    void ExecuteHideCallback();
    void BackHidden();
    void AllBackHidden();
    void OnBackButtonRun(int count);  // a press of the back bar over so many screens; 0: all

    // --- Windows that cover the screen while the game waits: 1, 2 and 3
    void ShowLoadingScreen(int number);
    void BackLoadingScreen(int number);

    void EnableInteractable();
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnDestroyed() override;

    // Protected for a while by a guide that runs; asked with the panel's name.
    static inline std::function<bool(const std::string&)> isProtected = [](const std::string&) { return false; };
    static inline std::function<void()> onWaitingEnded;  // after the third window has closed

private:
    void Place(ActiveScreen& screen, bool isNew);
    void PlaceUnderLoadingWindow(ActiveScreen& screen);
    void DisableInteractable();
    void Unload(Ref<ActiveScreen> screen);
    static inline Ref<UIScreenManager> instance;
    std::map<std::string, Ref<ActiveScreen>, std::less<>> loadedScreens;
    List<Ref<ActiveScreen>> activeScreens;  // newest first
    List<std::string> loadedScreenNames;    // oldest first
    List<std::string> ScreenStacks;         // top first
    std::map<std::string, Ref<ActiveScreen>> unshown;
};
