// Popups whose texts, items and buttons are set by the code that opens them.
#pragma once
#include "game/ui/ActiveScreen.h"

class CustomPopupParent : public ActiveScreen {
public:
    virtual void InitScreen() = 0;
    virtual void OnClickClose() = 0;
};

// A list of choices: "CustomPopupPanel". A choice does not close it by itself.
class CustomPopupScreen : public CustomPopupParent {
public:
    List<Ref<Button>> m_buttonList;
    List<Ref<Text>> m_btnTexts;
    Ref<Button> m_cancelBtn;
    Ref<Text> m_cancelBtnText;

    void InitScreen(const List<std::string>& buttonText);
    void InitScreen() override;
    void HideAllBtn();
    void SetBtnAction(int index, std::function<void()> action);
    void SetCancelBtnAction(std::function<void()> action) { m_cancelBtnAction = std::move(action); }
    void OnClickClose() override;

private:
    std::function<void()> m_cancelBtnAction;
};
