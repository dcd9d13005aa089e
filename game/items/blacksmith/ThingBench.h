// A smith's panel about one thing, which is chosen beside it. Another tap on what lies there takes it away.
#pragma once
#include "game/items/BenchScreen.h"

class ThingBench : public BenchScreen {
public:
    bool Take(const Thing& thing) override;
    void StartWith(const Thing& thing) override;  // in the place of what lies there
    BagMark BagMarkFor(const Thing& thing) const override;
    bool Refuses(const Thing& thing) const override;
    void OnFirstFrame() override;  // opened with nothing: recommends what could be taken
    void OnBack() override;        // the bag that came with it goes, too
    virtual void OnMainClick();    // takes away what lies there

protected:
    Thing Main() const { return id ? Thing::Find(kind, id) : Thing(); }  // none: nothing lies there
    virtual void ClearMain() { kind = id = 0; }
    virtual bool AcceptsKind(const Thing& thing) const;            // pieces; others are not for this panel
    virtual std::string WhyRefused(const Thing& thing) const = 0;  // empty: welcome
    virtual void Chosen(const Thing& main) {}
    virtual bool RecommendsEquipment() const { return true; }
    virtual bool CanRecommend(const Thing& thing) const { return WhyRefused(thing).empty(); }  // to be recommended
    static std::string OrEmpty(const char* why) { return why ? why : ""; }
    int kind = 0, id = 0;
};

void CloseBagIfAlone();  // after the last work, unless it stands beside a smith or what is worn
