// New accessories, of materials and gold: three recipes, up to ten at once. What comes out is luck.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/items/BenchScreen.h"
#include "game/items/slots/SmithSlots.h"

class AccessorySuccess;
class BlackSmithTutorial;

class HeldArrow : public Control {  // presses its button again and again while it is held
public:
    int HandledEvents() const override { return Down | Up | Exit; }
    void OnDown(Pointer&) override { wait = .5f; }
    void OnUp(Pointer&) override;
    void OnExit(Pointer&) override;
    void OnFrame() override;

private:
    float wait = 0;
    bool pressedByHolding = false;  // by itself: letting go is no further press
};

class AccessoryFabrication : public BenchScreen {
public:
    List<Ref<Image>> viewGrop;  // the recipes' buttons
    List<Ref<MaterialItemSlot>> materialSlots;
    Ref<Text> ProductionMultiCountText, GoldText;
    Ref<Button> lessButton, moreButton;
    Ref<AccessorySuccess> CreateSuccessPopUp;
    Ref<Node> MaterialDropGuideWindow, guideOpener, startButton;
    List<Ref<Image>> guideRecipes, guideMaterials;
    List<Ref<Node>> guideButtons;  // mine, material processing, shop, merchant
    Ref<BlackSmithTutorial> tutorialPanel;

    void OnProductiondifficulty(int recipe);
    void OnArrowButtonClick(bool up);
    void SoloMakingButtonClick();
    void OnSellClick();  // to make room in the bag
    void OnFirstFrame() override;
    void Redraw() override;
    void OnBack() override;

    // Where materials are found
    void OnClickShowCreateGuide();                   // opens or closes
    void OnClickRequireMaterial(int material);       // chosen there
    void OnClickImageRequireMaterial(int material);  // tapped above: opens it if there is too little
    void OnClickDifficulty(int recipe) { OnProductiondifficulty(recipe); }
    void OnClickGotoSomewhere(int place);

private:
    Task Make();
    bool HasAllMaterials() const;
    void ShowDropGuide(int material);
    void RedrawDropGuide();
    int recipe = 0, count = 1, guideMaterial = 0;
};
