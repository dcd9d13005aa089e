// Base of the costume smith's panels, which stand beside the bag, where costumes are chosen. Each panel says which
// costumes it takes, shows what they can become, and does the work.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/tables/Recipes.h"
#include "game/items/BenchScreen.h"

class ItemSlot;
class MaterialItemSlot;

class CostumeBench : public BenchScreen {
public:
    List<Ref<ItemSlot>> chosenSlots;  // the chosen costumes
    Ref<Text> nowText, nextText, chanceText;
    Ref<MaterialItemSlot> charmSlot;
    Ref<Node> otherCharm, Between;  // `Between`: the sign between the two texts
    Ref<ItemSlot> madeSlot;         // what comes out, if that is known
    Ref<Button> startButton, buyButton;

    void OnStartButtonClick();
    bool Take(const Thing& thing) override;
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    bool IsUnusable(const Thing& thing) const override;
    int Tabs() const override;
    void OnFirstFrame() override;
    void Redraw() override;

    static std::string Bonuses(const ArmorItem& costume, bool atNextLevel = false);  // one line for each bonus
    static std::string Bonuses(const CostumeCombineResultData& made);

protected:
    virtual const char* WhyRefused(const ArmorItem& costume) const = 0;  // nullptr: it can be chosen
    virtual int MaxCount() const { return chosenSlots.Count(); }
    virtual int MinCount() const { return 1; }
    std::string WhatIsMissing(const List<Thing>& pieces) const;  // empty: the work can start
    virtual std::string Lacks() const { return "Not enough material"; }
    virtual void Draw(const List<Thing>& pieces) = 0;
    virtual Task CarryOutWork(List<Thing> pieces) = 0;
    List<Thing> Chosen() const;
    List<int> chosen;  // the ids of the chosen costumes
};

// A stone or scroll that is used up when a costume is upgraded or its bonuses are changed.
struct Charm {
    int kind;
    const char* name;
};
int OwnedCharmId(int kind);  // the id of the first stack of this kind in the bag; 0: there is none

class BlacksmithCostumeUpgradeScreen : public CostumeBench {
public:
    static const char* WhyCannotUpgrade(const ArmorItem& costume);  // nullptr: it can be upgraded
    void OnclickStoneChange();
    void OnMaterialBuyButtonClick();

protected:
    const char* WhyRefused(const ArmorItem& costume) const override { return WhyCannotUpgrade(costume); }
    void Draw(const List<Thing>& pieces) override;
    Task CarryOutWork(List<Thing> pieces) override;
    Charm Stone(const List<Thing>& pieces) const;
    bool usesPerfectStone = false;
};

class BlackSmithAuraOptionChangeScreen : public CostumeBench {
public:
    static const char* WhyCannotChangeOptions(const ArmorItem& costume);  // nullptr: its bonuses can be changed
    bool Take(const Thing& thing) override;
    void OnClickMaterialChangeButton();
    void OnPlusBuyButtonClick();

protected:
    const char* WhyRefused(const ArmorItem& costume) const override { return WhyCannotChangeOptions(costume); }
    std::string Lacks() const override;
    void Draw(const List<Thing>& pieces) override;
    Task CarryOutWork(List<Thing> pieces) override;
    Task StartChangingOption(Thing aura, bool cancel);  // cancel: takes the last change back
    struct Request ChangeRequest(int aura, bool cancel) const;
    Task OfferToTakeBack(Thing aura, std::string newBonuses);
    void ChooseScroll();
    bool usesLowGradeScroll = false;
    int lastScrollId = 0;  // the id of the last change's scroll, which also takes it back
};

// Base of the panels that combine several costumes into one.
class CostumeCombining : public CostumeBench {
public:
    Ref<Text> otherText;  // what the second costume gives
    bool Take(const Thing& thing) override;

protected:
    void ShowRecipe(const List<Thing>& pieces, CostumeCombineData::CostumeType type);
    int MinCount() const override { return 2; }
    std::string Lacks() const override;
    virtual int Recipe(const ArmorItem& first) const = 0;
    Task CarryOutWork(List<Thing> pieces) override;

private:
    static Task ShowMadeCostume(const std::string& name, int count, bool isLast);
};

class BlacksmithAuraCombinedScreen : public CostumeCombining {
public:
    static const char* WhyCannotCombine(const ArmorItem& costume);  // nullptr: it can be combined

protected:
    const char* WhyRefused(const ArmorItem& costume) const override;
    void Draw(const List<Thing>& pieces) override;
    int Recipe(const ArmorItem& first) const override;
};

class BlackSmithCostumeCombineScreen : public CostumeCombining {
public:
    static const char* WhyCannotCombine(const ArmorItem& costume);  // nullptr: it can be combined
    void OnFirstFrame() override;

protected:
    const char* WhyRefused(const ArmorItem& costume) const override { return WhyCannotCombine(costume); }
    int MaxCount() const override { return 1; }
    int MinCount() const override;
    // Only the feather can be missing, so the text does not ask for another costume.
    std::string Lacks() const override { return CostumeBench::Lacks(); }
    void Draw(const List<Thing>& pieces) override;
    int Recipe(const ArmorItem& first) const override;
    Task CarryOutWork(List<Thing> pieces) override;
};

class BlacksmithFollowerCombinedScreen : public CostumeCombining {
public:
    static const char* WhyCannotCombine(const ArmorItem& costume);  // nullptr: it can be combined
    Ref<Text> totalCountText;
    Ref<DropDown> gradeDropdown;
    void OnAutoSelectButtonClick();
    void OnFirstFrame() override;

protected:
    const char* WhyRefused(const ArmorItem& costume) const override;
    int MaxCount() const override { return INT_MAX; }
    void Draw(const List<Thing>& pieces) override;
    int Recipe(const ArmorItem& first) const override;
};
