// Shows what was drawn with a ticket: an opening animation, the bonus gauge, then one item after the other.
#pragma once
#include "game/items/rewards/Reward.h"

class DynamicGetMulitItemViewScreen : public ActiveScreen {
public:
    List<Ref<Node>> slotObjArray;  // active: the slot has an item
    List<Ref<ItemSlot>> itemSlotArray;
    List<Ref<Text>> textArray;
    Ref<Node> slotPanel, closeBtn, gaugePanel;
    Ref<SkeletonAnimation> animation, gaugeAnimation;
    Ref<Text> gaugeText, chanceText;
    Ref<Image> gaugeBar, gaugeIcon;

    void SetSound(const std::string& name) { setSound = name; }
    void SetAnimation(std::string_view dataAssetName, const std::string& animName);
    void SetGauge(int curr, int max, std::string_view iconName);
    void SetItemList(int index, const Reward& reward);  // does nothing if the slot already has an item
    Ref<ItemSlot> GetSlot(int index) const { return itemSlotArray[index]; }
    Task StartOpenItemCoroutine();  // ends once all items are shown, or the panel is closed
    void OnBack() override;

private:
    Task PlayOpening();
    void ShowPanels();
    Task StartSlotAnim(int index);
    Task StartGaugeAnim();
    std::string setAnimName, setSound;
    bool useGauge = false;
    int currGauge = 0, maxGauge = 0;
};
