// A line at the top of the screen that disappears by itself. Translate the message first:
//
//   TopNotificationManager::ShowText(Localization::Localize("Party was broken"));
#pragma once
#include "game/core/runtime/Singleton.h"

class TopNotificationScreen : public Component {
public:
    Ref<Text> message;
    float m_time = 2;  // how many seconds it stays

    void Initialize(const std::string& text);  // an empty text hides the line
    void InitializeMessage2(const std::string& playername, std::string_view text);
    void ShowTopNotification() { node->SetActive(true); }
    void HideTopNotification(float time);  // hides it after `time` seconds from now
    void TopNotificationStop();

private:
    Task HideTimer();
};

class TopNotificationManager : public SingletonParent {
public:
    Ref<TopNotificationScreen> topNotificationPanel;

    static Ref<TopNotificationManager> Instance() { return instance; }
    static bool HasInstance() { return bool(instance); }
    static bool IsVisible() { return instance && instance->topNotificationPanel->node->Active(); }
    Ref<TopNotificationScreen> TopNotificationPanel() const { return topNotificationPanel; }
    static void ShowText(const std::string& text, float seconds = 5);  // does nothing in a scene without a banner
    // Shows the translation of `words`, such as "{0} has declined.", with the name in it.
    static void Say(std::string_view words, const std::string& name, float seconds = 5);
    static void Hide();  // at once, for example because the line would cover a panel that opens

    void OnCreated() override;
    void OnDestroyed() override;

private:
    static inline Ref<TopNotificationManager> instance;
};
