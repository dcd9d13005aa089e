// Opens the panels of a scene by name, keeps them in order and remembers the way back. Each scene has its own manager.
#pragma once
#include "game/ui/ActiveScreen.h"

class UIScreenManager : public Component {
public:
    static Ref<UIScreenManager> Instance();  // makes one if the scene has none
    static bool isInstance() { return bool(instance); }

    std::string firstScreenName;  // the scene's first panel, such as "LobbyHUDPanel"

    // Opens a panel and returns its screen. Returns null if the panel was open already and only comes forward, or if it
    // cannot be made.
    virtual Ref<ActiveScreen> Show(const std::string& screenName);
    void ShowHidden(const std::string& screenName);  // brings a loaded panel to the top; called by `ActiveScreen::Show`
    void Hide(const std::string& screenName, const std::function<void()>& hideCallback = {});
    // Closes the panel without an animation. The scene's first panel and "DropSystemPanel" stay open.
    virtual void ForceHide(const std::string& screenName);
    void DestroyActiveScreen(const std::string& screenName);
    void Remove(ActiveScreen& uiScreen);

    // Returns the open panel of this name, or null.
    Ref<ActiveScreen> GetActiveScreen(std::string_view screenName) const;
    template <class T>
    Ref<T> GetActiveScreen() const {  // returns the newest open panel of exactly this class, or null
        for (auto& screen : activeScreens)
            if (screen->info == &classInfo<T>) return screen.template As<T>();
        return {};
    }
    // Returns the open panel of this name. Returns null if there is none, or if it is no T.
    template <class T>
    Ref<T> Open(std::string_view screenName) const {
        return GetActiveScreen(screenName).template As<T>();
    }
    Ref<ActiveScreen> GetLoadedScreens(std::string_view screenName) const;
    const List<Ref<ActiveScreen>>& GetActiveScreenList() const { return activeScreens; }
    // Returns the open panels that take taps: from the top down to the first that blocks those below.
    List<Ref<ActiveScreen>> TappableScreens() const;
    // Whether a panel is open over the scene's first one. Panels that only show something do not count.
    bool HasPanelInFront() const;
    bool HasLoadingWindow() const;
    const List<std::string>& LoadedScreenNames() const { return loadedScreenNames; }
    bool IsVisible(std::string_view screenName) const { return bool(GetActiveScreen(screenName)); }
    // Returns the panel's screen, for its data. If the panel is not open, a hidden copy is made and kept for this.
    Ref<ActiveScreen> CreateGetActiveScreen(const std::string& screenName);
    Ref<ActiveScreen> ShowEventScreen(const std::string& name) { return Show(name); }
    // Opens the panel under the name of the class T, whatever its template's name. Returns null if it is open already.
    template <class T>
    Ref<T> ShowEventScreen(const std::string& name = {}) {
        if (GetActiveScreen<T>()) return {};
        std::string type(classInfo<T>.name);
        return ShowLoadedScreen(Load(name.empty() ? type : name, type)).template As<T>();
    }
    // Call it when something has changed that panels show: all open panels are redrawn before the next picture. No
    // panel redraws another by itself. While a panel is at work, only panels that cover it are redrawn, so that the
    // others do not show the result too early.
    static void Redraw();
    static inline int working = 0;  // how many panels are at work
    template <class T>
    void Run(std::string_view strScreenName, std::string_view strFuncName) {
        if (Ref<T> screen = Open<T>(strScreenName)) screen->Run(strFuncName);
    }
    // Calls an operation of an open panel, both given by name, for features that do not know each other. Returns false
    // if the panel is not open.
    bool CallScreen(std::string_view screenName, std::string_view operation,
                    std::initializer_list<Value> arguments = {});

    // --- The way back
    void Back(int count);
    virtual void AllBack();
    void ExecuteHideCallback();
    // Called by a panel that closes itself.
    virtual void BackHidden(const std::string& screenName) { ForceHide(screenName); }
    virtual void AllBackHidden();
    void OnBackButtonRun(int count);  // the back bar was tapped: closes `count` panels; 0: all

    // --- Windows that cover the screen while the game waits: 1, 2 and 3
    void ShowLoadingScreen(int number);
    void BackLoadingScreen(int number);

    // Puts the popup above all open panels, at least on the layer `minLayer`. Only loading windows and invitations may
    // still lie above it.
    void RaisePopup(ActiveScreen& popup, int minLayer);
    void OnCreated() override;
    void OnFirstFrame() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

    // Called when a new scene begins, so that the player can go on typing his chat message.
    static inline std::function<void()> ChatInputCheck;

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
