#include "game/ui/TopNotification.h"

#include "engine/data/Format.h"
#include "engine/text/PlayerText.h"
#include "engine/ui/Graphics.h"
#include "game/core/text/Localization.h"

FIELDS(TopNotificationScreen, Component, message)
FIELDS(TopNotificationManager, SingletonParent, topNotificationPanel)

void TopNotificationScreen::Initialize(const std::string& text) {
    node->Child(0)->SetActive(!text.empty());
    if (message) message->text = text;
}
void TopNotificationScreen::InitializeMessage2(const std::string& playername, std::string_view text) {
    if (message) message->text = playername + " " + Localization::Localize(text);
}
void TopNotificationScreen::HideTopNotification(float time) {
    m_time = time;
    StopTasks("HideTimer");
    StartTask(HideTimer());
}
void TopNotificationScreen::TopNotificationStop() {
    StopTasks("HideTimer");
    node->SetActive(false);
}
Task TopNotificationScreen::HideTimer() {
    co_await RealSeconds(m_time);  // also while a fight is paused
    node->SetActive(false);
}

void TopNotificationManager::ShowText(const std::string& text, float seconds) {
    if (!instance) return;
    auto banner = instance->topNotificationPanel;
    banner->Initialize(text);
    banner->ShowTopNotification();
    banner->HideTopNotification(seconds);
}
void TopNotificationManager::Say(std::string_view words, const std::string& name, float seconds) {
    ShowText(Format(Localization::Localize(words), EscapeTags(name)), seconds);
}
void TopNotificationManager::Hide() {
    if (instance) instance->topNotificationPanel->TopNotificationStop();
}
void TopNotificationManager::OnCreated() {
    if (instance)
        node->Destroy();
    else
        instance = this;
}
void TopNotificationManager::OnDestroyed() {
    if (!instance || instance.Get() == this) instance = {};
}
