// Answers an invitation to an older party, which existed only within a room, with requests to older game servers.
// Nothing opens it, as invitations now go through the event server (PartyManager).
#pragma once
#include "game/core/Game.h"

class PartyInviter : public Component {
public:
    int inviterID = 0, inviterGender = 0, inviterLevel = 0;
    std::string inviterName;
    Ref<Button> yesButton, noButton;
    bool isSuccess = false, isCancel = false;

    void OnAcceptPartyInviteClick();
    void OnDeclinePartyInviteClick();
    void EnableButtons(bool on = true);
    Task PartyAccept(int inviterId, int inviterGender, int partyID);
    static Task LeaveParty(std::string partyID);
};
