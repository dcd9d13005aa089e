// Base of the smith's panels that change an accessory: a ring or necklace of the character or of a companion.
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
    std::string TextWithoutThing() const override { return "Register equipment."; }
    void Buy(const Thing& main) override;  // offers one piece of the first material that is missing
    void ReportTutorialStep() const;
    List<ItemViewer::Block> Blocks() const override;
    static List<Thing> All();                           // the player's accessories, worn ones too
    static int BagsAffectedBy(const Thing& accessory);  // the bits of the bags that its change affects
    static int StackOf(int material);                   // the id of the last stack of this kind; 0 if there is none
    // Shows the result, with buttons to the panels that can change the accessory further. Also ends the guide's lesson
    // for this panel.
    Task FinishAccessoryWork(const char* panel, Result result);
    static bool IsUltimate(const Thing& thing) { return thing && thing.accessoryData->Grade > Grade::Unique; }
};
