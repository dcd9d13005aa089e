// New accessories, of materials and gold: three recipes, up to ten at once. What comes out is luck.
#pragma once
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/items/BenchScreen.h"
#include "game/items/slots/SmithSlots.h"

class AccessorySuccess;

class AccessoryFabrication : public BenchScreen {
public:
    List<Ref<Image>> viewGrop;  // the recipes' buttons
    List<Ref<MaterialItemSlot>> materialSlots;
    Ref<Text> ProductionMultiCountText, GoldText, guideText;
    Ref<AccessorySuccess> CreateSuccessPopUp;
    Ref<Node> MaterialDropGuideWindow;
    List<Ref<Node>> guideButtons;  // mine, material processing, shop, lottery

    void OnProductiondifficulty(int recipe);
    void OnArrowButtonClick(bool up);
    void SoloMakingButtonClick();
    void OnCreateButtonClick();                      // yes to its question
    void OnClickImageRequireMaterial(int material);  // where that is found
    void CloseGuide();
    void OnClickGotoSomewhere(int place);
    void OnSellClick();  // to make room in the bag
    void OnFirstFrame() override;
    void Redraw() override;

private:
    Task Make();
    bool HasAll() const;
    int recipe = 0, count = 1, wanted = 0;
};
