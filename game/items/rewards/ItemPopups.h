// Popups that show things; the opener sets their texts and buttons.
#pragma once
#include "game/items/slots/ItemSlot.h"
#include "game/ui/CustomPopups.h"

// Shows several items, with the buttons yes and cancel. Its panel is "CustomItemPopupPanel".
class CustomItemPopup : public CustomPopupParent {
public:
    List<Ref<CustomPopupItemSlot>> m_itemSlots;
    Ref<Node> m_itemSlotsObj;
    Ref<Text> m_popupTitle, m_popupDescription, m_popupYesBtnText, m_popupCancelBtnText;
    Ref<Button> m_yesButton, m_cancelButton;

    void InitScreen(std::string_view title, std::string_view description);
    void InitScreen() override;
    void SetButtonText(std::string_view yes, std::string_view no);
    void ShowYesBtn(bool show);
    void ShowItemSlot(int count);
    void SetYesBtnAction(std::function<void()> action) { m_yesBtnAction = std::move(action); }
    void SetCancelBtnAction(std::function<void()> action) { m_cancelBtnAction = std::move(action); }
    void OnClickYes();
    void OnClickClose() override;

private:
    void Answer(std::function<void()>& action);
    std::function<void()> m_yesBtnAction, m_cancelBtnAction;
};

// Shows one item, with the buttons OK and cancel.
class DynamicSingleItemPopUpScreen : public ActiveScreen {
public:
    using Self = DynamicSingleItemPopUpScreen;
    Ref<Text> contentText;
    Ref<ItemSlot> itemSlot;
    Ref<Node> okObj, cancelObj;

    Self& SetText(const std::string& text);
    Self& AddClickOkAction(std::function<void()> action);
    Self& AddClickCancelAction(std::function<void()> action);
    template <class... A>
    Self& SetItemImage(A&&... arguments) {
        itemSlot->SetItemImage(std::forward<A>(arguments)...);
        return *this;
    }
    Self& OffButton(bool isOkButton);
    Self& SetOkButtonText(const std::string& text);
    Self& SetCancelButtonText(const std::string& text);
    void OnCliCkOkButton() { Answer(OnClickOkButtonAction); }
    void OnCliCkCancelButton() { Answer(OnClickCancelButtonAction); }

private:
    void Answer(std::vector<std::function<void()>> actions);
    std::vector<std::function<void()>> OnClickOkButtonAction, OnClickCancelButtonAction;
};
