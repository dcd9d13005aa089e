// The scene of the world map: its music, its back key, and the play time that is counted there.
#pragma once
#include "game/core/Game.h"

class MapGenerator : public Component {
public:
    static Ref<MapGenerator> Instance() { return instance; }

    void OnCreated() override;
    void OnFirstFrame() override;
    void OnFrame() override;
    void OnQuit() override;

private:
    static inline Ref<MapGenerator> instance;
};
