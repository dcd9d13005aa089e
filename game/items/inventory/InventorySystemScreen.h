// The bag's panel shows 16 things of one kind at a time. It stands beside the panel of worn things, or beside another
// panel that uses things, such as the smith's. A tapped thing is picked for the sale if one is open; otherwise it is
// offered to the other panel. Beside the worn things, a tap opens the thing's own window.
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
    Ref<InventorySlot> currentSlot;  // hidden; holds the thing that was tapped last, also a worn one
    int pageCounter = 1;

    int Tab() const { return tab; }      // ItemSlot::Kind of the open tab
    void TurnToPageWithUsableThings() {  // at the next redraw, shows a page with things that the open panels take
        mustTurnToUsableThings = true;
    }
    void OpenTab(int kind);                  // ignored if an open panel has no use for this kind
    static void Select(const Thing& thing);  // puts the thing into `currentSlot` and opens its window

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
    void OnLeftArrowButtonClick() { TurnToPage(pageCounter - 1); }
    void OnRightArrowButtonClick() { TurnToPage(pageCounter + 1); }
    void OnShowInventoryShop();  // opens the panel that sells more slots
    // Opens the view for selling or breaking down many things. When it closes, `returnPanel` comes to the front.
    void ShowBundleSellScreen(bool isSell, const std::string& returnPanel = "");
    void CloseBundleSellScreen();
    void SetActiveFalse();  // hides `messageOverlay`

    static void HideBackground();  // called by a panel that has a background itself
    // Puts the mining tool back into the character's hand. Set by the mine.
    static inline std::function<void()> restoreMiningTool;
    static void RestoreMiningTool();

    void OnCreated() override;
    void Show() override;
    void PrepareRedraw() override;
    void Redraw() override;
    void OnBack() override;
    bool StaysOpenForNextPanel() const override { return true; }
    bool IsUnusable(const Thing& thing) const override;

private:
    bool IsTabAllowed(int kind) const;
    int FirstTabOfOtherSet() const;  // the kind of the other set's first usable tab; ItemSlot::Empty: none
    bool IsSaleOpen() const;         // the view where many things are sold or broken down
    int Pages() const;
    void OpenTabAt(int place);
    void TurnToPage(int page);
    void Tap(const Thing& thing);
    void OpenFirstAllowedTab();
    void ReloadIfStale();
    List<Thing> ThingsOfTab() const;
    void DrawPage(const List<Thing>& things);
    void DrawTabs();
    int PageWithUsableThings(const List<Thing>& things) const;
    void RestartMessage();  // tells the player for 3 seconds what to do
    Task ShowMessage();
    TaskHandle message;
    bool mustTurnToUsableThings = false;
    Ref<Image> Ground() const;

    int tab;
    std::string panelAfterSale;  // the panel that asked for the sale; it comes forward afterwards
    bool hadBackgroundBeforeSale = true;
    // Whether a stale bag was already requested again. If that fails, it is not repeated at each redraw.
    bool hasTriedReload = false;
};
