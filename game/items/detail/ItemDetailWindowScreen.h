// The item window: the thing that was tapped last in the bag, how it compares with the worn one, and buttons for all
// that can be done with it.
#pragma once
#include "game/items/BenchScreen.h"

class UpgradeSlot;
class FragementSlot;
class ItemOptionSlot;
struct DetailLine;

namespace engine {
class SkeletonAnimation;
}

class ItemDetailWindowScreen : public BenchScreen {
public:
    Ref<UpgradeSlot> shownSlot;
    Ref<Text> itemNameLabel, itemsLabel, strengthLabel, betterLabel, levelLabel, reforgedLabel;
    Ref<Slider> reforgedSlider;
    Ref<SkeletonAnimation> gemStoneAddingEffect;
    Ref<Node> Window, Left, Right, Works, Buttons;
    Ref<Node> Lines, Plate, Note;  // `Plate` lies below the lines, `Note` is the paper with the description
    List<Ref<Text>> lineNames, lineValues;
    List<Ref<FragementSlot>> m_fragementSlots;
    List<Ref<ItemOptionSlot>> m_itemOptions;
    List<Ref<Button>> workButtons;
    Ref<Button> equipButton, unequipButton, useButton, claimButton, sellButton, dismantleButton;

    static Thing Chosen();  // the thing that the window shows; an empty Thing if the bag is closed
    // Puts an accessory on the companion that is shown. Set by the companions' feature.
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
    void OnDismantleButtonClick();  // opens the panel that dismantles several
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
    void WriteLines(const List<DetailLine>& lines);
    void WriteLine(int row, const DetailLine& line);
    void HideLine(int row);
    void DrawButtons(const Thing& thing);
    void Arrange(const Thing& thing);
    void ArrangeBelowPicture(bool hasSockets);
    float ArrangeBesidePicture(float width);
    float StrengthHeight() const;
    float WordsHeight() const;  // of all that stands beside the small picture
    void PlaceWordsBelowName(float top);
    float LinesHeight() const;
    float ArrangeButtons(float room);
};
