// The row of emotes: the player's character acts one, and all players in the room see it. In the village they also read
// its text.
#pragma once
#include <array>

#include "game/core/Game.h"

class MoveMentScreen : public Component {
public:
    Ref<Toggle> movementHUDToggle;
    Ref<Node> movementContainer;  // the row of emotes, which is shown in place of the toggle
    List<Ref<Image>> coolTimeDim;
    bool coolTime_On = true;  // an emote can be chosen
    float coolTime = 4, fTime = 0;

    void OnMoveMentToggleClick();
    void Fold();
    static bool FoldIfOpen();  // false: no row was open
    void OnMoveMentButtonClick(std::string emoteName);
    // The emote's text in the player's language; "" for an unknown emote.
    static std::string MovementTextSetting(const std::string& emoteName);

    void OnFirstFrame() override;
    void OnFixedStep() override;
    void OnDisabled() override;

private:
    void FindOwnFigure();  // sets `ainm` and `controller`
    Task PlayEmote(std::string emote);
    Task CoolDown();
    Ref<SkeletonAnimation> ainm;  // of the player's character
    Ref<Component> controller;    // of the character; switched off during an emote, so that it does not walk
    TaskHandle emoteTask;
    bool isActing = false;  // false while the emote waits for the end of a blow
};
