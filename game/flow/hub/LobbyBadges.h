// The red dots on the hub's buttons. They blink while something waits for the player.
#pragma once
#include "game/core/Game.h"

class LobbyBadges : public Component {
public:
    Ref<Node> m_GiftAlarm, m_MailAlarm, m_QuestAlarm, m_AdPopUpAlarm, companionGrowupAlarm, companionAlarm,
        characterReinforceAlarm, inventoryAlarm, skillAlarm, eventAlarm;
    Ref<Button> advertiseButton;  // where there are adverts to watch for a gift, with the time until the next one
    Ref<Text> advertiseLeftSecText;

    static void InitAlarm();                      // call it after one of the flags has changed
    static void InitMailAlarm() { InitAlarm(); }  // the mail's blinks with the others
    static void CheckAlarm();                     // better pieces in the bag than those worn, runes, skill points
    static void OnMailReceived();                 // one that the player has not read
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
