// Tells the servers where the character is: every minute, and after each change of scene.
#pragma once
#include "game/core/Game.h"

class PlayerLocation : public Component {
public:
    static Ref<PlayerLocation> Instance();
    void Init();  // called whenever the village starts; reports begin once the tutorial is done

    void OnCreated() override { node->KeepAcrossScenes(); }
    void OnDisabled() override;

    static inline std::function<bool()> isInJungle;  // whether the scene "Mine" shows the jungle

    static std::string Where();

private:
    Task SendLocation();
    Task CheckTimeToSend();
    void OnSceneLoaded(const std::string& scene);
    static inline Ref<PlayerLocation> instance;
    bool m_alreadyRun = false;
};
