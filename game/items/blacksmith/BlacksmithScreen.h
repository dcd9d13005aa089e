// The menus of the two smiths, shown beside the bag. Each entry opens the panel that does the work.
#pragma once
#include "game/ui/ActiveScreen.h"

class SmithMenu : public ActiveScreen {
public:
    Ref<Text> header;
    List<Ref<Node>> menus;  // the first is the main menu: going back from it closes the panel

    void Show() override;
    void Redraw() override;
    void Open(std::string panel);  // says "Coming Soon!" if there is no such panel
    void OpenMenu(std::string name);
    void ShowMenu(std::string name);
    void OnBackMenu();
    void OnBack() override;  // also closes the bag, which has no back button of its own here

private:
    std::string shown, title;  // the name of the open menu; the main menu's title
};

class BlacksmithScreen : public SmithMenu {
public:
    Ref<Node> raidInheritance;

    void Show() override;
    void OnUpgradeEquipmentButtonClick();
    // These two do nothing until the player has finished the tutorial.
    void OnClickAccessoryMenu();
    void OpenLater(std::string panel);
    // `index`: 0 makes raid equipment, 1 upgrades it, 2 moves its upgrades to another piece.
    void OnRaidProcessingButtonClick(int index);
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
