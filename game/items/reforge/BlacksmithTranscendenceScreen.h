// Transcendence gives a fully reforged piece another star. The stone decides how likely that is.
#pragma once
#include "game/items/reforge/GreatWork.h"

class BlacksmithTranscendenceScreen : public GreatWork {
public:
    static const char* WhyCannotTranscend(const EquipmentItem& piece);  // null: the piece can get a star

    List<Ref<Text>> optionTexts;  // the piece's options, and how the next star changes them
    List<Ref<Node>> stoneMarks;

    void ChooseStone(int type);  // 0 breakthrough stone, 1 sage stone
    void OpenBuyPopUp() { OnBuyClick(); }
    void Redraw() override;

protected:
    std::string WhyPieceRefused(const EquipmentItem& piece) const override {
        return EmptyIfNull(WhyCannotTranscend(piece));
    }
    std::string Hint() const override { return "This equipment has not been Reforge."; }
    WorkPreview PreviewWork(const Thing& main) const override;
    void Buy(const Thing& main) override;
    bool RecommendsEquipment() const override { return true; }
    bool* Guide() const override;
    int TutorialId() const override { return 4; }
    void Chosen(const Thing& main) override;
    List<ItemViewer::Block> Blocks() const override;
    Task CarryOutWork(Thing main) override;

private:
    Task Preview(Thing main);
    static Stone RequiredStoneFor(const EquipmentItem& piece, int type);
    List<Stone> StonesFor(const EquipmentItem& piece) const;  // of both types; one of them is chosen
    void OfferStonesAfterResult();
    static List<std::string> Options(const Thing& piece);
    // The piece's strength and options, as a text for the result.
    std::string OutcomeText(const Thing& piece, const char* color) const;
    int materialType = 1;
    List<std::string> options;
};
