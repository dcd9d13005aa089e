#include "game/ui/ActiveScreen.h"

class PartyMemberForestScreen : public ActiveScreen {};
class PartyMemberListener : public Component {};  // a mark that no code reads

FIELDS(PartyMemberForestScreen, ActiveScreen)
FIELDS(PartyMemberListener, Component)
