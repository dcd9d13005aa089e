// All companions of the character, nine a page. The list stands on the right; what a tap means, the panel on the left
// says: it shows the companion, or takes it into the team.
#pragma once
#include "game/items/BenchScreen.h"

class InventoryBundleSellScreen;
class PetInventorySlot;

class CompanionInventoryScreen : public BenchScreen {
public:
    Ref<Node> restOfGround, backButton;  // while nothing stands on the left
    Ref<Node> inventoryShopButton;       // more places
    Ref<Text> pageNumeratorLabel, pageDenominatorLabel, countLabel, emptyLabel;
    Ref<Button> leftArrowButton, rightArrowButton;
    List<Ref<PetInventorySlot>> petInventorySlotList;
    Ref<InventoryBundleSellScreen> companionBundleSellScreen;
    int pageCounter = 1;

    void OnLeftArrowButtonClick() { TurnTo(pageCounter - 1); }
    void OnRightArrowButtonClick() { TurnTo(pageCounter + 1); }
    void OnShowInventoryShop();  // more places
    void TurnToCompanion(int itemID);
    int FirstPlaceOnPage() const;   // of the open page
    void ShowNomination(int type);  // 0: who should be strengthened; 1: who can evolve
    void ShowBundleSellScreen();

    void OnCreated() override;
    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
    bool StaysForNextPanel() const override { return true; }

private:
    int Pages() const;
    void ShowDetails(const Thing& thing);
    void TurnTo(int page);
    void Tap(const Thing& thing);
    void ReloadIfStale();
    bool hasTriedReload = false;  // to load what is stale: once, then what is there is shown
};
