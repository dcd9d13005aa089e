// Opens a box that gives ten evolution stones of the class that the player chooses.
#pragma once
#include "game/items/BenchScreen.h"

class ItemSlot;

class RewardSelectScreen : public BenchScreen {
public:
    List<Ref<ItemSlot>> rewardSlots;
    List<Ref<Node>> choiceMarks;
    List<Ref<Text>> stoneNames;
    Ref<Node> claimButton;

    void OnCreated() override;
    void Redraw() override;
    void StartWithThing(const Thing& thing) override { box = thing.Id(); }
    void OnMessageClosed() override;  // returns to the item window
    void OnClaimButtonClick();

private:
    Task Claim();
    int box = 0, currentSlotIndex = -1;
};
