// Small windows over the village: an invitation, and, for a leader, that somebody would like to join.
#pragma once
#include "game/multiplayer/party/PartyManager.h"
#include "game/ui/ActiveScreen.h"

class PartyInviteScreen : public ActiveScreen {
public:
    Ref<Text> contentText;
    void SetInvitePartyData(const PartyManager::InvitePartyData& invitation);
    void OnOkButtonClick();
    void OnRejectButtonClick();
    bool IgnoresBackKey() const override { return true; }  // the player has to answer
};

class PartyJoinNoticeScreen : public ActiveScreen {
public:
    static constexpr float displaySeconds = 5;
    float offTime = displaySeconds;
    void OnShowWhileOpen() override { offTime = displaySeconds; }  // another player asks to join
    void OnCloseButtonClick();
    void OnShowInfoScreenButtonClick();
    void OnFrame() override;
};
