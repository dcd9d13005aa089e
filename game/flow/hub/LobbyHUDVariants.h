// How the hub's HUD behaves: as usual, or while the guide leads a new player through it.
#pragma once
#include "game/flow/hub/LobbyHUDScreen.h"

class LobbyHUDScreen_Base : public Component {
public:
    Ref<LobbyHUDScreen> m_pLobbyHUDScreen;

    virtual void Init() {}
    virtual void Run() {}                   // each frame
    virtual void CheckForHandTutorial() {}  // the character has come: the guide goes on
    virtual void OnMailButtonClick();
    virtual void OnInventoryClick();
    virtual void OnSkillsButtonClick();
    virtual void OnCompanionOrganizeButtonClick();
    virtual void OnSettingsButtonClick();
};

class LobbyHUDScreen_Normal : public LobbyHUDScreen_Base {
public:
    void Init() override;
    void OnMailButtonClick() override;
};

class LobbyHUDScreen_Tutorial : public LobbyHUDScreen_Base {
public:
    void Init() override;
    void Run() override;
    void CheckForHandTutorial() override;
    void OnInventoryClick() override;
    void OnSkillsButtonClick() override;
    void OnCompanionOrganizeButtonClick() override;
    void OnSettingsButtonClick() override;

private:
    float hpAddTimer = 3, mpAddTimer = 3, hpBuffAddTimer = 1, mpBuffAddTimer = 1;
};
