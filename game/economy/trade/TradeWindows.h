// The windows of a direct trade: the invitation, what both sides offer, and the last question before the exchange.
#pragma once
#include "game/economy/trade/DirectTrade.h"
#include "game/items/BenchScreen.h"
#include "game/social/chat/window/TalkLines.h"
#include "game/ui/Keypad.h"

class ItemSlot;

class TradeInviter : public Component {  // lies over the village, which the player can still use
public:
    Ref<Text> title, message;
    Ref<Button> yesButton, noButton;
    static void Show(const std::string& words);
    static void Hide();
    void OnAcceptTradeInviteClick() { AnswerInvitation(true); }
    void OnDeclineTradeInviteClick() { AnswerInvitation(false); }
    void OnFirstFrame() override;

private:
    void AnswerInvitation(bool accepts);
    Task Fade();
    static inline Ref<TradeInviter> shown;
};

class MyPlayerTradeScreen : public BenchScreen {  // stays until the server has ended the trade
public:
    Ref<Text> header, goldText, doneText, tradeText, message;
    Ref<Node> readySign, messageOverlay;
    Ref<Button> goldButton, doneButton, tradeButton;
    Ref<Keypad> keypad;
    List<Ref<ItemSlot>> tradeSlots;

    void ShowInputGoldCalc();
    void OnDoneButtonClick();           // switches between choosing things and finishing
    void OnFinalizeTradeButtonClick();  // tells the partner that the player is ready, or no longer ready
    void OnExitTradeButtonClick();
    void Say(const std::string& words);  // shows them for some seconds over the player's own things
    void Show() override;
    void Redraw() override;
    void OnBack() override;
    void OnFrame() override;
    void OnDestroyed() override;

    bool Take(const Thing& thing) override;
    BagItemMark BagItemMarkFor(const Thing& thing) const override;
    bool IsUnusable(const Thing& thing) const override;
    int Tabs() const override;

private:
    Task HideMessage();
    bool isChoosingItems = true;
    std::optional<double> disconnectedSince;  // in seconds of `Time::RealSecondsSinceStart`
};

class OtherPlayerTradeReceiverScreen : public ActiveScreen {
public:
    Ref<Text> header, goldText;
    Ref<Node> readySign;
    Ref<TalkLines> lines;
    Ref<InputField> chatField;
    List<Ref<ItemSlot>> tradeSlots;
    void OnChatButtonClick();
    void OnCreated() override;
    void Redraw() override;
    void OnFrame() override;
    void OnBack() override;
};

class TradePlayerResponseScreen : public ActiveScreen {  // the last question: ten seconds without an answer mean no
public:
    Ref<Text> messageLabel;
    Ref<Button> yesButton, noButton;
    void OnYesButtonClick();
    void OnNoButtonClick();
    void Show() override;
    void OnFrame() override;
    void OnBack() override;

private:
    std::string Words() const;
    float secondsLeft = 0;             // to answer
    std::optional<double> answeredAt;  // when the player tapped "Yes", in seconds of `Time::RealSecondsSinceStart`
};
