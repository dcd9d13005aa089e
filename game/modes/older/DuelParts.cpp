// Duels: a row of rewards, and a screen over team battles, which "PVPPetHUDPanel" shows.
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class ArenaRewardScreen : public Component {  // one row: places, and what they bring
public:
    Ref<Node> m_rankRange, m_rewardValue;
    Ref<Text> m_rankRangeTxt, m_rewardValueTxt;
};
FIELDS(ArenaRewardScreen, Component, m_rankRange, m_rewardValue, m_rankRangeTxt, m_rewardValueTxt)

class PVPGroupHUDScreen : public ActiveScreen {};  // team battles are shown by "PVPPetHUDPanel"
FIELDS(PVPGroupHUDScreen, ActiveScreen)
