// Of the mine: a word about it, a window of what one has learnt at work, which the skills' panel shows, and work told
// whole.
#include "engine/ui/Graphics.h"
#include "game/modes/mine/ProductionBase.h"

class MineTipWindow : public Component {
public:
    Ref<Node> m_pNeverCheck;  // the mark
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

struct MinePacket {  // somebody's work, whole: nobody sends it, as `Gathering` tells the same piece by piece
    bool sViewon = false;
    Vec3 vPos;
    float fillamount = 0;
    std::string SpriteName = "pickax";
};
