// An offer that fills the screen with its picture: a package for money, or the way to a panel that helps. Who opens it
// tells it what it offers.
#pragma once
#include "game/items/BenchScreen.h"

class AdPopUpScreen : public BenchScreen {
public:
    Ref<Image> FrontGroundImage, ButtonImage;
    Ref<Text> frontText, buttonText, PriceText;
    Ref<Node> ExitImage;

    static void BuyLevelPopUp();  // the package for the character's level, if there is one to be had

    // Pictures by their names; then a product, or a panel to open. What is sold for nothing but play, the mall shows.
    void init(std::string front, std::string button, std::string target);
    void InitCooperativePackage(std::string front, std::string price, std::string product);
    void SetPosition(int place);  // of the button, which follows from the picture
    void RefreshDropSystem();     // a won stage shows whether it can be played again: it hears how this ends

    void BuyProduct();
    void Exit();
    void Show() override;

private:
    Task Buy(std::string product);
    void ShowDropPanelButtons();
    std::string inappID, panel;
    bool isOpenedFromStage = false;
};
