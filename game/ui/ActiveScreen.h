// The base of every panel. Its name is the panel's name; the flags are set on the template.
#pragma once
#include "engine/core/Action.h"
#include "engine/core/Node.h"
#include "game/core/Game.h"

class ActiveScreen : public Component {
public:
    bool isModal = false;                 // leaves open what is open
    bool isRootScreen = false;            // closes everything else for good; stays loaded when it is hidden
    bool isSiblingsInteractable = false;  // the screens below stay usable
    bool onlyShows = false;               // nothing to do there: the scene below goes on as if it were not open
    bool showsPurse = false;              // the village's gold and diamonds lie above it
    std::string enterClip, exitClip;      // names of clips
    bool isExiting = false;
    bool busy = false;  // at work: what lies open keeps what it shows until that ends
    static inline bool BUTTON_TAP_SFX = true;

    const std::string& ScreenName() const { return node->name; }
    virtual void Show();               // has been made or brought back by the manager
    virtual void OnShowWhileOpen() {}  // was asked for while it was open
    // Draws all of the panel. Comes before what was just shown is seen, and whenever UIScreenManager::Redraw is called.
    virtual void Redraw() {}
    // Before any of those to be drawn is: what others read while they draw is set here, such as the bag's page.
    virtual void PrepareRedraw() {}
    virtual void Hide();
    virtual void OnBack();     // closes this one
    virtual void OnAllBack();  // back to the scene's first panel
    virtual void OnBackAll();  // the same, never animated
    // Tells how a fight has ended: nothing lies behind it, and the back key leaves it open.
    virtual bool HasNoWayBack() const { return false; }
    virtual void OnBackButtonRun();
    virtual void CloseRun() {}
    // OK was pressed on a message over this screen: what it hid before comes back. To close itself it takes
    // `ForceHide`.
    virtual void OnMessageClosed() {}
    void OnDestroyed() override;

    void Run(std::string_view strFuncName);  // an operation of the screen by name; an unknown one does nothing
    void PlayButtonSFX();

    bool needsRedraw = false;  // is redrawn before the next picture

protected:
    void PlayEnterAnim();
    Task PlayExitAnim();
};
