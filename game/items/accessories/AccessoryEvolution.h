// An accessory that cannot grow any more becomes one of the next grade, for gold.
#pragma once
#include "game/core/state/Tutorial.h"
#include "game/items/accessories/AccessoryWork.h"

class AccessoryEvolution : public AccessoryWork {
public:
    static const char* Unfit(const AccessoryItem& accessory);  // none: it can be worked on

    void Redraw() override;

protected:
    std::string WhyNot(const Thing& thing) const override { return Said(Unfit(*thing.accessoryData)); }
    bool* Guide() const override { return &GameInformation::IsItemAccEvolutionDone; }
    int GuideNumber() const override { return 10; }
    Plan MakePlan(const Thing& main) const override;
    void Begin() override;
    Task Carry(Thing main) override;
};
