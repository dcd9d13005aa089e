#include "game/items/blacksmith/BlacksmithScreen.h"

#include "engine/template/Templates.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Tutorial.h"
#include "game/core/text/Localization.h"
#include "game/items/BenchScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/inventory/InventorySystemScreen.h"
#include "game/items/inventory/renewInventory.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Hud.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(SmithMenu, ActiveScreen, header, menus)
CALLS(SmithMenu, Open, OpenMenu, OnBackMenu)
FIELDS(BlacksmithScreen, SmithMenu, raidInheritance)
CALLS(BlacksmithScreen, OnUpgradeEquipmentButtonClick, OnClickAccessoryMenu, OpenLater, OnRaidProcessingButtonClick,
      OnAccessoryPuzzleFabrication)
FIELDS(KarensmithScreen, SmithMenu)
FIELDS(BlacksmithTierInformationScreen, ActiveScreen, informationButtons, informationPanels)
CALLS(BlacksmithTierInformationScreen, ChangeContentsByButtonClick, OnCloseButtonClick)

static Task LoadMaterials() { return InventoryDataHandler::Instance().LoadInventoryData(renewInventory::Materials); }
static const bool smithEntrancesRegistered[] = {
    PanelEntrances::Add({.panels = {"BlacksmithPanel", "InventorySystemPanel"},
                         .load = LoadMaterials,
                         .told = InventorySystemScreen::HideBackground}),
    PanelEntrances::Add({.panels = {"KarensmithPaenl", "InventorySystemPanel"},
                         .load = LoadMaterials,
                         .told = InventorySystemScreen::HideBackground})};

static UIScreenManager& Manager() { return *UIScreenManager::Instance(); }

// --- Menus

void SmithMenu::Show() {
    ActiveScreen::Show();
    if (title.empty()) title = header->text;
    ShowMenu(menus[0]->name);
}

// Moves the bag's hint from the window's frame to the middle between that and the entries, and makes it as wide as they
// are.
void SmithMenu::Redraw() {
    constexpr float aboveFrame = 26;
    auto bag = Manager().Open<InventorySystemScreen>("InventorySystemPanel");
    if (!bag) return;
    Node& hint = *bag->messageOverlay->node;
    hint.SetAnchoredPosition({hint.AnchoredPosition().x, aboveFrame});
    hint.SetSize({menus[0]->Size().x, hint.Size().y});
}

void SmithMenu::OpenMenu(std::string name) {
    SoundManager::PlayButtonTapSFX();
    ShowMenu(name);
}
void SmithMenu::ShowMenu(std::string name) {
    static const std::map<std::string, const char*> titles{
        {"MenuWeapon", "Weapons and armor"}, {"MenuTier", "Tier equipment"}, {"MenuAccessory", "Accessories"},
        {"MenuAccessorySub", "Make"},        {"MenuRaid", "Raid equipment"}, {"MenuCostume", "Costumes"}};
    shown = name;
    for (auto& menu : menus) menu->SetActive(menu->name == name);
    auto found = titles.find(name);
    header->text = found == titles.end() ? title : Localization::Localize(found->second);
}

static bool IsEquipmentMenu(const std::string& menu) { return menu == "MenuWeapon" || menu == "MenuTier"; }

void SmithMenu::Open(std::string panel) {
    SoundManager::PlayButtonTapSFX();
    Manager().CallScreen("InventorySystemPanel", "SetActiveFalse");  // hides the bag's hint
    if (auto bag = Manager().Open<InventorySystemScreen>("InventorySystemPanel"); bag && IsEquipmentMenu(shown)) {
        bag->pageCounter = 1;
        if (bag->Tab() != ItemSlot::Weapon) bag->OpenTab(ItemSlot::Weapon);
    }
    BenchScreen::OpenWith(panel, {});
}

void SmithMenu::OnBackMenu() {
    static const std::map<std::string, std::string> above{{"MenuTier", "MenuWeapon"},
                                                          {"MenuAccessorySub", "MenuAccessory"}};
    SoundManager::PlayButtonTapSFX();
    auto found = above.find(shown);
    if (shown != menus[0]->name) return ShowMenu(found == above.end() ? menus[0]->name : found->second);
    OnBack();
}
void SmithMenu::OnBack() {
    constexpr bool evenIfFolded = false;
    Hud::showButtons(evenIfFolded);
    Manager().ForceHide("InventorySystemPanel");
    Manager().ForceHide(ScreenName());
}

// --- The blacksmith

void BlacksmithScreen::Show() {
    SmithMenu::Show();
    SoundManager::StopNPCSFX();
    auto locate = BuildData::Instance().locate;
    if (locate == BuildData::LocateType::Korea) SoundManager::PlaySFX("Blacksmith");
    raidInheritance->SetActive(locate != BuildData::LocateType::Thailand);
}

void BlacksmithScreen::OnUpgradeEquipmentButtonClick() { Open("BlacksmithUpgradeEquipmentPanel"); }

void BlacksmithScreen::OnClickAccessoryMenu() {
    if (GameInformation::TutorialDone()) OpenMenu("MenuAccessory");
}
void BlacksmithScreen::OpenLater(std::string panel) {
    if (GameInformation::TutorialDone()) Open(panel);
}

void BlacksmithScreen::OnRaidProcessingButtonClick(int index) {
    enum { Make, Upgrade, Inherit };
    if (index == Inherit) return Open("BlacksmithDemisePanel");
    Open("BlacksmithRaidUpgrade");
    Manager().CallScreen("BlacksmithRaidUpgrade", "SetIsCreate", {index == Make});
}

void BlacksmithScreen::OnAccessoryPuzzleFabrication(int puzzle, std::string title) {
    Open("BlacksmithAccessoryPuzzle");
    Manager().CallScreen("BlacksmithAccessoryPuzzle", "SetPuzzle", {puzzle, title});
}

// --- Explanations

static int PageAboutOpenPanel() {
    constexpr std::pair<const char*, int> pages[] = {{"BlacksmithReforgePanel", 2},
                                                     {"DailyDungeonStartPanel", 2},
                                                     {"BlacksmithTranscendencePanel", 3},
                                                     {"BlacksmithAscensionPanel", 4}};
    for (auto& [panel, page] : pages)
        if (Manager().IsVisible(panel)) return page;
    return 0;
}

void BlacksmithTierInformationScreen::Show() {
    ActiveScreen::Show();
    ChangeContentsByButtonClick(PageAboutOpenPanel());
}

void BlacksmithTierInformationScreen::ChangeContentsByButtonClick(int selectedNum) {
    SoundManager::PlayButtonTapSFX();
    for (int i = 0; i < informationPanels.Count(); i++) {
        informationPanels[i]->SetActive(i == selectedNum);
        informationButtons[i]->Get<Image>()->sprite =
            Sprites::Find("renewuiresource", i == selectedNum ? "button_Selected" : "button_SkyBlueEdge");
    }
}
