#include "game/items/inventory/InventorySystemScreen.h"

#include "engine/ui/Controls.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/detail/DetailLines.h"
#include "game/items/inventory/InventoryBundleSellScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/SeenThings.h"
#include "game/items/inventory/Selling.h"
#include "game/items/slots/BagSlots.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(InventorySystemScreen, BenchScreen, backButton, mainTitle, messageOverlay, messageLabel, pageNumeratorLabel,
       pageDenominatorLabel, emptyLabel, leftArrowButton, rightArrowButton, inventoryShopButton, FirstTabButton,
       SecondTabButton, ThirdTabButton, ChangeTabButton, FirstTabText, SecondTabText, ThirdTabText, ChangeTabText,
       inventoryBundleSellScreen, inventorySlotList, currentSlot)
CALLS(InventorySystemScreen, OnWeaponTabButtonClick, OnArmorTabButtonClick, OnAccessoryTabButtonClick,
      OnItemTabButtonClick, OnMaterialTabButtonClick, OnCostumeTabButtonClick, OnFirstTabButtonClick,
      OnSecondTabButtonClick, OnThirdTabButtonClick, OnChangeTabButtonClick, OnLeftArrowButtonClick,
      OnRightArrowButtonClick, OnShowInventoryShop, ShowBundleSellScreen, CloseBundleSellScreen, SetActiveFalse)

static const bool bagEntranceRegistered = PanelEntrances::Add(
    {.panels = {"InventorySystemPanel", "EquipmentPanel"}, .badge = &GameInformation::InventoryAlarmCheck});

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }
static InventoryDataHandler& Bags() { return InventoryDataHandler::Instance(); }

constexpr int pageSize = 16;
struct Tab {
    int kind;
    const char *name, *picture;
};
constexpr Tab tabs[][3] = {{{ItemSlot::Weapon, "Weapons", "market_weapon"},
                            {ItemSlot::Armor, "Armor", "market_shirt"},
                            {ItemSlot::Accessory, "Accessory", "market_accessory"}},
                           {{ItemSlot::Consumable, "Items", "market_item"},
                            {ItemSlot::Material, "Material", "market_material"},
                            {ItemSlot::Costume, "Costume", "Costume Point"}}};
static int TabSetOf(int kind) {  // index in `tabs` of the three tabs that are shown together with this kind
    return std::any_of(std::begin(tabs[0]), std::end(tabs[0]), [&](auto& one) { return one.kind == kind; }) ? 0 : 1;
}
static bool DoPanelsAllow(int kind) { return BenchScreen::AllowedBagTabs() & Bags().BagForKind(kind).requestBit; }
// True if no open panel restricts the tabs: none of them works on things.
static bool IsEachTabAllowed() { return BenchScreen::AllowedBagTabs() == ~0; }

// If an open panel takes companions but no costumes, the companions' tab replaces that of the costumes.
static Tab TabAt(int set, int place) {
    const Tab& usual = tabs[set][place];
    bool isReplaced =
        usual.kind == ItemSlot::Costume && !DoPanelsAllow(ItemSlot::Costume) && DoPanelsAllow(ItemSlot::Companion);
    return isReplaced ? Tab{ItemSlot::Companion, "Companion", "market_companion"} : usual;
}

// --- Opening and closing

void InventorySystemScreen::OnCreated() {
    tab = ItemSlot::Weapon;
    for (auto& slot : inventorySlotList) slot->SetClickEvent([this, slot] { Tap(slot->thing); });
}

void InventorySystemScreen::Show() {
    BenchScreen::Show();
    RestartMessage();
}

void InventorySystemScreen::RestartMessage() {
    message.Stop();  // otherwise the old task would hide the new message too early
    message = StartTask(ShowMessage());
}
// If a smith's menu is open, but none of its panels yet, taps in the bag do nothing. A message then tells the player
// for 3 seconds what to do.
Task InventorySystemScreen::ShowMessage() {
    bool atSmith = Manager().IsVisible("BlacksmithPanel") || Manager().IsVisible("KarensmithPaenl");
    messageOverlay->node->SetActive(atSmith && IsEachTabAllowed());
    co_await Seconds(3);
    SetActiveFalse();
}
void InventorySystemScreen::SetActiveFalse() { messageOverlay->node->SetActive(false); }

void InventorySystemScreen::RestoreMiningTool() {
    if (Scenes::Active() == "Mine" && restoreMiningTool) restoreMiningTool();
}
void InventorySystemScreen::OnBack() {
    if (busy) return;
    RestoreMiningTool();
    SeenThings::MarkAllSeen(tab);
    for (const char* beside : {"EquipmentPanel", "BlacksmithPanel", "KarensmithPaenl"}) Manager().ForceHide(beside);
    BenchScreen::OnBack();
}

// --- Tabs and pages

bool InventorySystemScreen::IsTabAllowed(int kind) const {
    bool isInFight = Scenes::Active() == "Forest";
    if (kind == ItemSlot::Costume && isInFight) return false;
    return DoPanelsAllow(kind);
}

void InventorySystemScreen::OpenTab(int kind) {
    if (!IsTabAllowed(kind)) return;
    SoundManager::PlayButtonTapSFX();
    SeenThings::MarkAllSeen(tab);
    tab = kind;
    pageCounter = 1;
    hasTriedReload = false;
    UIScreenManager::Redraw();  // also redraws the panel of worn things, which shows the same kind
}
void InventorySystemScreen::OnWeaponTabButtonClick() { OpenTab(ItemSlot::Weapon); }
void InventorySystemScreen::OnArmorTabButtonClick() { OpenTab(ItemSlot::Armor); }
void InventorySystemScreen::OnAccessoryTabButtonClick() { OpenTab(ItemSlot::Accessory); }
void InventorySystemScreen::OnItemTabButtonClick() { OpenTab(ItemSlot::Consumable); }
void InventorySystemScreen::OnMaterialTabButtonClick() { OpenTab(ItemSlot::Material); }
void InventorySystemScreen::OnCostumeTabButtonClick() { OpenTab(ItemSlot::Costume); }
void InventorySystemScreen::OpenTabAt(int place) { OpenTab(TabAt(TabSetOf(tab), place).kind); }
int InventorySystemScreen::FirstTabOfOtherSet() const {
    for (int place = 0; place < 3; place++)
        if (int kind = TabAt(1 - TabSetOf(tab), place).kind; IsTabAllowed(kind)) return kind;
    return ItemSlot::Empty;
}
void InventorySystemScreen::OnChangeTabButtonClick() {
    if (int kind = FirstTabOfOtherSet(); kind != ItemSlot::Empty) OpenTab(kind);
}

int InventorySystemScreen::Pages() const {
    int places = std::max(Bags().BagForKind(tab).size, Bags().Things(tab).Count());
    return std::max(1, (places + pageSize - 1) / pageSize);
}

void InventorySystemScreen::TurnToPage(int page) {
    SoundManager::PlayButtonTapSFX();
    if (page < 1 || page > Pages()) return;
    pageCounter = page;
    needsRedraw = true;
}

void InventorySystemScreen::OnShowInventoryShop() {
    SoundManager::PlayButtonTapSFX();
    Manager().Show("InventoryExpansionPanel");
}

// --- Drawing

static bool IsDressingCompanion() {
    return Manager().IsVisible("CompanionDetailPanel") && Manager().IsVisible("CompanionInventoryPanel");
}
static bool IsForCompanions(const Thing& thing) { return thing.accessoryData && thing.accessoryData->IsForCompanion(); }
static bool CanBeGivenAway(const Thing& thing) { return !BenchScreen::IsUnusableForOpenPanels(thing); }

// True if the bag stands beside another panel. Then the bag hides its back button. The other panel has its own, and
// needs the bag for as long as it is open.
static bool IsBesideAnotherPanel() {
    constexpr const char* others[] = {"BlacksmithPanel", "KarensmithPaenl", "CaptainPanel"};
    return !IsEachTabAllowed() ||
           std::any_of(std::begin(others), std::end(others), [](auto panel) { return Manager().IsVisible(panel); });
}

void InventorySystemScreen::HideBackground() {
    auto bag = Manager().GetActiveScreen("InventorySystemPanel");
    if (auto ground = bag && bag->node->ChildCount() ? bag->node->Child(0)->Get<Image>() : Ref<Image>())
        ground->SetEnabled(false);
}

// Used when a panel has opened that can't use the things of the present tab.
void InventorySystemScreen::OpenFirstAllowedTab() {
    for (int set : {0, 1})
        for (int place = 0; place < 3; place++) {
            int kind = TabAt(set, place).kind;
            if (!IsTabAllowed(kind)) continue;
            tab = kind;
            pageCounter = 1;
            return;
        }
}

// Sets what the panels beside the bag read: the tab, and the thing that was tapped last.
void InventorySystemScreen::PrepareRedraw() {
    if (!DoPanelsAllow(tab)) OpenFirstAllowedTab();
    if (Thing shown = currentSlot->thing) currentSlot->Show(Thing::Find(shown.Kind(), shown.Id()));
}

// The present page, unless the open panels refuse everything on it: then the first page with a thing that they take.
int InventorySystemScreen::PageWithUsableThings(const List<Thing>& things) const {
    auto fits = [&](int page) {
        int end = std::min(things.Count(), page * pageSize);
        for (int i = (page - 1) * pageSize; i < end; i++)
            if (!IsUnusableForOpenPanels(things[i])) return true;
        return false;
    };
    if (fits(pageCounter)) return pageCounter;
    for (int page = 1; page <= Pages(); page++)
        if (fits(page)) return page;
    return pageCounter;
}

void InventorySystemScreen::Redraw() {
    bool hasOwnBackButton = !IsBesideAnotherPanel();
    backButton->SetActive(hasOwnBackButton);
    mainTitle->SetActive(hasOwnBackButton);
    ReloadIfStale();
    List<Thing> things = ThingsOfTab();
    pageCounter = std::min(pageCounter, Pages());
    if (mustTurnToUsableThings && Bags().BagForKind(tab).isFresh()) {
        mustTurnToUsableThings = false;
        pageCounter = PageWithUsableThings(things);
    }
    DrawPage(things);
    inventoryShopButton->interactable = !Manager().IsVisible("MyPlayerTradePanel");
    DrawTabs();
    if (IsSaleOpen()) inventoryBundleSellScreen->Redraw();
}

void InventorySystemScreen::ReloadIfStale() {
    if (Bags().BagForKind(tab).isFresh())
        hasTriedReload = false;
    else if (!hasTriedReload) {
        hasTriedReload = true;
        CoroutineHandler::Instance()->RunCoroutine(Bags().LoadInventoryData());  // redraws all panels at its end
    }
}

// What the open panels can use comes first.
List<Thing> InventorySystemScreen::ThingsOfTab() const {
    List<Thing> things = Bags().Things(tab);
    if (IsDressingCompanion()) std::stable_partition(things.begin(), things.end(), IsForCompanions);
    if (IsSaleOpen() || Manager().IsVisible("TradeToPanel") || Manager().IsVisible("MyPlayerTradePanel"))
        std::stable_partition(things.begin(), things.end(), CanBeGivenAway);
    return things;
}

void InventorySystemScreen::DrawPage(const List<Thing>& things) {
    int index = (pageCounter - 1) * pageSize;
    for (auto& slot : inventorySlotList) {
        slot->Show(index < things.Count() ? things[index] : Thing());
        if (slot->thing && IsSaleOpen()) slot->SetMark(inventoryBundleSellScreen->BagMarkFor(slot->thing));
        bool isNew = slot->thing && !slot->thing.IsWorn() && SeenThings::IsNew(slot->thing);
        slot->SetSigns(slot->thing ? Compared(slot->thing) : 0, isNew);
        index++;
    }
    emptyLabel->node->SetActive(things.empty());
    inventorySlotList[0]->node->Parent()->SetActive(!things.empty());
    pageNumeratorLabel->text = std::to_string(pageCounter);
    pageDenominatorLabel->text = std::to_string(Pages());
    leftArrowButton->interactable = pageCounter > 1;
    rightArrowButton->interactable = pageCounter < Pages();
}

void InventorySystemScreen::DrawTabs() {
    Ref<Button> buttons[] = {FirstTabButton, SecondTabButton, ThirdTabButton};
    Ref<Text> texts[] = {FirstTabText, SecondTabText, ThirdTabText};
    int set = TabSetOf(tab);
    for (int i = 0; i < 3; i++) {
        auto [kind, name, picture] = TabAt(set, i);
        buttons[i]->node->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", kind == tab ? "button_Selected" : "button_SkyBlueEdge");
        buttons[i]->interactable = IsTabAllowed(kind);
        texts[i]->text = Localization::Localize(name);
        buttons[i]->node->Find("Picture")->Get<Image>()->sprite = Sprites::Find("renewuiresource", picture);
    }
    ChangeTabButton->interactable = FirstTabOfOtherSet() != ItemSlot::Empty;
    bool leadsToGear = set != 0;
    ChangeTabText->text = Localization::Localize(leadsToGear ? "Equip." : "etc.");
    ChangeTabButton->node->Find("Picture")->Get<Image>()->sprite =
        Sprites::Find("renewuiresource", leadsToGear ? "market_shirt" : "bag");
}

// --- Taps

void InventorySystemScreen::Tap(const Thing& thing) {
    if (GameManager::g_fClickCoolTime != 0) return;  // a moment ago, something was tapped
    GameManager::Instance()->ClickCoolTime();
    SoundManager::PlayButtonTapSFX();
    if (!thing) return;
    currentSlot->Show(thing);
    if (IsSaleOpen()) return inventoryBundleSellScreen->RegisterItem(thing);
    if (Offer(thing)) return;
    if (IsDressingCompanion() && !IsForCompanions(thing))
        return void(DynamicErrorScreen::Say("Colleagues can only wear accessories for colleagues."));
    if (IsDressingCompanion() || Manager().IsVisible("EquipmentPanel")) return Select(thing);
    RestartMessage();
}

void InventorySystemScreen::Select(const Thing& thing) {
    if (auto bag = Manager().Open<InventorySystemScreen>("InventorySystemPanel")) bag->currentSlot->Show(thing);
    Manager().Show("ItemDetailWindowPanel");
}

// --- Selling many

bool InventorySystemScreen::IsSaleOpen() const { return inventoryBundleSellScreen->node->Active(); }

bool InventorySystemScreen::IsUnusable(const Thing& thing) const {
    if (!IsSaleOpen()) return false;
    bool toSell = inventoryBundleSellScreen->IsSelling();  // otherwise the things are broken down
    return !Selling::WhyUnsellable(thing, toSell).empty();
}

// The bag's background. It is hidden beside a panel that has one, and shown during a sale, which fills the screen.
Ref<Image> InventorySystemScreen::Ground() const { return node->Child(0)->Get<Image>(); }

void InventorySystemScreen::ShowBundleSellScreen(bool isSell, const std::string& returnPanel) {
    panelAfterSale = returnPanel;
    if (auto ground = Ground()) {
        if (!IsSaleOpen()) hadBackgroundBeforeSale = ground->IsEnabled();
        ground->SetEnabled(true);
    }
    if (auto worn = Manager().GetActiveScreen("EquipmentPanel")) worn->node->SetActive(false);
    inventoryBundleSellScreen->node->SetActive(true);
    inventoryBundleSellScreen->onlySells = !returnPanel.empty();
    inventoryBundleSellScreen->Init(isSell);
}
void InventorySystemScreen::CloseBundleSellScreen() {
    SoundManager::PlayButtonTapSFX();
    inventoryBundleSellScreen->node->SetActive(false);
    if (Ground()) Ground()->SetEnabled(hadBackgroundBeforeSale);
    if (auto worn = Manager().GetActiveScreen("EquipmentPanel")) worn->node->SetActive(true);
    // Brings the panel that opened the sale to the front again.
    if (Manager().IsVisible(panelAfterSale)) Manager().Show(panelAfterSale);
    UIScreenManager::Redraw();
}
