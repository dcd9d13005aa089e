// What players of one village announce to trade, and who wants to read it.
#pragma once
#include "game/items/ListScreen.h"

class OtherPlayerTradeScreen : public ListScreen {
public:
    Ref<InputField> listingInputField;
    Ref<Button> editButton;  // for who has a line there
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

class TradeChatScreen : public ActiveScreen {  // beside a private talk, which ends with it
public:
    void OnCloseTradeChatButtonClick();
    void OnFrame() override;
    void OnBack() override;

private:
    bool wasChatEnlarged = false;
};
