// The list of all companions, nine a page. It stands on the right; the panel on the left decides what a tap does: show
// the companion's details, or take it into the team.
#pragma once
#include "game/items/BenchScreen.h"

class InventoryBundleSellScreen;
class PetInventorySlot;

class CompanionInventoryScreen : public BenchScreen {
public:
    Ref<Node> restOfGround, backButton;  // shown while no panel stands on the left
    Ref<Node> inventoryShopButton;       // opens the panel that sells more slots
    Ref<Text> pageNumeratorLabel, pageDenominatorLabel, countLabel, emptyLabel;
    Ref<Button> leftArrowButton, rightArrowButton;
    List<Ref<PetInventorySlot>> petInventorySlotList;
    Ref<InventoryBundleSellScreen> companionBundleSellScreen;
    int pageCounter = 1;

    void OnLeftArrowButtonClick() { TurnToPage(pageCounter - 1); }
    void OnRightArrowButtonClick() { TurnToPage(pageCounter + 1); }
    void OnShowInventoryShop();  // opens the panel that sells more slots
    void ShowPageWithCompanion(int itemID);
    int FirstIndexOnPage() const;   // the index of the open page's first companion
    void ShowNomination(int type);  // recommends companions: 0 to strengthen, 1 to evolve
    void ShowBundleSellScreen();

    void OnCreated() override;
    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
    bool StaysOpenForNextPanel() const override { return true; }
    bool IsUnusable(const Thing& thing) const override;

private:
    bool IsSaleOpen() const;
    int Pages() const;
    void ShowDetails(const Thing& thing);
    void TurnToPage(int page);
    void Tap(const Thing& thing);
    void ReloadIfStale();
    void DrawPage(const List<Shared<PetItem>>& list);
    void DrawSlot(PetInventorySlot& slot, const Thing& companion);
    bool hasTriedReload = false;  // a stale list is loaded again once; if that fails, it is shown as it is
};
