// For an object that plays a sound without the sound pool.
#include "engine/sound/AudioSource.h"
#include "game/core/Game.h"

class SoundInstanceManager : public Component {
public:
    void Stop();  // also destroys the object if its sound loops
    void DestroyObject();
};
FIELDS(SoundInstanceManager, Component)
CALLS(SoundInstanceManager, Stop, DestroyObject)

void SoundInstanceManager::Stop() {
    auto source = node->Get<AudioSource>();
    source->Stop();
    if (source->loop) DestroyObject();
}
void SoundInstanceManager::DestroyObject() {
    node->Get<AudioSource>()->clip = nullptr;
    node->Destroy();
}
