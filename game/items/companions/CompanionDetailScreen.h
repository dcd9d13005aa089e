// Details of one companion: its values, skill and accessories, and buttons that improve or sell it. The panel stands to
// the left of the list and shows the companion that is tapped there.
#pragma once
#include "game/items/BenchScreen.h"

class PetMaterialSlot;

class CompanionDetailScreen : public BenchScreen {
public:
    static inline int selected = 0;  // the id of the companion that is shown
    // Returns the record of the shown companion, which can be another player's. If that companion is gone, returns the
    // first one on the list's open page instead.
    static Shared<PetItem> Selected();
    static bool CanEvolveOnceStrengthened(const PetItem& pet);  // it can evolve once it is fully strengthened
    static bool CanEvolve(const PetItem& pet);                  // it can evolve now
    // Takes an accessory off a companion. `place`: 1 amulet, 2 and 3 rings. Returns false if the server refused.
    static TaskOf<bool> TakeOff(int companionId, int accessoryId, int place);

    Ref<Node> petSpawner, topButtons, buttons, backButton, hint, Skill, EquipmentDetailObj, statsGround;
    Ref<Image> typeImage, skillIconSprite;
    Ref<Text> petNameLabel, levelLabel, strengthenLevelValueLabel, skillNameLabel, skillDescriptionLabel;
    List<Ref<Node>> petGradeIconList;
    List<Ref<Text>> statNames, statValues;
    List<Ref<PetMaterialSlot>> accessorySlots;  // amulet, ring, ring
    Ref<Button> strengthenButton, evolveButton, sellButton, TeamTab;

    void OnStrengthenButtonClick();
    void OnEvolveButtonClick();
    void OnSellButtonClick();
    void OnButtonOrganization();        // opens the team
    void OnEquipOrganizeButtonClick();  // opens the bag, where an accessory can be put on

    bool Take(const Thing& thing) override;
    bool IsUnusable(const Thing& thing) const override;
    int Tabs() const override;
    void OnCreated() override;
    void Redraw() override;
    void OnBack() override;
    bool StaysOpenForNextPanel() const override { return true; }

private:
    void MarkSelectedInList();
    void DrawButtons(const Shared<PetItem>& pet);
    void DrawHead(const Shared<PetItem>& pet);  // the companion's figure, name, level and class
    void DrawSkill(const PetItem& pet);
    void DrawStats(const Shared<PetItem>& pet);
    void FitStatsGround(float linesHeight);
    void Spread();
    void OpenPanelForSelected(const char* panel);
    int lastSelectedId = 0;
};
