#include "game/items/companions/CompanionInventoryScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Tutorial.h"
#include "game/items/blacksmith/NominationScreen.h"
#include "game/items/companions/CompanionDetailScreen.h"
#include "game/items/companions/PetInventoryDataHandler.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CompanionInventoryScreen, BenchScreen, restOfGround, backButton, inventoryShopButton, pageNumeratorLabel,
       pageDenominatorLabel, countLabel, emptyLabel, leftArrowButton, rightArrowButton, petInventorySlotList,
       companionBundleSellScreen)
CALLS(CompanionInventoryScreen, OnLeftArrowButtonClick, OnRightArrowButtonClick, OnShowInventoryShop, ShowNomination,
      ShowBundleSellScreen)

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static PetInventoryDataHandler& All() { return PetInventoryDataHandler::Shown(); }
constexpr int pageSize = 9;

void CompanionInventoryScreen::OnCreated() {
    CompanionDetailScreen::selected = 0;  // 0: the first companion on the first page is shown
    for (auto& slot : petInventorySlotList) slot->SetClickEvent([this, slot] { Tap(slot->thing); });
}

static Ref<ActiveScreen> PanelBesideList() {
    for (const char* panel : {"CompanionStrengthenPanel", "CompanionEvolvePanel", "CompanionReinforceScreen",
                              "CompanionDetailPanel", "CompanionPVEEquipPanel", "CompanionPVPEquipPanel"})
        if (auto open = Manager().GetActiveScreen(panel)) return open;
    return {};
}

// The panel beside the list closes both, because only that panel knows whether they may close now.
void CompanionInventoryScreen::OnBack() {
    if (auto partner = PanelBesideList()) return partner->OnBack();
    BenchScreen::OnBack();
}

bool CompanionInventoryScreen::IsSaleOpen() const { return companionBundleSellScreen->node->Active(); }

// While a panel stands beside the list, the player's gold and diamonds are drawn over both.
void CompanionInventoryScreen::OnFrame() {
    auto partner = PanelBesideList();
    showsPurse = bool(partner);
    if (partner) partner->showsPurse = true;
    bool fillsScreen = !partner || IsSaleOpen();
    restOfGround->SetActive(fillsScreen);
    backButton->SetActive(fillsScreen);
}

void CompanionInventoryScreen::ShowDetails(const Thing& thing) { OpenWith("CompanionDetailPanel", thing); }

// --- Pages

int CompanionInventoryScreen::Pages() const {
    return std::max(1, (All().petInventorySlotArray.Count() + pageSize - 1) / pageSize);
}

int CompanionInventoryScreen::FirstIndexOnPage() const { return (pageCounter - 1) * pageSize; }

void CompanionInventoryScreen::TurnToPage(int page) {
    SoundManager::PlayButtonTapSFX();
    if (page < 1 || page > Pages()) return;
    pageCounter = page;
    needsRedraw = true;
    // If details are open beside the list, they now show the first companion of the new page.
    auto& list = All().petInventorySlotArray;
    auto partner = PanelBesideList();
    bool areDetailsOpen = partner && partner->ScreenName() == "CompanionDetailPanel";
    int first = FirstIndexOnPage();
    if (areDetailsOpen && first < list.Count() && list[first]->itemID) ShowDetails(Thing::Of(list[first]));
}

void CompanionInventoryScreen::ShowPageWithCompanion(int itemID) {
    if (auto pet = All().Find(itemID); pet && itemID) pageCounter = pet->slotIndex / pageSize + 1;
    needsRedraw = true;
}

void CompanionInventoryScreen::OnShowInventoryShop() {
    SoundManager::PlayButtonTapSFX();
    Manager().Show("InventoryExpansionPanel");
}

// --- Drawing

void CompanionInventoryScreen::ReloadIfStale() {
    if (ViewedPlayer::who) return;
    if (All().isFirstLoadPetInventory) {
        hasTriedReload = false;
        return;
    }
    if (hasTriedReload) return;
    hasTriedReload = true;
    auto& bags = InventoryDataHandler::Instance();
    CoroutineHandler::Instance()->RunCoroutine(bags.LoadInventoryData(bags.companions));
}

static int OrderInSale(const Shared<PetItem>& pet) {  // those in a team can't be sold and come last
    constexpr int free = 0, inTeam = 1, emptySlot = 2;
    if (!pet->itemID) return emptySlot;
    return Thing::Of(pet).IsWorn() ? inTeam : free;
}

void CompanionInventoryScreen::Redraw() {
    ReloadIfStale();
    bool sells = IsSaleOpen();
    if (auto details = Manager().GetActiveScreen("CompanionDetailPanel")) details->node->SetActive(!sells);
    auto list = All().petInventorySlotArray;
    if (sells) std::ranges::stable_sort(list, {}, OrderInSale);
    DrawPage(list);
    auto count = std::ranges::count_if(list, [](auto& pet) { return pet->itemID != 0; });
    emptyLabel->node->SetActive(!count);
    countLabel->text = std::to_string(count) + "/" + std::to_string(list.Count());
    inventoryShopButton->SetActive(!ViewedPlayer::who);
    if (sells) companionBundleSellScreen->Redraw();
}

void CompanionInventoryScreen::DrawPage(const List<Shared<PetItem>>& list) {
    pageCounter = std::min(pageCounter, Pages());
    int index = FirstIndexOnPage();
    for (auto& slot : petInventorySlotList) {
        DrawSlot(*slot, index < list.Count() ? Thing::Of(list[index]) : Thing());
        index++;
    }
    pageNumeratorLabel->text = std::to_string(pageCounter);
    pageDenominatorLabel->text = std::to_string(Pages());
    leftArrowButton->interactable = pageCounter > 1;
    rightArrowButton->interactable = pageCounter < Pages();
}

void CompanionInventoryScreen::DrawSlot(PetInventorySlot& slot, const Thing& companion) {
    bool sells = IsSaleOpen();
    slot.Show(companion);
    if (companion) slot.SetMark(sells ? companionBundleSellScreen->BagMarkFor(companion) : Mark(companion));
    if (sells) slot.chosenFrame->SetActive(false);
}

// --- Taps

void CompanionInventoryScreen::Tap(const Thing& thing) {
    if (GameManager::g_fClickCoolTime != 0) return;  // a moment ago, something was tapped
    GameManager::Instance()->ClickCoolTime();
    SoundManager::PlayButtonTapSFX();
    if (!thing) return;
    if (IsSaleOpen()) return companionBundleSellScreen->RegisterItem(thing);
    if (!Offer(thing)) ShowDetails(thing);
}

bool CompanionInventoryScreen::IsUnusable(const Thing& thing) const {
    return IsSaleOpen() && !Selling::WhyUnsellable(thing).empty();
}

void CompanionInventoryScreen::ShowBundleSellScreen() {
    constexpr bool isSale = true;  // companions can't be broken down
    companionBundleSellScreen->node->SetActive(true);
    companionBundleSellScreen->Init(isSale);
}

// --- Recommending companions

void CompanionInventoryScreen::ShowNomination(int type) {
    bool toEvolve = type != 0;
    auto fits = [toEvolve](const Thing& thing) {
        auto& pet = *thing.petItemData;
        return toEvolve ? CompanionDetailScreen::CanEvolve(pet) : pet.petStrengthenLevel < pet.petMaxStrengthenLevel;
    };
    auto rows = BestCompanions(fits);
    if (std::none_of(rows.begin(), rows.end(), [](auto& row) { return bool(row.thing); }))
        return void(DynamicErrorScreen::Say("No targets are available for selection."));
    ShowRecommendations(rows, [toEvolve](const Thing& thing) {
        if (auto list = Manager().Open<CompanionInventoryScreen>("CompanionInventoryPanel"))
            list->ShowPageWithCompanion(thing.Id());
        CompanionDetailScreen::selected = thing.Id();
        OpenWith("CompanionDetailPanel", thing);
        OpenWith(toEvolve ? "CompanionEvolvePanel" : "CompanionStrengthenPanel", thing);
    });
}
