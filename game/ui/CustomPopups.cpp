#include "game/ui/CustomPopups.h"

#include "engine/ui/Controls.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/ui/UIScreenManager.h"

FIELDS(CustomPopupScreen, ActiveScreen, m_buttonList, m_btnTexts, m_cancelBtn, m_cancelBtnText)

static void SetOnly(Ref<Button> button, std::function<void()> action) {
    button->onClick.Clear();
    if (action) button->onClick.Add(std::move(action));
}

// --- Choices

void CustomPopupScreen::InitScreen(const List<std::string>& buttonText) {
    for (int i = 0; i < std::min(m_buttonList.Count(), buttonText.Count()); i++) {
        m_buttonList[i]->node->SetActive(true);
        m_btnTexts[i]->text = buttonText[i];
    }
    InitScreen();
}
void CustomPopupScreen::InitScreen() {
    m_cancelBtn->node->SetActive(true);
    m_cancelBtnText->text = Localization::Localize("Close");
    SetOnly(m_cancelBtn, [this] { OnClickClose(); });
}
void CustomPopupScreen::HideAllBtn() {
    for (auto& button : m_buttonList) button->node->SetActive(false);
}
void CustomPopupScreen::SetBtnAction(int index, std::function<void()> action) {
    SetOnly(m_buttonList[index], std::move(action));
}
void CustomPopupScreen::OnClickClose() {
    auto run = std::exchange(m_cancelBtnAction, {});
    SoundManager::PlayButtonTapSFX();
    OnBack();
    if (run) run();
}
