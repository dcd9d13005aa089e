// The red dots on the hub's buttons. They blink while something waits for the player.
#pragma once
#include "game/core/Game.h"

class LobbyBadges : public Component {
public:
    Ref<Node> m_GiftAlarm, m_MailAlarm, m_QuestAlarm, m_AdPopUpAlarm, companionGrowupAlarm, companionAlarm,
        characterReinforceAlarm, inventoryAlarm, skillAlarm, eventAlarm;
    Ref<Button> advertiseButton;  // offers a gift for watching an advert, and shows the time until the next one
    Ref<Text> advertiseLeftSecText;

    static void InitAlarm();                      // updates the badges; call it after one of their flags has changed
    static void InitMailAlarm() { InitAlarm(); }  // the mail's badge is updated with all others
    // Sets the flags for better equipment in the bags, for runes, and for unused skill points.
    static void CheckAlarm();
    static void OnMailReceived();  // called when a new letter has come
    static Task CheckMailAlarm();
    static Task LobbyCheck();

    void OnFirstFrame() override;

private:
    Task PollMail();
    Task Blink();
    bool UpdateAdvertButton();
    TaskHandle blinking;
    static inline Ref<LobbyBadges> instance;
};
