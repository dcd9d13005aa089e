// The people of the village: they greet a player who comes near, and a tap opens their panel.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/Game.h"

class OnClickNPC : public Control {
public:
    static bool OnPointerNPCClick();  // whether a tap counts: not while a loading window is open
    int HandledEvents() const override { return Click; }
    void OnClick(Pointer&) override {
        if (OnPointerNPCClick()) OnPointerClick();
    }

protected:
    virtual void OnPointerClick() = 0;
};

class BlacksmithClickNPC : public OnClickNPC {
    void OnPointerClick() override;
};
class CaptainClickNPC : public OnClickNPC {  // opens the achievements
    void OnPointerClick() override;
};
class GuideClickNPC : public OnClickNPC {  // opens the market
    void OnPointerClick() override;
};
class MerchantClickNPC : public OnClickNPC {
    void OnPointerClick() override;
};
class KarenClickNPC : public OnClickNPC {  // opens the accessory smith's panel
    void OnPointerClick() override;
};

// The ground around one of the village's people, who greets the player's own character when it steps on it.
class Collides : public Component {
public:
    Ref<SkeletonAnimation> body;
    Ref<Node> bubbleGameObject;
    Ref<Text> dialogueText;
    std::string comes, leaves;  // the motions when the character comes and leaves
    bool once = false;          // the motion is played once, not repeated
    std::string words, voice;

    void OnTriggerEnter(Shape& other) override;
    void OnTriggerExit(Shape& other) override;

private:
    void PlayMotion(const std::string& animation);
};

// The marks over the captain: one while an achievement can be claimed, the other while there is none.
class Guard_Marks : public Component {
public:
    Ref<Node> objCompleteMark, objBaseMark;
    void OnFrame() override;

private:
    bool isCompleteAchievements = false;
};
