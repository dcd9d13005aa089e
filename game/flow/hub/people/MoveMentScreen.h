// The row of emotes: the own character acts one, and all in the room see it; in the village also what it says.
#pragma once
#include <array>

#include "game/core/Game.h"

class MoveMentScreen : public Component {
public:
    Ref<Toggle> movementHUDToggle;
    Ref<Node> movementContainer;  // the row, in place of the toggle
    List<Ref<Image>> coolTimeDim;
    bool coolTime_On = true;  // ready
    float coolTime = 4, fTime = 0;

    void OnMoveMentToggleClick();
    void Fold();
    static bool FoldIfOpen();  // false: no row was open
    void OnMoveMentButtonClick(std::string emoteName);
    static std::string MovementTextSetting(const std::string& emoteName);  // in the player's language; "" for others

    void OnFirstFrame() override;
    void OnFixedStep() override;
    void OnDisabled() override;

private:
    bool FindFreeFigure();  // false while a fight holds it
    Task PlayEmote(std::string emote);
    Task CoolDown();
    Ref<SkeletonAnimation> ainm;  // the own character's
    Ref<Component> controller;    // which does not walk meanwhile
    TaskHandle emoteTask;
};
