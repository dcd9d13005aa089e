// Breaking down one piece of the bag: first a question, then the fragments that it gave, then the window of the next
// piece.
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;

class DismantleConfirmationScreen : public BenchScreen {  // for the piece in the bag's `currentSlot`
public:
    Ref<ItemSlot> pieceSlot;

    void OnYesButtonClick();
    void OnNoButtonClick() { OnBackButtonClick(); }
    void OnSeveralButtonClick();
    void Redraw() override;

private:
    Task DismantleEquipment();
};

class DismantleObtainScreen : public ActiveScreen {
public:
    Ref<Image> outputSprite;
    Ref<Text> outputSpriteLabel, outputAmountLabel;

    void InitializeDismantleResult(std::string_view dismantleOutput, int amount);
    void OnCloseButtonClick();
    void OnBack() override { OnCloseButtonClick(); }

private:
    int kind = 0;  // ItemSlot::Kind of the piece; the next piece that is offered is of the same kind
};
