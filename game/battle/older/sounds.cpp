#include "game/battle/older/sounds.h"

#include "game/battle/player/PlayerControlEvent.h"

FIELDS(sounds, Component, source)

// The sound starts only when it is not playing: started again in each frame, it could not be heard.
void sounds::OnFrame() {
    bool strikes = PlayerControlEvent::playerBehaviourEvent == PlayerControlEvent::PlayerBehaviourEvent::Attack;
    if (strikes && source && !source->IsPlaying()) source->Play();
}
