// The costume shop: a large figure to try everything on, and cards with the products. Each tab has one kind of costume.
#pragma once
#include "game/economy/costumeshop/CostumPreview.h"
#include "game/ui/ActiveScreen.h"

class CostumStore : public ActiveScreen {
public:
    enum class FunctionError { None, Another_already_exists, existence, NoPart };

    Ref<SkeletonAnimation> PreviewMale, PreviewFeMale;
    List<Ref<Image>> Menu, Slot;  // the shop's tabs; the cards' frames
    List<Ref<CostumPreview>> costumPreviews;
    Ref<Text> pageText;
    Ref<Button> Left, Right;

    void Show() override;
    void Redraw() override;
    void MenuButton(int menu);
    void OnClickLeftCostume() { Turn(-1); }
    void OnClickRightCostume() { Turn(1); }
    void ChangePreview(int card);  // the large figure wears this card's costume
    void OnClickResetPreview();

    std::string GetProductID(std::string key) const;
    FunctionError isCostumChechk(const std::string& key, bool isSet) const;

private:
    Task Load();
    Task AnimationLoop();
    void Turn(int pageStep);
    void SetCostumePreviews();
    void ChangeSolt(int card);
    Ref<SkeletonAnimation> Figure() const;
    CostumeMenu menu = CostumeMenu::None;
    int page = 0;
    List<SHOP::CostumeItem> products;  // products of the chosen menu
    // The products whose shirt and trousers the figure keeps on while other things are tried on.
    SHOP::CostumeItem upper, lower;
};
