// What a tap on the player's own companion in the village does: it shows its skill, and all players in the village see
// that.
#pragma once
#include "game/flow/hub/people/VillagePeople.h"

class LobbyPetClick : public OnClickNPC {
public:
    // useSpineEventSound: the figure's motions say which sounds to play. skillDifferent: each shot after the first has
    // its own motion.
    bool useSpineEventSound = false, skillDifferent = false;
    float totalNumberSkill = 1;
    List<float> frameForSkill{.4f};  // seconds before each shot
    int totalSkillAnimCount = 1;
    List<std::string> animList;  // a follower plays one of these motions, without shots
    bool isFollower = false;

    void Show(const std::string& motion, float shotCount, const List<float>& shotDelays) {
        StartTask(SetAttack(motion, shotCount, shotDelays));
    }

    void OnFirstFrame() override;

protected:
    void OnPointerClick() override;

private:
    void ShowSkill();
    void ShowFollowerMotion();
    void Begin(const std::string& motion, float seconds);
    void PlayMotion(const std::string& motion);
    void PlaySFX(const std::string& sound);  // plays it for all players in the room
    Task CompleteAnimation(float seconds);
    Task SetAttack(std::string attackAnim, float totNumAttack, List<float> frameAtk);
    bool isClick = false;  // a skill is being shown
};
