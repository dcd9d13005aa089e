#include "game/items/rewards/ItemPopups.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CustomItemPopup, ActiveScreen, m_itemSlots, m_itemSlotsObj, m_popupTitle, m_popupDescription, m_popupYesBtnText,
       m_popupCancelBtnText, m_yesButton, m_cancelButton)
FIELDS(DynamicSingleItemPopUpScreen, ActiveScreen, contentText, itemSlot, okObj, cancelObj)
CALLS(DynamicSingleItemPopUpScreen, OnCliCkOkButton, OnCliCkCancelButton)

static void SetOnly(Ref<Button> button, std::function<void()> action) {
    button->onClick.Clear();
    if (action) button->onClick.Add(std::move(action));
}

// --- The popup with several items

void CustomItemPopup::InitScreen(std::string_view title, std::string_view description) {
    m_popupTitle->text = Localization::Localize(title);
    m_popupDescription->text = Localization::Localize(description);
    InitScreen();
}
void CustomItemPopup::InitScreen() {
    for (auto& slot : m_itemSlots) slot->InitSlot();
    SetOnly(m_yesButton, [this] { OnClickYes(); });
    SetOnly(m_cancelButton, [this] { OnClickClose(); });
}
void CustomItemPopup::SetButtonText(std::string_view yes, std::string_view no) {
    m_popupYesBtnText->text = Localization::Localize(yes);
    m_popupCancelBtnText->text = Localization::Localize(no);
}
void CustomItemPopup::ShowYesBtn(bool show) { m_yesButton->node->SetActive(show); }
void CustomItemPopup::ShowItemSlot(int count) {
    for (int i = 0; i < count; i++) m_itemSlots[i]->node->SetActive(true);
}

void CustomItemPopup::Answer(std::function<void()>& action) {
    SoundManager::PlayButtonTapSFX();
    auto run = std::exchange(action, {});
    OnBack();
    if (run) run();
}
void CustomItemPopup::OnClickYes() { Answer(m_yesBtnAction); }
void CustomItemPopup::OnClickClose() { Answer(m_cancelBtnAction); }

// --- The popup with one item

using Single = DynamicSingleItemPopUpScreen;
Single& Single::SetText(const std::string& text) {
    contentText->text = text;
    return *this;
}
Single& Single::AddClickOkAction(std::function<void()> action) {
    OnClickOkButtonAction.push_back(std::move(action));
    return *this;
}
Single& Single::AddClickCancelAction(std::function<void()> action) {
    OnClickCancelButtonAction.push_back(std::move(action));
    return *this;
}
Single& Single::OffButton(bool isOkButton) {
    (isOkButton ? okObj : cancelObj)->SetActive(false);
    return *this;
}
Single& Single::SetOkButtonText(const std::string& text) {
    okObj->GetInChildren<Text>(true)->text = text;
    return *this;
}
Single& Single::SetCancelButtonText(const std::string& text) {
    cancelObj->GetInChildren<Text>(true)->text = text;
    return *this;
}
void Single::Answer(std::vector<std::function<void()>> actions) {
    PlayButtonSFX();
    OnBack();
    for (auto& action : actions) Guard("popup", action);
}
