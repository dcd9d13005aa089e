// The two smiths' menus, beside the bag. Each entry opens a panel; nothing is forged here.
#pragma once
#include "game/ui/ActiveScreen.h"

class SmithMenu : public ActiveScreen {
public:
    Ref<Text> header;
    List<Ref<Node>> menus;  // the first is the main menu: going back from it closes the panel

    void Show() override;
    void Open(std::string panel);  // says "Coming Soon!" if there is no such panel
    void OpenMenu(std::string name);
    void ShowMenu(std::string name);
    void OnBackMenu();
    void OnBack() override;  // closes the bag, too, which has no way back of its own

private:
    std::string shown, title;  // the name of the open menu; the main menu's title
};

class BlacksmithScreen : public SmithMenu {
public:
    Ref<Node> raidInheritance;

    void Show() override;
    void OnUpgradeEquipmentButtonClick();
    // These two do nothing until the guide of the first fights is done.
    void OnClickAccessoryMenu();
    void OpenLater(std::string panel);
    void OnRaidProcessingButtonClick(int index);  // 0 make, 1 upgrade, 2 inherit upgrades
    void OnAccessoryPuzzleFabrication(int puzzle, std::string title);
};

class KarensmithScreen : public SmithMenu {};

// Explains tiers, stars, reforging, transcendence and ascension, a page for each. Opens with the page that fits the
// panel below.
class BlacksmithTierInformationScreen : public ActiveScreen {
public:
    List<Ref<Node>> informationButtons, informationPanels;
    void Show() override;
    void ChangeContentsByButtonClick(int selectedNum);
    void OnCloseButtonClick() { OnBack(); }
};
