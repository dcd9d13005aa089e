// The trade board: what the players of one village channel want to trade.
#pragma once
#include "game/items/ListScreen.h"

class OtherPlayerTradeScreen : public ListScreen {
public:
    Ref<InputField> listingInputField;
    Ref<Button> editButton;  // shown if the player has a line on the board
    void OnEnterListingClick();
    void OnCancelListingClick();
    void OnEditClick();
    void Redraw() override;
};

class OtherPlayerTradeEditScreen : public ListScreen {
public:
    void OnEditButtonClick();
    void OnDeleteButtonClick();
    void OnCancelListingClick() { OnBackButtonClick(); }
    void Redraw() override;
};

class TradeChatScreen : public ActiveScreen {  // lies beside a private chat, and closes with it
public:
    Ref<Text> partner;
    Ref<Image> partnerTab;

    void TalkTo(const std::string& name);
    void OnPartnerTabClick();
    void OnCloseTradeChatButtonClick();
    void OnFrame() override;
    void OnBack() override;
    void OnDestroyed() override;

private:
    void AddTab();
    List<std::pair<Ref<Node>, Vec2>> otherTabs;  // with the sizes that they had without the partner's tab
    bool wasChatEnlarged = false;
};
