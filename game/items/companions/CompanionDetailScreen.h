// One companion: who it is, how strong, what its skill does, what it wears, and the ways to make it better. It stands
// to the left of the list, and shows whoever is tapped there.
#pragma once
#include "game/items/BenchScreen.h"

class PetMaterialSlot;

class CompanionDetailScreen : public BenchScreen {
public:
    static inline int selected = 0;     // its id
    static Shared<PetItem> Selected();  // as it is now, also another player's; the first of all if it is gone
    static bool HasEvolution(const PetItem& pet);                              // once it is fully strengthened
    static bool CanEvolve(const PetItem& pet);                                 // now
    static TaskOf<bool> TakeOff(int companionId, int accessoryId, int place);  // 1 amulet, 2 and 3 rings

    Ref<Node> petSpawner, topButtons, buttons, backButton, hint, EquipmentDetailObj;
    Ref<Image> typeImage, skillIconSprite;
    Ref<Text> petNameLabel, levelLabel, strengthenLevelValueLabel, skillNameLabel, skillDescriptionLabel;
    List<Ref<Node>> petGradeIconList;
    List<Ref<Text>> statNames, statValues;
    List<Ref<PetMaterialSlot>> accessorySlots;  // amulet, ring, ring
    Ref<Button> strengthenButton, evolveButton, sellButton, TeamTab;

    void OnStrengthenButtonClick();
    void OnEvolveButtonClick();
    void OnSellButtonClick();
    void OnButtonOrganization();        // to the team
    void OnEquipOrganizeButtonClick();  // the bag opens beside it; the item window puts on

    bool Take(const Thing& thing) override;
    int Tabs() const override;
    void OnCreated() override;
    void Redraw() override;
    void OnBack() override;
    bool StaysForNextPanel() const override { return true; }

private:
    void OpenWithSelected(const char* panel);
    int lastSelected = 0;
};
