// Parts of duels that are not used now: a row of a list of rewards, and an empty panel for team battles.
#include "engine/ui/Graphics.h"
#include "game/ui/ActiveScreen.h"

class ArenaRewardScreen : public Component {  // one row: a range of ranks, and their reward
public:
    Ref<Node> m_rankRange, m_rewardValue;
    Ref<Text> m_rankRangeTxt, m_rewardValueTxt;
};
FIELDS(ArenaRewardScreen, Component, m_rankRange, m_rewardValue, m_rankRangeTxt, m_rewardValueTxt)

class PVPGroupHUDScreen : public ActiveScreen {};  // not used: team battles are shown by "PVPPetHUDPanel"
FIELDS(PVPGroupHUDScreen, ActiveScreen)
