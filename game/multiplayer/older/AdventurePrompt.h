// Asks the party's members whether to go on an adventure. They have seven seconds to answer; then it shows how many
// have answered. This is for older parties, which existed only within a room. Parties now go through the event server
// (PartyManager).
#pragma once
#include "game/core/Game.h"

class AdventurePrompt : public Component {
public:
    int nConfirmcount = 0, nNoCount = 0;

    void LoadLevelConfirm();  // opens the question
    void YesClick();
    void NoClick();
    void IncreaseCount() { nConfirmcount++; }
    void ResetAndLobby();
    void RefuseRPC(const std::string& name);
    void LoadLoadingScene();  // called when all have agreed

private:
    Task Offer();
    Task TimeLimit();
    Task SelectDelay();
    void SendToMembers(const std::string& call, const std::string& name = "");
};
