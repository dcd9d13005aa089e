// Base of the smith's panels that work on one thing, which is chosen beside the panel. A tap on the chosen thing takes
// it away again.
#pragma once
#include "game/items/BenchScreen.h"

class ThingBench : public BenchScreen {
public:
    bool Take(const Thing& thing) override;
    void StartWithThing(const Thing& thing) override;  // replaces the chosen thing
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    bool IsUnusable(const Thing& thing) const override;
    void OnFirstFrame() override;  // if no thing is chosen yet: recommends some
    void OnBack() override;        // also closes the bag that opened with the panel
    virtual void OnMainClick();    // takes the chosen thing away

protected:
    Thing Main() const { return id ? Thing::Find(kind, id) : Thing(); }  // an empty Thing if nothing is chosen
    virtual void ClearMainThing() { kind = id = 0; }
    // True for weapons and armour. Things that this panel does not accept are offered to the next open panel.
    virtual bool AcceptsKind(const Thing& thing) const;
    virtual std::string WhyRefused(const Thing& thing) const = 0;  // empty: it can be chosen
    virtual void Chosen(const Thing& main) {}
    virtual bool RecommendsEquipment() const { return true; }
    virtual bool CanRecommend(const Thing& thing) const { return WhyRefused(thing).empty(); }
    static std::string EmptyIfNull(const char* why) { return why ? why : ""; }
    int kind = 0, id = 0;
};

void CloseBagIfNoPanelUsesIt();  // it stays open beside a smith's menu or the worn things
