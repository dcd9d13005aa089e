// A companion on the arena's field, of the player, of another one or of a fighter whom the game moves: it walks up and
// down too, and looks for whoever its class is good against.
#pragma once
#include "game/battle/companions/Pet_ControlEvent.h"

class Pet_ControlEvent_Arena : public Pet_ControlEvent {
public:
    void OnFixed() override;

protected:
    void JoinTeam() override;
    const Stander* Target() const override;
    const Stander* FindEnemy() override;
    void ChaseEnemy(const Stander& target) override;
    void ReturnLoosely() override;
    void Wander() override;

private:
    bool Sees(const Stander& foe) const;
    Vec3 stroll;
};
