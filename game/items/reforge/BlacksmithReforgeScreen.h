// Reforging gives a piece of level 75 or more experience, and with it strength. It uses up stones, one kind for each
// weekday. A piece with full experience can go on to the next work.
#pragma once
#include "game/items/reforge/GreatWork.h"
#include "game/ui/widgets/ItemCountChangeButton.h"

class BlacksmithReforgeScreen : public GreatWork {
public:
    static const char* WhyCannotReforge(const EquipmentItem& piece);  // null: the piece can be reforged

    static constexpr int kinds = 5;
    List<Ref<Text>> materialExpTexts;
    List<Ref<Node>> stoneMarks;
    Ref<Image> currentExpBarImage, previewExpBarImage;
    // `countText`: how many stones of the kind that was chosen last are put in
    Ref<Text> expBarText, countText;
    Ref<ItemCountChangeButton> plusButton, minusButton;
    Ref<Button> goNextProcessButton;

    void ChooseStone(int position);  // puts in as many of these stones as are useful; a second call takes them out
    void OnClickGoNextProcess();
    void OnMainClick() override;
    void OnFirstFrame() override;
    void Redraw() override;

protected:
    std::string WhyPieceRefused(const EquipmentItem& piece) const override {
        return EmptyIfNull(WhyCannotReforge(piece));
    }
    std::string Hint() const override { return "mSelect_Tier_Reforge"; }
    WorkPreview PreviewWork(const Thing& main) const override;
    void Buy(const Thing& main) override;
    bool RecommendsEquipment() const override { return true; }
    bool* Guide() const override;
    int TutorialId() const override { return 3; }
    // a tap on it puts in as many stones as are useful
    Ref<Node> Help() const override { return needSlots[chosen]->node; }
    void Chosen(const Thing& main) override;
    Task CarryOutWork(Thing main) override;

private:
    Thing Reforged(const Thing& main, int addedExperience) const;
    // For these two, `piece` is null if none is chosen.
    void DrawExperience(const Shared<EquipmentItem>& piece);
    void DrawStone(int position, const Shared<EquipmentItem>& piece);
    void DrawNextWorkButton(const List<std::string>& panels);
    void LoadBaseStrength(const Thing& main);
    Task Preview(Thing main);
    static int OwnedStoneCount(int position);
    static constexpr int reforge = 2, onlyStep = 0;
    static Stone ReforgeStone(int position) { return SmeltingStone(reforge, onlyStep, position); }
    int RoomFor(const EquipmentItem& piece, int position) const;  // how many more of these stones the piece can take
    double ExperiencePerStone(const EquipmentItem& piece, int position) const;
    int AddedExperience(const EquipmentItem& piece) const;  // what all chosen stones add, up to the full amount
    int UsefulCount(const EquipmentItem& piece, int position) const;  // how many of the owned ones the piece can take
    // How many more of these stones must be bought to fill the piece's experience.
    int MissingStoneCount(const EquipmentItem& piece, int position) const;
    std::array<int, kinds> counts{};
    int chosen = 0;
    List<double> baseStrength;  // the piece's strength without any reforging, from the server
};
