#include "game/events/EventPopups.h"

#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

FIELDS(EventPopUpScreen, ActiveScreen, m_ResultImage, messageLabel, cancelButton)
CALLS(EventPopUpScreen, OnConfirmButton, OnBackButton)
FIELDS(DynamicMultiImagePopUpPanelForEvent, ObtainScreen)
FIELDS(EventNotice, ActiveScreen, labelText, sign, cancleButton, imageGroupObject, images)
CALLS(EventNotice, SetText, OnClickCancleButton, OnClickOkayButton)

void OpenEventItemShop() {
    UIScreenManager::Instance()->AllBack();
    PanelEntrances::Press("ItemMallPanel",
                          [] { UIScreenManager::Instance()->CallScreen("ItemMallPanel", "OnEventItemButtomClick"); });
}

// --- The result of an attempt

void EventPopUpScreen::Say(std::string_view message, const char* picture, std::function<void()> onConfirm) {
    constexpr const char* panel = "EventPopUpScreen";
    auto screens = UIScreenManager::Instance();
    screens->Show(panel);
    auto screen = screens->Open<EventPopUpScreen>(panel);  // also if it was open already
    if (!screen) return;
    screen->messageLabel->text = Localization::Localize(message);
    screen->m_ResultImage->node->SetActive(picture);
    constexpr float below = -36, middle = 48;
    screen->messageLabel->node->SetAnchoredPosition({0, picture ? below : middle});
    if (picture) screen->m_ResultImage->sprite = Sprites::Find("event", picture);
    screen->cancelButton->SetActive(bool(onConfirm));
    screen->ConfirmButtonAction = std::move(onConfirm);
}
void EventPopUpScreen::OnConfirmButton() {
    SoundManager::PlayButtonTapSFX();
    auto action = std::exchange(ConfirmButtonAction, {});
    OnBack();
    if (action) action();
}

// --- Prizes

void DynamicMultiImagePopUpPanelForEvent::OnFirstFrame() {
    ObtainScreen::OnFirstFrame();
    StartTask(ItemAnimationShow());
}
Task DynamicMultiImagePopUpPanelForEvent::ItemAnimationShow() {
    constexpr float from = 3, step = .2f;
    List<Ref<Node>> places;
    for (Node* one : list->Children()) places.Add(one);
    for (auto& one : places) one->SetLocalScale({});
    for (auto& one : places) {
        SoundManager::PlaySFX(AudioNames::TRADE_PURCHASE_SFX);
        for (float scale = from; scale > 1; scale -= step) {
            one->SetLocalScale({scale, scale, 1});
            co_await NextFrame();
        }
        one->SetLocalScale({1, 1, 1});
    }
}

// --- A notice

void EventNotice::SetText(std::string_view text) {
    labelText->rich = true;
    labelText->text = Localization::Localize(text);
}
void EventNotice::SetImage(const List<Sprite>& sprites) {
    if (!sprites.empty()) {
        imageGroupObject->SetActive(true);
        sign->SetActive(false);
    }
    for (int i = 0; i < std::min(sprites.Count(), images.Count()); i++) {
        images[i]->sprite = sprites[i];
        images[i]->node->SetActive(true);
    }
}
void EventNotice::Answer(const std::vector<std::function<void()>>& reactions) {
    auto all = reactions;  // a copy, as this panel closes first
    SoundManager::PlayButtonTapSFX();
    OnBack();
    for (auto& reaction : all) Guard("event notice", reaction);
}
