// Sends a character's work in the mine or the jungle to the other players' games. The panel over its head
// (`ProductionBase`) sets and shows the first four values.
#pragma once
#include "game/battle/rules/Exchange.h"

class PlayerControllerLobby;

class Gathering : public Component, public Told {
public:
    bool isPlaying = false, m_bPhotonView = false;
    float fAmount = 0;          // 0 to 1: how much of the current piece of work is done
    std::string item = "null";  // name of the picture over the head: the tool, then what was found

    void State(Exchange& sync) override;
    void GainKeyPackage(int id);
    void MineLevelUpAnimation(int Id);

    void OnCreated() override;
    void OnFrame() override;

    Ref<Node> ore;  // lies under the pickaxe

private:
    void ShowOre();
    Ref<PlayerControllerLobby> body;
    int speed = 1;
    float secondsUntilToolStroke = -1;  // until the tool's next stroke; less than 0 while the character does not work
};
