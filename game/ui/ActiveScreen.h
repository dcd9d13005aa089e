// The base of every panel. Its name is the panel's name; the flags are set on the template.
#pragma once
#include "engine/core/Action.h"
#include "engine/core/Node.h"
#include "game/core/Game.h"

class ActiveScreen : public Component {
public:
    bool isModal = false;                 // opens without closing other panels
    bool isRootScreen = false;            // closes and unloads all other panels; stays loaded when it is hidden
    bool isSiblingsInteractable = false;  // the screens below stay usable
    bool onlyShows = false;               // there is nothing to tap: the scene goes on as if it was not open
    bool showsPurse = false;              // the village's gold and diamonds are drawn above it
    std::string enterClip, exitClip;      // names of clips
    bool isExiting = false;
    bool busy = false;  // at work: the open panels are not redrawn until that ends
    static inline bool BUTTON_TAP_SFX = true;

    const std::string& ScreenName() const { return node->name; }
    virtual void Show();               // called by the manager once the panel is loaded
    virtual void OnShowWhileOpen() {}  // the panel was asked for again while it was open
    // Draws the whole panel. Called before its first picture, and after each UIScreenManager::Redraw.
    virtual void Redraw() {}
    // Called on all panels before the first one is redrawn: sets what other panels read while they draw, such as the
    // bag's page.
    virtual void PrepareRedraw() {}
    virtual void Hide();
    virtual void OnBack();     // closes this panel
    virtual void OnAllBack();  // closes all panels but the scene's first
    virtual void OnBackAll();  // the same without an animation
    // True for panels that the back key leaves open, such as the result of a fight.
    virtual bool IgnoresBackKey() const { return false; }
    virtual void OnBackButtonRun();
    virtual void CloseRun() {}
    // The player has closed a message that lay over this panel. To close itself here, the panel calls `ForceHide`.
    virtual void OnMessageClosed() {}
    void OnDestroyed() override;

    void Run(std::string_view strFuncName);  // an operation of the screen by name; an unknown one does nothing
    void PlayButtonSFX();

    bool needsRedraw = false;  // is redrawn before the next picture

protected:
    void PlayEnterAnim();
    Task PlayExitAnim();
};
