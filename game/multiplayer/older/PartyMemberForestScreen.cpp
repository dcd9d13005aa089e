#include "game/core/state/Party.h"
#include "game/ui/ActiveScreen.h"

class PartyMemberForestScreen : public ActiveScreen {};

class PartyMemberListener : public Component {  // keeps a party from loading in its scene
public:
    void OnFirstFrame() override { GameInformation::canLoadParty = false; }
};

FIELDS(PartyMemberForestScreen, ActiveScreen)
FIELDS(PartyMemberListener, Component)
