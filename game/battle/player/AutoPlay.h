// How the player's character fights in auto play. A mode can have its own kind, see `Mode::autoPlay`.
#pragma once
#include <memory>

class PlayerController;

class AutoPlay {
public:
    virtual ~AutoPlay() = default;
    // Called in each step in which the character can act. `isAttacking`: a blow or a skill goes on.
    virtual void Step(PlayerController& who, bool isAttacking);
    void Strike(PlayerController& who);  // starts a blow, or now and then a skill

    template <class Kind>
    static std::unique_ptr<AutoPlay> New() {
        return std::make_unique<Kind>();
    }

protected:
    // starts a random skill that is ready and that the mana suffices for; false if there is none
    static bool TryCastSkill(PlayerController& who);

private:
    void ChooseTargetOrRest(PlayerController& who);
    void Fight(PlayerController& who);
    static void StandWithoutEnemies(PlayerController& who, bool hasWon);
    static void WalkOn(PlayerController& who);

    bool canChangeTarget = true, canRest = false;  // may choose another target; may take a short rest
    double restEndTime = 0;                        // `Time::now` at which the rest ends
};
