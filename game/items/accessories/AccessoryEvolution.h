// An accessory that cannot grow any more becomes one of the next grade, for gold.
#pragma once
#include "game/items/accessories/AccessoryWork.h"

class AccessoryEvolution : public AccessoryWork {
public:
    void Evolut();  // yes to the question

protected:
    std::string Unfit(const AccessoryItem& one) const override;
    Plan MakePlan(const Thing& main) const override;
    void Begin() override;
    Task Carry(Thing main) override;
};
