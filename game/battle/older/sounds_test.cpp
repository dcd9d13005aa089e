#include "game/battle/older/sounds.h"

#include <gtest/gtest.h>

#include "engine/core/Loop.h"
#include "game/battle/player/PlayerControlEvent.h"

TEST(OlderSounds, ABlowIsHeardToItsEnd) {
    using Behaviour = PlayerControlEvent::PlayerBehaviourEvent;
    auto source = Node::Create("Blade")->Add<AudioSource>();
    source->clip = Sounds::Find("SlashMiss");
    source->node->Add<sounds>();
    Loop::Run(2);
    EXPECT_FALSE(source->IsPlaying());
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Attack;
    Loop::Run(4);
    EXPECT_GT(source->position, .02f);
    PlayerControlEvent::playerBehaviourEvent = Behaviour::Idle;
    Loop::Reset();
}
