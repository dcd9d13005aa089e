// The question whether to go on an adventure with one's party: seven seconds to answer, then a count of who has agreed.
// Parties go by the event server now (PartyManager); this is for those that only a room holds together.
#pragma once
#include "game/core/Game.h"

class AdventurePrompt : public Component {
public:
    int nConfirmcount = 0, nNoCount = 0;

    void LoadLevelConfirm();  // asks
    void YesClick();
    void NoClick();
    void IncreaseCount() { nConfirmcount++; }
    void ResetAndLobby();
    void RefuseRPC(const std::string& name);
    void LoadLoadingScene();  // all agree

private:
    Task Offer();
    Task TimeLimit();
    Task SelectDelay();
    void SendToMembers(const std::string& call, const std::string& name = "");
};
