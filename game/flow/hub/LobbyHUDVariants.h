// How the village's panel behaves: as usual, or while the guide leads a new player through it.
#pragma once
#include "game/flow/hub/LobbyHUDScreen.h"

class LobbyHUDScreen_Base : public Component {
public:
    Ref<LobbyHUDScreen> m_pLobbyHUDScreen;

    virtual void Init() {}
    virtual void Run() {}  // called in each frame
    virtual void OnMailButtonClick();
    virtual void OnInventoryClick();
    virtual void OnSkillsButtonClick();
    virtual void OnCompanionOrganizeButtonClick();
    virtual void OnSettingsButtonClick();

protected:
    void RegenerateHealthAndMana();

private:
    float hpAddTimer = 3, mpAddTimer = 3, hpBuffAddTimer = 1, mpBuffAddTimer = 1;
};

class LobbyHUDScreen_Normal : public LobbyHUDScreen_Base {
public:
    void Init() override;
    void OnMailButtonClick() override;

    // The panel that the older back button on the companion's details closes next.
    enum class EPrevScreen { EMPTY, MAIN, EQUIP, END };
    static inline EPrevScreen g_ePrevScreen = EPrevScreen::EMPTY;
    void CreateCompanionBackButton();

    // Older functions, which nothing calls now. DeleteRun lets health and mana rise, and connects to the room service.
    void BaseShow() { m_pLobbyHUDScreen->Show(); }
    void OnShowHUDToggleClick() { m_pLobbyHUDScreen->OnShowHUDToggleClick(); }
    void DeleteRun();

private:
    void GoBackFromCompanion();
};

class LobbyHUDScreen_Tutorial : public LobbyHUDScreen_Base {
public:
    void Init() override;
    void Run() override { RegenerateHealthAndMana(); }
    void OnSettingsButtonClick() override;
};
