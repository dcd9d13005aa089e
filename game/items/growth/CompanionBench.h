// A panel that makes one companion better, in the place of its details. What is used up is tapped in the list beside
// it.
#pragma once
#include "game/items/BenchScreen.h"

class BlackSmithTutorial;

class CompanionBench : public BenchScreen {
public:
    Ref<Node> petSpawner;
    Ref<Text> petNameLabel, strengthenLevelValueLabel, goldLabel;  // the latter: `price`
    List<Ref<Node>> petGradeList;
    Ref<BlackSmithTutorial> tutorialPanel;  // points at what is next

    bool Take(const Thing& thing) override;  // the companion itself: back to its details
    void StartWith(const Thing& thing) override;
    BagMark BagMarkFor(const Thing& thing) const override;
    void Redraw() override;

protected:
    Shared<PetItem> Main() const;
    virtual void ToggleMaterial(const PetItem& pet) = 0;  // again: takes it away
    virtual bool IsMaterial(int itemID) const = 0;
    virtual void Draw(const PetItem& pet) = 0;        // and sets `price`
    bool CanUseUp(const PetItem& pet) const;          // not from a team; tells so
    static void Offer(Node& button, bool isEnabled);  // a grey one says why when it is touched

    int id = 0;
    std::int64_t price = 0;
};
