// The base of the panels that improve one companion. They stand in place of its details. Companions to use up are
// tapped in the list beside them.
#pragma once
#include "game/items/BenchScreen.h"

class BlackSmithTutorial;

class CompanionBench : public BenchScreen {
public:
    Ref<Node> petSpawner;
    Ref<Text> petNameLabel, strengthenLevelValueLabel, goldLabel;  // `goldLabel` shows `price`
    List<Ref<Node>> petGradeList;
    Ref<BlackSmithTutorial> tutorialPanel;  // points at the button to tap next

    bool Take(const Thing& thing) override;  // a tap on the companion itself leads back to its details
    void StartWithThing(const Thing& thing) override;
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    void Redraw() override;

protected:
    Shared<PetItem> Main() const;
    virtual void ToggleMaterial(const PetItem& pet) = 0;  // adds it to those that are used up, or removes it
    virtual bool IsMaterial(int itemID) const = 0;
    virtual void Draw(const PetItem& pet) = 0;  // draws the panel for this companion, and sets `price`
    static bool IsInTeam(const PetItem& pet);   // in the team for stages or the one for the arena
    // If the companion is in a team, tells the player that it can't be used up, and returns true.
    static bool RefuseTeamMember(const PetItem& pet);
    // Colours the button orange or grey. A grey one can still be tapped, and says why it is grey.
    static void ShowAsUsable(Node& button, bool isUsable);

    int id = 0;
    std::int64_t price = 0;
};
