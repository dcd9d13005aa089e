// Weekday stones fill a piece's experience from level 75 on, and with it its strength grows. A full one can go on.
#pragma once
#include "game/items/reforge/GreatWork.h"
#include "game/ui/widgets/ItemCountChangeButton.h"

class BlacksmithReforgeScreen : public GreatWork {
public:
    static const char* WhyUnfit(const EquipmentItem& piece);  // none: it can be worked on

    static constexpr int kinds = 5;
    List<Ref<Text>> materialExpTexts;
    List<Ref<Node>> stoneMarks;
    Ref<Image> currentExpBarImage, previewExpBarImage;
    Ref<Text> expBarText, countText;  // so many of the stone that was chosen last
    Ref<ItemCountChangeButton> plusButton, minusButton;
    Ref<Button> goNextProcessButton;

    void ChooseStone(int position);  // puts in as many as are useful; once more: none
    void OnClickGoNextProcess();
    void OnMainClick() override;
    void OnFirstFrame() override;
    void Redraw() override;

protected:
    std::string WhyPieceRefused(const EquipmentItem& piece) const override { return OrEmpty(WhyUnfit(piece)); }
    std::string Hint() const override { return "mSelect_Tier_Reforge"; }
    WorkPreview PreviewWork(const Thing& main) const override;
    void Buy(const Thing& main) override;
    bool RecommendsEquipment() const override { return true; }
    bool* Guide() const override;
    int TutorialId() const override { return 3; }
    Ref<Node> Help() const override { return needSlots[chosen]->node; }  // a tap puts in what is useful
    void Chosen(const Thing& main) override;
    Task CarryOut(Thing main) override;

private:
    void LoadBaseStrength(const Thing& main);
    Task Preview(Thing main);
    static int OwnedStones(int position);
    int Room(const EquipmentItem& piece, int position) const;     // for so many more of them
    double Each(const EquipmentItem& piece, int position) const;  // experience that one stone gives
    int AddedExperience(const EquipmentItem& piece) const;        // by all of them, as far as it has room
    int Useful(const EquipmentItem& piece, int position) const;   // of those that are owned
    int MissingStoneCount(const EquipmentItem& piece,
                          int position) const;  // that would fill it, with what lies there already
    std::array<int, kinds> counts{};
    int chosen = 0;
    List<double> plain;  // its strength before any reforging, as the server says
};
