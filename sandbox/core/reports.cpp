// What the game reports: where the player is, and that something about him has changed.
#include "sandbox/flow/Players.h"

namespace sandbox {

SCRIPT("Check/OnlinePlayTime_Check", "OnlinePlayTime_Check") {
    Account& account = Players::Of(call);
    Character character = Players::CharacterInPlay(call, account);
    character.location = call.Field("location").substr(0, 80);
    Players::Save(call.store, account, character);
}

SCRIPT("UpdatePlayerData/renew_UpdatePlayerInformation", "updatePlayerInfo") {
    Players::RefuseUnlessSignedIn(call);
    call.answer["retCode"] = 0;
}

}  // namespace sandbox
