// One thing, large: whether it is better than what is worn, and what can be done with it. It shows what was tapped
// last.
#pragma once
#include "game/items/BenchScreen.h"

class UpgradeSlot;
class FragementSlot;
class ItemOptionSlot;

namespace engine {
class SkeletonAnimation;
}

class ItemDetailWindowScreen : public BenchScreen {
public:
    Ref<UpgradeSlot> shownSlot;
    Ref<Text> itemNameLabel, itemsLabel, strengthLabel, betterLabel, levelLabel, reforgedLabel;
    Ref<Slider> reforgedSlider;
    Ref<SkeletonAnimation> gemStoneAddingEffect;
    Ref<Node> Window, Lines;
    List<Ref<Text>> lineNames, lineValues;
    List<Ref<FragementSlot>> m_fragementSlots;
    List<Ref<ItemOptionSlot>> m_itemOptions;
    List<Ref<Button>> workButtons;
    Ref<Button> equipButton, unequipButton, useButton, claimButton, sellButton, dismantleButton;

    static Thing Chosen();  // none without the bag
    // An accessory for the companion that is looked at; its panel says how.
    static inline std::function<TaskOf<bool>(Thing accessory)> dressCompanion;

    void OnCreated() override;
    void Show() override;
    void Redraw() override;
    void OnEquipButtonClick() { Do(Dress(true)); }
    void OnUnequipButtonClick() { Do(Dress(false)); }
    void OnUseButtonClick() { Do(Use()); }
    void OnClaimButtonClick();
    void OnSellButtonClick();
    void OnDismantleOneButtonClick();
    void OnDismantleButtonClick();  // many
    void PlayGemStoneAddingAnimation(int slotIndex) { StartTask(ExecuteAddingAnim(slotIndex)); }

private:
    Task ExecuteAddingAnim(int socket);
    void Do(Task task);
    Task Dress(bool putOn);
    Task Use();
    void OpenBundleSellScreen(bool forSale);
    void DrawLevel(const Thing& thing);
    void DrawStrength(const Thing& thing);
    void DrawLines(const Thing& thing);
    void DrawButtons(const Thing& thing);
};
