// The bag: 16 things of one kind at a time. It stands beside what is worn, or beside a panel that works on things. What
// is tapped goes to the sale, if one is being gathered, then to such a panel, and else opens the item's window.
#pragma once
#include "game/items/BenchScreen.h"

class InventoryBundleSellScreen;
class InventorySlot;

class InventorySystemScreen : public BenchScreen {
public:
    Ref<Node> backButton, mainTitle;
    Ref<Image> messageOverlay;
    Ref<Text> messageLabel, pageNumeratorLabel, pageDenominatorLabel, emptyLabel;
    Ref<Button> leftArrowButton, rightArrowButton, inventoryShopButton;
    Ref<Button> FirstTabButton, SecondTabButton, ThirdTabButton, ChangeTabButton;
    Ref<Text> FirstTabText, SecondTabText, ThirdTabText, ChangeTabText;
    Ref<InventoryBundleSellScreen> inventoryBundleSellScreen;
    List<Ref<InventorySlot>> inventorySlotList;
    Ref<InventorySlot> currentSlot;  // hidden: what was tapped last, also among the worn things
    int pageCounter = 1;

    int Tab() const { return tab; }                            // ItemSlot::Kind
    void TurnToUsableThings() { turnsToUsableThings = true; }  // for a bench that has opened, once the things are there
    void OpenTab(int kind);                                    // unless an open panel has no use for it
    static void Select(const Thing& thing);                    // into `currentSlot`, and opens its window

    void OnWeaponTabButtonClick();
    void OnArmorTabButtonClick();
    void OnAccessoryTabButtonClick();
    void OnItemTabButtonClick();
    void OnMaterialTabButtonClick();
    void OnCostumeTabButtonClick();
    void OnFirstTabButtonClick() { OpenTabAt(0); }
    void OnSecondTabButtonClick() { OpenTabAt(1); }
    void OnThirdTabButtonClick() { OpenTabAt(2); }
    void OnChangeTabButtonClick();
    void OnLeftArrowButtonClick() { TurnTo(pageCounter - 1); }
    void OnRightArrowButtonClick() { TurnTo(pageCounter + 1); }
    void OnShowInventoryShop();  // more places
    void ShowBundleSellScreen(bool isSell,
                              const std::string& returnPanel = "");  // a panel that comes forward afterwards
    void CloseBundleSellScreen();
    void SetActiveFalse();  // the message

    static void HideBackground();                           // beside a panel that has one
    static inline std::function<void()> restoreMiningTool;  // the mine's: after a panel that shows the sword
    static void RestoreMiningTool();

    void OnCreated() override;
    void Show() override;
    void PrepareRedraw() override;
    void Redraw() override;
    void OnBack() override;
    bool StaysForNextPanel() const override { return true; }

private:
    bool IsTabAllowed(int kind) const;
    int FirstTabOfOtherSet() const;  // of its tabs that may be opened, or none
    bool IsSelling() const;
    int Pages() const;
    void OpenTabAt(int place);
    void TurnTo(int page);
    void Tap(const Thing& thing);
    void DrawTabs();
    int PageWithUsableThings(const List<Thing>& things) const;
    void RestartMessage();  // what to do
    Task ShowMessage();
    TaskHandle message;
    bool turnsToUsableThings = false;
    Ref<Image> Ground() const;

    int tab;
    std::string panelAfterSale;  // a panel above that asked for the sale
    bool hadBackground = true;
    bool hasTriedReload = false;  // for what is stale
};
