#include "game/battle/older/sounds.h"

#include "game/battle/player/PlayerControlEvent.h"

FIELDS(sounds, Component, source)

// Begun anew in each frame, nothing of it could be heard: it plays to its end first.
void sounds::OnFrame() {
    bool strikes = PlayerControlEvent::playerBehaviourEvent == PlayerControlEvent::PlayerBehaviourEvent::Attack;
    if (strikes && source && !source->IsPlaying()) source->Play();
}
