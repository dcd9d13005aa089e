// Sells materials that are missing for work at the smith, for diamonds: all of them with one button, or as many of each
// as the player likes. There can be several pages, one for each set of materials that is enough for the work.
#pragma once
#include "engine/ui/Controls.h"
#include "game/items/BenchScreen.h"
#include "game/items/buying/Need.h"

class MaterialItemSlot;

class BuyMaterialsScreen : public BenchScreen {
public:
    Ref<Text> titleText, commentText, countText, buyText, oneTouchText;
    List<Ref<Node>> pageButtons, chosenMarks;
    Ref<Button> lessButton;
    Ref<Node> oneTouchButton;  // buys exactly what is missing
    List<Ref<MaterialItemSlot>> materialSlots;
    List<Ref<Text>> lackTexts;
    Ref<Toggle> tenAtOnce;

    BuyMaterialsScreen() { showsPurse = true; }
    void Offer(List<MaterialOfferPage> offered, int firstPage, std::function<void(int page)> onBought);
    void ShowPage(int number);
    void ChooseMaterial(int number);
    void ChangeCount(bool up);  // changes how many of the chosen material to buy
    void OnBuyButtonClick();
    void OnOneTouchButtonClick();
    void Redraw() override;

private:
    void DrawPageButtons();
    void DrawMaterials();
    List<Need> ChosenNeeds() const;  // with the counts that the player has set
    void Buy(List<Need> needs);
    Task BuyAll(List<Need> needs);
    bool HasOneMaterial() const { return counts.Count() == 1; }  // then at least one of it is bought
    int MinCount() const { return HasOneMaterial() ? 1 : 0; }
    List<MaterialOfferPage> pages;
    List<int> counts;  // how many of each material on the page to buy
    int page = 0, chosen = 0;
    std::function<void(int page)> bought;
};
