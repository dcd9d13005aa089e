#include "game/ui/ActiveScreen.h"

class UseableBlockerScreen : public ActiveScreen {};
FIELDS(UseableBlockerScreen, ActiveScreen)
