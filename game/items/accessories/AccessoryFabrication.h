// The panel that makes new accessories from materials and gold: three recipes, up to ten accessories at once. What
// comes out is random.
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
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override;
    void OnExit(Pointer&) override;
    void OnFrame() override;

private:
    bool isHeld = false;
    float untilNextPress = 0;          // in seconds
    bool hasPressedWhileHeld = false;  // the button was pressed by holding: letting go must not press it again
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
    List<Ref<MaterialItemSlot>> guideSlots;
    List<Ref<Node>> guideButtons;  // these lead to the mine, material processing, the shop, the merchant
    Ref<BlackSmithTutorial> tutorialPanel;

    void OnProductiondifficulty(int recipe);
    void OnArrowButtonClick(bool up);
    void SoloMakingButtonClick();
    void OnSellClick();  // opens the bag to sell accessories and make room
    void OnFirstFrame() override;
    void Redraw() override;
    void OnBack() override;

    // The window that shows where materials are found
    void OnClickShowCreateGuide();              // opens or closes the window
    void OnClickRequireMaterial(int material);  // a material was chosen in the window
    // A material of the recipe was tapped: opens the window if too little is owned.
    void OnClickImageRequireMaterial(int material);
    void OnClickDifficulty(int recipe) { OnProductiondifficulty(recipe); }
    void OnClickGotoSomewhere(int place);

private:
    Task Make();
    bool HasAllMaterials() const;
    void PointAtNextButton();
    void ShowDropGuide(int material);
    void RedrawDropGuide();
    int recipe = 0, count = 1, materialInDropGuide = 0;
};
