// Somebody at work in the mine or the jungle, as the others see it. The mine's panel over the head fills and shows the
// first four.
#pragma once
#include "game/battle/rules/Exchange.h"

class PlayerControllerLobby;

class Gathering : public Component, public Told {
public:
    bool isPlaying = false, m_bPhotonView = false;
    float fAmount = 0;          // of the piece of work
    std::string item = "null";  // the picture of what comes out

    void State(Exchange& with) override;
    void GainKeyPackage(int id);
    void MineLevelUpAnimation(int Id);

    void OnCreated() override;
    void OnFrame() override;

private:
    Ref<PlayerControllerLobby> body;
    int speed = 1;
    float secondsUntilStroke = -1;  // seconds of its motion; none while it rests
};
