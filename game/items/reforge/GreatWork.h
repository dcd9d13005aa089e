// The smith's great works have one shape: a piece on the bench, beside it what it may become, below what that takes,
// and a list to choose from. A work says which pieces it takes, makes the plan that is drawn, and carries it out.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/items/blacksmith/ThingBench.h"
#include "game/items/buying/Need.h"
#include "game/items/slots/ItemViewer.h"
#include "game/items/slots/SmithSlots.h"

class BlackSmithTutorial;

class GreatWork : public ThingBench {
public:
    Ref<MaterialSlot> mainSlot, resultSlot;
    Ref<ItemViewer> itemViewer;
    Ref<Text> hint, chanceText, goldText;
    Ref<Node> Arrow;
    List<Ref<MaterialItemSlot>> needSlots;
    List<Ref<Text>> jumps;  // on the buttons that lead to a part of the list
    Ref<Button> startButton, buyButton;
    Ref<BlackSmithTutorial> tutorialPanel;  // points at what is next

    GreatWork() { showsPurse = true; }  // prices go into the millions
    void OnFirstFrame() override;
    void Redraw() override;

    virtual void OnStartButtonClick();
    void OnBuyClick();    // what is missing: from the workshop, or for diamonds
    void OnAboutClick();  // what the higher works do
    void OnClickMainNaviButton(int block) { itemViewer->OnClickMainNaviButton(block); }
    void SetBackground() {}  // who opens it without the bag asks for a ground; it has one

protected:
    struct Stone {
        int kind = 0;
        std::string name;
        int count = 0;
        bool made = false;         // in the workshop, not for diamonds
        bool isOther = false;      // shown beside the one that is used
        int MissingCount() const;  // so many more are needed
        bool IsForSale() const;    // by the shop
        bool IsMissing() const;    // and can be had
    };
    struct WorkPreview {
        Thing result;  // none: not known yet
        List<Stone> needs;
        double percent = 0;
        std::int64_t gold = 0;
        int diamonds = 0;
        std::string lacks;  // why it cannot begin, a key of the texts
        bool IsMissingSomething() const;
    };
    std::string WhyRefused(const Thing& thing) const override { return WhyPieceRefused(*thing.Piece()); }
    virtual std::string WhyPieceRefused(const EquipmentItem& piece) const { return ""; }  // empty: welcome
    virtual bool IsListed(const EquipmentItem& piece) const { return WhyPieceRefused(piece).empty(); }
    virtual bool ShowsResultPreview() const { return true; }  // false: that place is for something else
    virtual WorkPreview PreviewWork(const Thing& main) const = 0;
    virtual std::string Nothing() const { return "Select main material first"; }  // said while nothing lies there
    virtual std::string Hint() const { return Nothing(); }
    bool RecommendsEquipment() const override { return false; }
    bool CanRecommend(const Thing& thing) const override { return IsListed(*thing.Piece()); }
    virtual bool* Guide() const { return nullptr; }  // whether the player knows this work; none: needs no guide
    virtual int TutorialId() const { return -1; }    // by which the server knows it
    void Learnt();                                   // it has succeeded once: the marker leads no more
    virtual Ref<Node> Help() const;                  // the button that brings what is lacking; none: there is no such
    virtual void Buy(const Thing& main);
    virtual std::string BuyMaterialsComment() const { return ""; }  // said above what is for sale
    virtual Task CarryOut(Thing main) = 0;
    virtual List<ItemViewer::Block> Blocks() const;
    virtual void Begin();  // all has been tested

    Task FinishWork(Thing before, bool success, List<std::string> nextPanels = {},
                    const char* resultPanel = "UpgradeSucessFusionPanel", std::string_view workSound = {});
    static bool ApplyRaidUpgrade(Thing& thing, int upgradeLevel);  // a raid piece, as the table says; false: it doesn't
    static Stone SmeltingStone(int work, int step, int position);  // of the game's table; none: count 0

private:
    void PointAtNextButton(const WorkPreview& preview);
    int levelWarningPieceId = 0;  // the player knows that this piece will be for a higher level
};
