// Promotion of accessories: one at its highest upgrade level becomes another of the next grade, for gold.
#pragma once
#include "game/core/state/Tutorial.h"
#include "game/items/accessories/AccessoryWork.h"

class AccessoryEvolution : public AccessoryWork {
public:
    static const char* WhyCannotEvolve(const AccessoryItem& accessory);  // nullptr: it can be promoted

    void Redraw() override;

protected:
    std::string WhyRefused(const Thing& thing) const override {
        return EmptyIfNull(WhyCannotEvolve(*thing.accessoryData));
    }
    bool* Guide() const override { return &GameInformation::IsItemAccEvolutionDone; }
    int TutorialId() const override { return 10; }
    WorkPreview PreviewWork(const Thing& main) const override;
    void Begin() override;
    Task CarryOutWork(Thing main) override;

private:
    struct Request EvolutionRequest(const Thing& main) const;
};
