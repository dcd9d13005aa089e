// The mall: shelves with products for gold, for diamonds and for money.
#pragma once
#include "game/core/records/ItemMallData.h"
#include "game/items/ListScreen.h"

class ItemMallScreen : public ListScreen {
public:
    enum Tab {
        Recommended,
        Stamina,
        Gold,
        Diamonds,
        Package,
        Consumables,
        Tokens,
        Materials,
        Companions,
        Equipments,
        Buff1,
        Buff2,
        Fragments,
        Option,
        Events,
        Costume
    };
    Ref<Text> titleText, slotHeaderText, playerGoldValueLabel, playerGemValueLabel, playerStaminValueLabel;
    Ref<ScrollView> tabsView;
    Ref<Node> moreTabs;  // scrolls to the tabs that have no room, and back
    Ref<Node> purse;     // shows gold, diamonds and stamina; hidden if a panel below shows them already

    void Show() override;
    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
    void OnDestroyed() override;

    // --- Called by name from other panels
    void OnStaminaButtonClick() { Choose(Stamina); }
    void OnGoldButtonClick() { Choose(Gold); }
    void OnDiamondButtonClick() { Choose(Diamonds); }
    void OnMaterialButtonClick() { Choose(Materials); }
    void OnTokenButtonClick() { Choose(Tokens); }
    void OnEventItemButtomClick() { Choose(Events); }
    void SetConsumablesData() { Choose(Consumables); }
    void ShieldITab() { Choose(Consumables); }
    void SetTargetData(std::string target);  // scrolls to that product, such as "FusionStone"
    void Find(std::string good);             // opens the shelf with the product of this name, and scrolls to it
    void SetTitleText(std::string key);
    void OnMoreTabs();
    void ResetView() { StartTask(Reload()); }

protected:
    TaskOf<bool> Load(int tab) override;

private:
    const List<ItemMallData>& Shelf(int tab) const;
    void Offer(const ItemMallData& product);
    void HideEmptyTabs();
    void ShowPurse();
    void ShowProduct(ListRow& row, const ItemMallData& product);
    void RevealProduct();
    void ScrollTabIntoView();
    List<ItemMallData> realMoneyProducts;  // what the open tab sells for money
    int tabInView = -1;                    // the tab that was last scrolled into view
    std::string productToShow;             // the product to scroll to, once its shelf is loaded
    Ref<Node> controller;                  // a fight's controls, hidden while the mall is open
};
