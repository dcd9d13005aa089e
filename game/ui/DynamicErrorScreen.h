// A message with one button. Open it, set the message, add what OK does.
#pragma once
#include "game/ui/ActiveScreen.h"

class DynamicErrorScreen : public ActiveScreen {
public:
    Ref<Text> messageLabel;
    bool Game_Out = false;  // OK ends the game
    std::vector<std::function<void()>> onOkayButtonClick;
    bool IsTransferToAvailableChannel = false, CHANNEL_ALL_FULL = false;
    bool IsLackRestructureStone = false, IsLackAdditionalStone = false, IsLackAlterationStone = false,
         IsLackGrowingStone = false;

    static Ref<DynamicErrorScreen> ShowDynamicErrorScreen();  // opens it, or gives the open one
    static Ref<DynamicErrorScreen> Say(std::string_view message, std::function<void()> onOkay = {});
    Ref<DynamicErrorScreen> InitializeMessage(std::string_view message);
    void InitializeRichMessage(std::string_view message);
    void InitializeTradeMessage(std::string_view playerName, std::string_view message);
    Task GameOutTime(float seconds);  // presses OK by itself
    void OnOkayButtonClick();
    void Show() override;
    void OnBack() override;

    // What other features do when it shows and closes, in this order.
    static inline std::vector<std::function<void(DynamicErrorScreen&)>> onShown, onOkay;
};
