// Parts of the mine that are not used now: a window with a tip, a list of the skills for work (the skills' panel shows
// them), and a message about a player's work.
#include "engine/ui/Graphics.h"
#include "game/modes/mine/ProductionBase.h"

class MineTipWindow : public Component {
public:
    Ref<Node> m_pNeverCheck;  // the check mark of "Do not show again"
    bool m_bNeverCheck = false;

    void Cancel() { node->SetActive(false); }
    void NeverCheck() { m_pNeverCheck->SetActive(m_bNeverCheck = !m_bNeverCheck); }
};
FIELDS(MineTipWindow, Component, m_pNeverCheck)
CALLS(MineTipWindow, Cancel, NeverCheck)

class ProductionSkillsSlot : public Component {
public:
    int slotIndex = 0;
    Ref<Image> skillIconSprite;
    Ref<Text> skillLevelLabel, skillRequiredLevelLabel, skillRequiredSPLabel;
};
FIELDS(ProductionSkillsSlot, Component, slotIndex, skillIconSprite, skillLevelLabel, skillRequiredLevelLabel,
       skillRequiredSPLabel)

class ProductionSkillPanel : public Component {};
FIELDS(ProductionSkillPanel, Component)

class ProductionSkillView : public Component {};
FIELDS(ProductionSkillView, Component)

class CollectionProduction : public ProductionBase {};
FIELDS(CollectionProduction, ProductionBase)

struct MinePacket {  // a player's work in one message; not sent, as `Gathering` sends the same values
    bool sViewon = false;
    Vec3 vPos;
    float fillamount = 0;
    std::string SpriteName = "pickax";
};
