// A message with one button. Open it, set the message, add what OK does once it has closed.
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicErrorScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel;
    bool Game_Out = false;  // OK ends the game
    std::vector<std::function<void()>> onOkayButtonClick;
    // If one of these is set, the player lacks this stone, and OK offers it to him.
    bool IsLackRestructureStone = false, IsLackAdditionalStone = false, IsLackAlterationStone = false,
         IsLackGrowingStone = false;

    static Ref<DynamicErrorScreen> ShowDynamicErrorScreen();  // opens the message, or returns the open one
    static Ref<DynamicErrorScreen> Say(std::string_view message, std::function<void()> onOkay = {});
    // Opens the page in a browser. If no browser opens, shows the address. Then `then` runs.
    static void OpenWebPage(const std::string& url, std::function<void()> then = {});
    static bool RequirePanel(const std::string& panel);  // if there is none, says "Coming Soon!" and returns false
    Ref<DynamicErrorScreen> InitializeMessage(std::string_view message);
    void InitializeRichMessage(std::string_view message);
    void InitializeTradeMessage(std::string_view playerName, std::string_view message);
    void InitializeTradeRichMessage(std::string_view playerName, std::string_view message);
    Task GameOutTime(float seconds);  // presses OK after that time
    void OnOkayButtonClick();
    void Show() override;
    void OnShowWhileOpen() override;
    // Returns the player, or the party that he leads, to the village if the party's stage is over for him.
    static void PartyGoToCheck();

private:
    Task ReturnToLobby();
    void OfferMissingStone();
};
