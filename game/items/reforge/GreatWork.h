// The base of the smith's panels for fusion, reforging, ascension and the like. All show the chosen piece, beside it
// what it may become, below them the materials, and a list of pieces. Each panel says which pieces it takes, makes the
// preview that is drawn, and carries out its work.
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
    Ref<BlackSmithTutorial> tutorialPanel;  // points at the button to tap next

    GreatWork() { showsPurse = true; }  // prices go into the millions
    void OnFirstFrame() override;
    void Redraw() override;

    virtual void OnStartButtonClick();
    void OnBuyClick();    // gets the missing materials: from the workshop, or for diamonds
    void OnAboutClick();  // explains the works for tier pieces
    void OnClickMainNaviButton(int block) { itemViewer->OnClickMainNaviButton(block); }
    // The village calls it after it has opened this panel without the bag. Nothing to do: the panel has a background.
    void SetBackground() {}

protected:
    struct Stone {
        int kind = 0;
        std::string name;
        int count = 0;
        bool made = false;         // made in the workshop, not sold for diamonds
        bool isOther = false;      // only shown beside the stone that is used
        int MissingCount() const;  // how many the player still lacks
        bool IsForSale() const;    // by the shop
        bool IsMissing() const;    // missing, and can be made or bought
    };
    struct WorkPreview {
        Thing result;  // none: not known yet
        List<Stone> needs;
        double percent = 0;
        std::int64_t gold = 0;
        int diamonds = 0;
        std::string lacks;  // why the work cannot begin, as a key of the texts; empty: it can
        bool IsMissingSomething() const;
    };
    std::string WhyRefused(const Thing& thing) const override { return WhyPieceRefused(*thing.Piece()); }
    // Empty: the piece can be worked on.
    virtual std::string WhyPieceRefused(const EquipmentItem& piece) const { return ""; }
    virtual bool IsListed(const EquipmentItem& piece) const { return WhyPieceRefused(piece).empty(); }
    virtual bool ShowsResultPreview() const { return true; }  // false: the panel uses that place for something else
    virtual WorkPreview PreviewWork(const Thing& main) const = 0;
    // The message while no piece is chosen.
    virtual std::string Nothing() const { return "Select main material first"; }
    virtual std::string Hint() const { return Nothing(); }
    bool RecommendsEquipment() const override { return false; }
    bool CanRecommend(const Thing& thing) const override { return IsListed(*thing.Piece()); }
    // Returns the flag that tells whether the player knows this work; null: the work needs no guide.
    virtual bool* Guide() const { return nullptr; }
    virtual int TutorialId() const { return -1; }  // the number that the server has for this work's guide; -1: none
    void Learnt();                                 // after the first success the marker no longer guides the player
    virtual Ref<Node> Help() const;  // the button to tap if materials are missing; none: there is no such button
    virtual void Buy(const Thing& main);
    virtual std::string BuyMaterialsComment() const { return ""; }  // text above the materials for sale
    virtual Task CarryOutWork(Thing main) = 0;
    virtual List<ItemViewer::Block> Blocks() const;
    virtual void Begin();  // starts the work; everything has been checked

    Task FinishWork(Thing before, bool success, List<std::string> nextPanels = {},
                    const char* resultPanel = "UpgradeSucessFusionPanel", std::string_view workSound = {});
    // Sets the strength that the table has for this upgrade level. False: the table has none.
    static bool ApplyRaidUpgrade(Thing& thing, int upgradeLevel);
    static Stone SmeltingStone(int work, int step, int position);  // from the game's table; count 0: there is none

private:
    void PointAtNextButton(const WorkPreview& preview);
    int levelWarningAcceptedPieceId = 0;  // the piece whose higher required level the player has accepted
};
