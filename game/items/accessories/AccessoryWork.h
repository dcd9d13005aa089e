// The smith's works on rings and necklaces, the character's and the companions': as his great works on pieces.
#pragma once
#include "game/items/reforge/GreatWork.h"
#include "game/items/results/Result.h"

class AccessoryWork : public GreatWork {
public:
    void OnFirstFrame() override;
    void OnBack() override;

protected:
    using Grade = AccessoryItem::AccessoryGrade;
    static constexpr int shield = 310;

    bool AcceptsKind(const Thing& thing) const override { return bool(thing.accessoryData); }
    std::string WhyRefused(const Thing& thing) const override = 0;
    std::string Nothing() const override { return "Register equipment."; }
    void Buy(const Thing& main) override;  // one of what is missing
    void ReportTutorial() const;
    List<ItemViewer::Block> Blocks() const override;
    static List<Thing> All();                    // in the bag, worn ones too
    static int Changed(const Thing& accessory);  // the bags that are loaded anew when something becomes of it
    Task FinishAccessoryWork(const char* panel,
                             Result result);  // with the ways on; the player knows the work from now on
    static bool IsUltimate(const Thing& thing) { return thing && thing.accessoryData->Grade > Grade::Unique; }
};
