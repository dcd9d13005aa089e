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
    Ref<Node> Arrow, Choice;  // Choice: the box around the list
    List<Ref<MaterialItemSlot>> needSlots;
    List<Ref<Text>> jumps;  // captions of the buttons that scroll to a part of the list
    Ref<Button> startButton, buyButton;
    Ref<BlackSmithTutorial> tutorialPanel;  // points at the button to tap next

    GreatWork() { showsPurse = true; }  // shows the player's money
    void OnFirstFrame() override;
    void Redraw() override;
    void OnLateFrame() override;

    virtual void OnStartButtonClick();
    void OnBuyClick();                      // gets the missing materials: from the workshop, or for diamonds
    void OnAboutClick();                    // explains how to improve tier pieces
    void OnClickMainNaviButton(int block);  // scrolls to a part of the list
    // The village calls it after it has opened this panel without the bag. It does nothing, because the panel has a
    // background of its own.
    void SetBackground() {}

protected:
    struct Stone {
        int kind = 0;
        std::string name;
        int count = 0;
        bool made = false;         // made in the workshop, not sold for diamonds
        bool isOther = false;      // an alternative that is only shown, not used
        int MissingCount() const;  // how many the player still lacks
        bool IsForSale() const;    // whether the shop sells it
        bool IsMissing() const;    // missing, and can be made or bought
    };
    struct WorkPreview {
        Thing result;  // an empty Thing: not known yet
        List<Stone> needs;
        double percent = 0;
        std::int64_t gold = 0;
        int diamonds = 0;
        std::string lacks;  // why the work cannot begin, as a key for translation; empty: it can begin
        bool IsMissingSomething() const;
        bool LacksGold() const;  // the player has less than it costs
        bool LacksDiamonds() const;
    };
    std::string WhyRefused(const Thing& thing) const override { return WhyPieceRefused(*thing.Piece()); }
    // Returns why the panel refuses the piece; empty: it takes the piece.
    virtual std::string WhyPieceRefused(const EquipmentItem& piece) const { return ""; }
    virtual bool IsListed(const EquipmentItem& piece) const { return WhyPieceRefused(piece).empty(); }
    virtual bool ShowsResultPreview() const { return true; }  // false: the panel uses that place for something else
    virtual WorkPreview PreviewWork(const Thing& main) const = 0;
    // The message while no piece is chosen.
    virtual std::string TextWithoutThing() const { return "Select main material first"; }
    virtual std::string Hint() const { return TextWithoutThing(); }
    bool RecommendsEquipment() const override { return false; }
    bool CanRecommend(const Thing& thing) const override { return IsListed(*thing.Piece()); }
    // Returns the flag that tells whether the player has already done this work; null: it has no tutorial.
    virtual bool* Guide() const { return nullptr; }
    virtual int TutorialId() const { return -1; }  // the server's number for this tutorial; -1: none
    void NoteFirstSuccess();         // notes the first success: from then on, the marker no longer guides the player
    virtual Ref<Node> Help() const;  // the button to tap if materials are missing, or an empty Ref
    virtual void Buy(const Thing& main);
    virtual std::string BuyMaterialsComment() const { return ""; }  // text above the materials for sale
    virtual Task CarryOutWork(Thing main) = 0;
    virtual List<ItemViewer::Block> Blocks() const;
    virtual void Begin();  // starts the work; everything has been checked

    Task FinishWork(Thing before, bool success, List<std::string> nextPanels = {},
                    const char* resultPanel = "UpgradeSucessFusionPanel", std::string_view workSound = {});
    // Sets the strength that the table has for this upgrade level. Returns false if the table does not have it.
    static bool ApplyRaidUpgrade(Thing& thing, int upgradeLevel);
    // from the game's table; if that has none, `count` is 0
    static Stone SmeltingStone(int work, int step, int position);

private:
    ItemSlotForDim::DimType CoverFor(const Thing& thing) const;
    void DrawPieces(const Thing& main, const Thing& result);
    void DrawPrice(const WorkPreview& plan);
    void DrawNeeds(const WorkPreview& plan);
    void DrawList();
    void FitList();  // fits the cells and the box to the things: three rows fill it
    void PlaceList(float height);
    void MarkBlock(int block);
    void RefuseForLack(const WorkPreview& plan);
    void AskAboutLevel(const Thing& main, int requiredLevel);
    void PointAtNextButton(const WorkPreview& preview);
    float markedAt = -1;  // how far the list was scrolled when the button for one of its parts was marked
    int levelWarningAcceptedPieceId = 0;  // the piece whose higher required level the player has accepted
};
