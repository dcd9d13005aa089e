#include "game/flow/title/Agreement.h"

#include "engine/data/Files.h"
#include "engine/device/Device.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/ScrollView.h"
#include "game/core/records/BuildData.h"
#include "game/core/runtime/PlayerSaveData.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/text/Localization.h"
#include "game/flow/signin/AccountFiles.h"

FIELDS(Agreement, Component, scrollView, terms, AgreementLabel, PushLabel, Warning, m_Login_Toggle, m_PushMsg_Toggle)
CALLS(Agreement, OnUpButtonClick, OnDownButtonClick, OnCheckBoxButtonClick, OnPushMessageToggleChange,
      OnAcceptButtonClick)

static constexpr float scrollStep = 50;

void Agreement::OnEnabled() { PhoneService::Push().Call("subscribe", "OrvanePush"); }

static const char* Terms() {
    switch (BuildData::Instance().locate) {
        case BuildData::LocateType::Korea:
            return "Terms_Korean";
        case BuildData::LocateType::Thailand:
            return "Terms_Thai";
        case BuildData::LocateType::Vietnam:
        case BuildData::LocateType::Vietnam2:
            return "Terms_Vietnamese";
        case BuildData::LocateType::Taiwan:
            return "Terms_Chinese";
    }
    return "Terms";
}

void Agreement::OnFirstFrame() {
    AgreementLabel->text = Localization::Localize("agree_terms_of_use_text");
    PushLabel->text = Localization::Localize("agree_receive_push_message_text");
    Warning->text = Localization::Localize("need_agree_terms_of_use_text");
    terms->text = Files::ReadResource(Terms()).value_or("");
    // The text is made longer, so that whole scroll steps reach both ends.
    const float window = scrollView->node->Size().y;
    const float hidden = std::max(0.f, terms->PreferredHeight() - window);
    maxScrollDown = std::ceil(hidden / scrollStep) * scrollStep;
    terms->node->SetSize({terms->node->Size().x, window + maxScrollDown});
    Warning->node->SetActive(false);
}

void Agreement::Scroll(int steps) {
    Vec2 at = terms->node->AnchoredPosition();
    at.y += float(steps) * scrollStep;
    if (at.y >= 0 && at.y <= maxScrollDown) terms->node->SetAnchoredPosition(at);
}

void Agreement::OnCheckBoxButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (m_Login_Toggle->isOn) Warning->node->SetActive(false);
}
void Agreement::OnPushMessageToggleChange() {
    PhoneService::Push().Call(m_PushMsg_Toggle->isOn ? "subscribe" : "unsubscribe", "OrvanePush");
}
void Agreement::OnAcceptButtonClick() {
    SoundManager::PlaySFX("ButtonTap");
    if (!m_Login_Toggle->isOn) return Warning->node->SetActive(true);
    GameInformation::IsAgreementDone = true;
    Skip::SaveSkip();
    PlayerSaveData::Load();
    PlayerSaveData::playerSaveData.PushMessage = m_PushMsg_Toggle->isOn;  // the settings show the same option
    PlayerSaveData::Save();
    node->SetActive(false);
}
