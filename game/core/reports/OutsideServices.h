// The first scene's links to services outside the game: which advert brought the player, the panel of the players'
// community, push messages.
#pragma once
#include "game/core/runtime/Singleton.h"

class AdBrix : public Component {  // reports to a service that finds out which advert brought the player
public:
    static void Level15Achieved();
    void OnCreated() override { node->KeepAcrossScenes(); }
    void OnFirstFrame() override;
};

class Nswitch : public SingletonParent {  // reports the installation to a second service, once
public:
    void CallNswitch();
    void OnCreated() override { node->KeepAcrossScenes(); }

private:
    bool isCall = false;
};

class NaverManager : public SingletonParent {  // opens the panel of the players' community
public:
    static Ref<NaverManager> Instance() { return instance; }
    void OnClickGlinkButton();
    void OnClickEventMenuButton(int menuId);
    void OnClickScreenShotButton() { StartTask(Share()); }
    void NaverWindowOff();
    void OnCreated() override;

private:
    Task Share();
    static inline Ref<NaverManager> instance;
};

struct PushMessage {
    struct Notification {
        std::string title, body;
    };
    std::string from;
    std::optional<Notification> notification;
    Dict<std::string, std::string> data;
};

class FireBasePush : public SingletonParent {
public:
    void OnCreated() override;
    void OnDestroyed() override;
    static void OnMessage(PushMessage& message);  // called when the phone receives a push message
};
