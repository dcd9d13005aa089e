#include "game/ui/ActiveScreen.h"

class PartyMemberForestScreen : public ActiveScreen {};
class PartyMemberListener : public Component {};  // marks a scene in which no party loads

FIELDS(PartyMemberForestScreen, ActiveScreen)
FIELDS(PartyMemberListener, Component)
