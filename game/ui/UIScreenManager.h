// Opens the panels of a scene by name, keeps them in order and remembers the way back. One in each scene.
#pragma once
#include "game/ui/ActiveScreen.h"

class UIScreenManager : public Component {
public:
    static Ref<UIScreenManager> Instance();  // makes one if the scene has none
    static bool isInstance() { return bool(instance); }

    std::string firstScreenName;  // the scene's first panel, such as "LobbyHUDPanel"

    // The new panel's screen; none if it was open already (it comes forward) or cannot be made.
    virtual Ref<ActiveScreen> Show(const std::string& screenName);
    void ShowHidden(const std::string& screenName);  // brings a loaded panel to the top; its `Show` calls this
    void Hide(const std::string& screenName, const std::function<void()>& hideCallback = {});
    virtual void ForceHide(const std::string& screenName);  // at once; the first panel and "DropSystemPanel" stay open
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
    List<Ref<ActiveScreen>> TappableScreens() const;  // from the top down to the first that blocks those below
    // Whether a panel is open over the scene's first one. Those that only show something do not count.
    bool HasPanelInFront() const;
    bool HasLoadingWindow() const;
    const List<std::string>& LoadedScreenNames() const { return loadedScreenNames; }
    bool IsVisible(std::string_view screenName) const { return bool(GetActiveScreen(screenName)); }
    // The panel's screen, for its data. If the panel is not open, it is made once for this, and not shown.
    Ref<ActiveScreen> CreateGetActiveScreen(const std::string& screenName);
    Ref<ActiveScreen> ShowEventScreen(const std::string& name) { return Show(name); }
    template <class T>
    Ref<T> ShowEventScreen(const std::string& name = {}) {  // named after its class, whatever the template's name
        if (GetActiveScreen<T>()) return {};
        std::string type(classInfo<T>.name);
        return ShowLoadedScreen(Load(name.empty() ? type : name, type)).template As<T>();
    }
    // Call it when something has changed that panels show: all open panels are redrawn before the next picture. No
    // panel redraws another by itself. While a panel is at work, only those above it are redrawn, so that the others do
    // not show the result too early.
    static void Redraw();
    static inline int working = 0;  // how many panels are at work
    template <class T>
    void Run(std::string_view strScreenName, std::string_view strFuncName) {
        if (Ref<T> screen = Open<T>(strScreenName)) screen->Run(strFuncName);
    }
    // A listed operation of an open panel, both by name, for features that do not know each other. False if the panel
    // is not open.
    bool CallScreen(std::string_view screenName, std::string_view operation,
                    std::initializer_list<Value> arguments = {});

    // --- The way back
    void Back(int count);
    virtual void AllBack();
    void ExecuteHideCallback();
    virtual void BackHidden(const std::string& screenName) { ForceHide(screenName); }  // a panel closes itself with it
    virtual void AllBackHidden();
    void OnBackButtonRun(int count);  // the back bar was tapped: closes `count` panels; 0: all

    // --- Windows that cover the screen while the game waits: 1, 2 and 3
    void ShowLoadingScreen(int number);
    void BackLoadingScreen(int number);

    // Puts the popup above all open panels, at least on the layer `minLayer`. Loading windows and invitations do not
    // count.
    void RaisePopup(ActiveScreen& popup, int minLayer);
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

    static inline std::function<void()> ChatInputCheck;  // goes on with a chat text from the last scene

protected:
    Ref<ActiveScreen> Load(const std::string& templateName, const std::string& screenName);
    // Shows a loaded panel, with its texts in the player's language.
    Ref<ActiveScreen> ShowLoadedScreen(Ref<ActiveScreen> screen);
    virtual void Translate(Node& panel);
    virtual void ClearScreen();  // closes all panels, before one opens that is not modal
    void Place(ActiveScreen& screen, bool isNew);
    void BringForward(Ref<ActiveScreen> screen);
    void UpdateTappableScreens();
    void Unload(Ref<ActiveScreen> screen);
    std::map<std::string, Ref<ActiveScreen>, std::less<>> loadedScreens;
    List<Ref<ActiveScreen>> activeScreens;  // newest first
    List<std::string> loadedScreenNames;    // oldest first
    List<std::string> ScreenStacks;         // top first

private:
    static inline Ref<UIScreenManager> instance;
    std::map<std::string, Ref<ActiveScreen>> neverShownScreens;
};
