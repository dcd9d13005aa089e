// A plainer manager for a scene whose panels lead into each other: going back opens the panel before.
#pragma once
#include "game/ui/UIScreenManager.h"

class UIScreenManager_StartScreen : public UIScreenManager {
public:
    Ref<ActiveScreen> Show(const std::string& screenName) override;
    void ForceHide(const std::string& screenName) override;  // closes every panel, even the first
    void AllBack() override;
    void BackHidden(const std::string& screenName) override;
    void AllBackHidden() override;

    template <class T>
    Ref<T> GetScreenComponent() const {  // returns this component of the top panel, or null
        return activeScreens.empty() ? Ref<T>() : activeScreens[0]->node->Get<T>();
    }
    // Plays the clip "Hide", then hides the object.
    Task DelayHide(Ref<Node> panelObject, std::function<void()> hideCallback);

protected:
    void Translate(Node& panel) override;
    void ClearScreen() override;
};
