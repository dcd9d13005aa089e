// A smith's panel about one thing, which is chosen beside it. Another tap on what lies there takes it away.
#pragma once
#include "game/items/BenchScreen.h"

class ThingBench : public BenchScreen {
public:
    bool Take(const Thing& thing) override;
    void Receive(const Thing& thing) override;  // in the place of what lies there
    BagMark MarkOf(const Thing& thing) const override;
    bool Refuses(const Thing& thing) const override;
    void OnFirstFrame() override;  // opened with nothing: recommends what could be taken
    void OnBack() override;        // the bag that came with it goes, too
    virtual void OnMainClick();    // takes away what lies there

protected:
    Thing Main() const { return id ? Thing::Find(kind, id) : Thing(); }  // none: nothing lies there
    virtual void LetGo() { kind = id = 0; }
    virtual bool Wants(const Thing& thing) const;              // pieces; others are not for this panel
    virtual std::string WhyNot(const Thing& thing) const = 0;  // empty: welcome
    virtual void Chosen(const Thing& main) {}
    virtual bool Recommends() const { return true; }
    virtual bool IsReady(const Thing& thing) const { return WhyNot(thing).empty(); }  // to be recommended
    static std::string Said(const char* why) { return why ? why : ""; }
    int kind = 0, id = 0;
};

void CloseLoneBag();  // after the last work, unless it stands beside a smith or what is worn
