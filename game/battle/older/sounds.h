// A blade's own sound, heard while the own character strikes.
#pragma once
#include "engine/sound/AudioSource.h"
#include "game/core/Game.h"

class sounds : public Component {
public:
    Ref<AudioSource> source;  // on the same node
    void OnCreated() override { source = node->Get<AudioSource>(); }
    void OnFrame() override;
};
