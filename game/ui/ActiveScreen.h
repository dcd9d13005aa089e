// The base class of every panel. Its node has the panel's name; the flags are set in the panel's .ui template.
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
    std::string enterClip, exitClip;      // names of the clips that are played when the panel opens and closes
    bool isExiting = false;
    bool busy = false;  // this panel is at work: until that ends, only panels that cover it are redrawn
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

    // Calls an operation of this panel by its name. An unknown name does nothing.
    void Run(std::string_view strFuncName);
    void PlayButtonSFX();

    bool needsRedraw = false;  // is redrawn before the next picture

protected:
    void PlayEnterAnim();
    Task PlayExitAnim();
};
