// Each accessory that is used up here turns into a random piece of a puzzle; a complete puzzle gives an accessory of a
// higher grade.
#pragma once
#include "game/items/accessories/AccessoryWork.h"

struct PuzzleMaterialData;

class AccessoryPuzzleProduction : public AccessoryWork {
public:
    Ref<Text> titleText, infoText;
    Ref<Node> infoWindow, board9, board16;
    List<Ref<Node>> covers9, covers16;
    Ref<Image> puzzleBaseImage;  // the picture below the covers
    Ref<Button> obtainButton;

    void SetPuzzle(int puzzle, std::string title);
    void ResetPuzzle();  // covers all pieces until the next Redraw
    void OnStartButtonClick() override;
    void OnObtainButtonClick();
    void OnInfoButtonClick(bool open);
    int Tabs() const override;
    void Redraw() override;
    void OnBack() override;

protected:
    bool AcceptsKind(const Thing& thing) const override;
    std::string WhyRefused(const Thing& thing) const override;
    std::string WhyCannotBeMaterial(const AccessoryItem& accessory) const;
    List<ItemViewer::Block> Blocks() const override;
    bool ShowsResultPreview() const override { return false; }
    std::string TextWithoutThing() const override { return "I don't have any ingredients."; }
    WorkPreview PreviewWork(const Thing&) const override { return {}; }
    Task CarryOutWork(Thing main) override;

private:
    PuzzleMaterialData* Puzzle() const;
    List<Ref<Node>>& Covers() { return board16->IsActiveIgnoringParents() ? covers16 : covers9; }
    bool TakesFragments() const;
    Task PlayPieceFound(int piece);  // from 1 on
    Task ShowDemoPiece();
    Task Obtain();
    int puzzle = 1;
    bool showsDemoPiece = false;  // the guide shows the first piece, although nothing was used up
};
