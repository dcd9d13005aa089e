// A reforged piece gains a star, if the stone is willing.
#pragma once
#include "game/items/reforge/GreatWork.h"

class BlacksmithTranscendenceScreen : public GreatWork {
public:
    static const char* Unfit(const EquipmentItem& piece);  // none: it can be worked on

    List<Ref<Text>> optionTexts;  // what its options are, and become with some stars
    List<Ref<Node>> stoneMarks;

    void ChooseStone(int type);  // 0 breakthrough stone, 1 sage stone
    void OpenBuyPopUp() { OnBuyClick(); }
    void Redraw() override;

protected:
    std::string Refusal(const EquipmentItem& piece) const override { return Said(Unfit(piece)); }
    std::string Hint() const override { return "This equipment has not been Reforge."; }
    Plan MakePlan(const Thing& main) const override;
    void Buy(const Thing& main) override;
    bool Recommends() const override { return true; }
    bool* Guide() const override;
    int GuideNumber() const override { return 4; }
    void Chosen(const Thing& main) override;
    List<ItemViewer::Block> Blocks() const override;
    Task Carry(Thing main) override;

private:
    Task Preview(Thing main);
    static Stone StoneFor(const EquipmentItem& piece, int type);
    static List<std::string> Options(const Thing& piece);
    std::string Outcome(const Thing& piece, const char* color) const;  // of what has moved
    int materialType = 1;
    List<std::string> options;
};
