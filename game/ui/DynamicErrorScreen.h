// A message with one button. Open it, set the message, add what OK does once it has closed.
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicErrorScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel;
    bool Game_Out = false;  // OK ends the game
    std::vector<std::function<void()>> onOkayButtonClick;
    // OK offers the stone that is missing.
    bool IsLackRestructureStone = false, IsLackAdditionalStone = false, IsLackAlterationStone = false,
         IsLackGrowingStone = false;

    static Ref<DynamicErrorScreen> ShowDynamicErrorScreen();  // opens it, or gives the open one
    static Ref<DynamicErrorScreen> Say(std::string_view message, std::function<void()> onOkay = {});
    // Or tells the address, where no browser opens. Then goes on with what follows.
    static void OpenWebPage(const std::string& url, std::function<void()> then = {});
    static bool IsPanelAvailable(const std::string& panel);  // if not, the player is told that it comes
    Ref<DynamicErrorScreen> InitializeMessage(std::string_view message);
    void InitializeRichMessage(std::string_view message);
    void InitializeTradeMessage(std::string_view playerName, std::string_view message);
    void InitializeTradeRichMessage(std::string_view playerName, std::string_view message);
    Task GameOutTime(float seconds);  // presses OK by itself
    void OnOkayButtonClick();
    void Show() override;
    void OnShowWhileOpen() override;
    static void PartyGoToCheck();  // whether a party's stage is over for this player, and where to go then

private:
    Task ReturnToLobby();
    void OfferMissingStone();
};
