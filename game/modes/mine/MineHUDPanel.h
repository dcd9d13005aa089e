// The panel over the mine and the jungle: bars and money as in the village, and the buttons for the work.
#pragma once
#include "game/flow/hub/LobbyHUDScreen.h"

class MineHUDPanel : public LobbyHUDScreen {
public:
    void StartMine();  // begins or ends the work at once

    void Redraw() override { InitializePlayerInfoHUD(); }
    void OnFirstFrame() override { ChooseHUDVariant(); }

protected:
    std::string PlaceName() const override;
};

class ProductionStart : public Component {  // the two large buttons: one begins or ends the work, one leaves the mine
public:
    Ref<Image> image;  // the tool
    Ref<Text> label, cost;

    void ProductionStatButtonClick();
    void ExitMine();
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Task Check();
    Task WarnIfLevelTooLow();
    Task DrinkManaThenStart();
    bool AcceptTap(bool isStopButton);  // false if the last tap was too recent
    void BeginOrEndWork();
    bool CheckLevel = false, Stop = false;  // the server has allowed the work; the server has refused it
    double lastStartPressTime = -1e9, lastStopPressTime = -1e9;  // in game time
    TaskHandle check, drinkTask;
};
