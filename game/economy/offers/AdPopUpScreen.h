// An offer that fills the screen with a picture: a package for money, or a button to a panel that helps. The caller
// sets what is offered.
#pragma once
#include "game/items/BenchScreen.h"

class AdPopUpScreen : public BenchScreen {
public:
    Ref<Image> FrontGroundImage, ButtonImage, sign;
    Ref<Text> frontText, buttonText, PriceText;
    Ref<Node> ExitImage;

    static void BuyLevelPopUp();  // offers the package for the character's level, if one can be bought

    // `front` and `button` name pictures, `target` is a product or a panel to open. Without a target the mall opens.
    void init(std::string front, std::string button, std::string target);
    void InitCooperativePackage(std::string front, std::string price, std::string product);
    void SetPosition(int place);  // moves the buttons to where the picture has room for them
    // Called if the offer is more room: the panel that sells it then shows this bag as chosen. 1 to 5, as there.
    void SetFullBag(int number) { fullBag = number; }
    // Called if this panel opens over a stage's results: their buttons come back when it closes.
    void RefreshDropSystem();

    void BuyProduct();
    void Exit();
    void Show() override;

private:
    Task Buy(std::string product);
    void ShowDropPanelButtons();
    std::string inappID, panel;
    bool isOpenedFromStage = false;
    int fullBag = 0;
};
