// The two smiths' menus, beside the bag. Each entry opens a panel; nothing is forged here.
#pragma once
#include "game/ui/ActiveScreen.h"

class SmithMenu : public ActiveScreen {
public:
    Ref<Text> header;
    List<Ref<Node>> menus;  // the first one is where the way back ends

    void Show() override;
    void Open(std::string panel);  // "Coming Soon!" while there is none
    void OpenMenu(std::string name);
    void ShowMenu(std::string name);
    void OnBackMenu();
    void OnBack() override;  // with the bag, which leads nowhere alone

private:
    std::string shown, title;  // the first menu's
};

class BlacksmithScreen : public SmithMenu {
public:
    Ref<Node> raidInheritance;

    void Show() override;
    void OnUpgradeEquipmentButtonClick();
    void OnClickAccessoryMenu();  // later than the first guides
    void OpenLater(std::string panel);
    void OnRaidProcessingButtonClick(int index);  // 0 make, 1 upgrade, 2 pass on
    void OnAccessoryPuzzleFabrication(int puzzle, std::string title);
};

class KarensmithScreen : public SmithMenu {};

// What the higher works do, page by page. Opens with the page of the panel below.
class BlacksmithTierInformationScreen : public ActiveScreen {
public:
    List<Ref<Node>> informationButtons, informationPanels;
    void Show() override;
    void ChangeContentsByButtonClick(int selectedNum);
    void OnCloseButtonClick() { OnBack(); }
};
