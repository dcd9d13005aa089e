// A tap on the own companion in the village: it shows its skill, and the others in the village see it.
#pragma once
#include "game/flow/hub/people/VillagePeople.h"

class LobbyPetClick : public OnClickNPC {
public:
    bool useSpineEventSound = false, skillDifferent = false;  // each shot after the first has a motion of its own
    float totalNumberSkill = 1;
    List<float> frameForSkill{.4f};  // seconds before each shot
    int totalSkillAnimCount = 1;
    List<std::string> animList;  // of a follower: one of them, and no shots
    bool isFollower = false;

    void Show(const std::string& motion, float shotCount, const List<float>& shotDelays) {
        StartTask(SetAttack(motion, shotCount, shotDelays));
    }

    void OnFirstFrame() override;

protected:
    void OnPointerClick() override;

private:
    void PlayMotion(const std::string& motion);
    void PlaySFX(const std::string& sound);  // whoever sees it hears it, too
    Task CompleteAnimation(float seconds);
    Task SetAttack(std::string attackAnim, float totNumAttack, List<float> frameAtk);
    bool isClick = false;  // it shows one already
};
