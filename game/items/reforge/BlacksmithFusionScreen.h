// With a stone, turns a piece into one of the next set: by fusion below level 70, by ascension from there on.
#pragma once
#include "game/items/reforge/GreatWork.h"

class BlacksmithFusionScreen : public GreatWork {
public:
    // Both return null if the piece can be worked on, otherwise the reason as a key for translation.
    static const char* WhyCannotFuse(const EquipmentItem& piece);
    static const char* WhyCannotAscend(const EquipmentItem& piece);

    bool isFusion = true;  // false: ascension; set in the panel's .ui file
    List<Ref<MaterialItemSlot>> stoneSlots;
    List<Ref<Node>> stoneMarks;
    Ref<MaterialItemSlot> shieldSlot;
    Ref<Node> shieldMark;
    Ref<Text> stoneText;

    void ChooseStone(int stone);  // from 1, the shard, to 5; a second call with the same stone removes it
    void OnShieldClick();
    void Redraw() override;

protected:
    std::string WhyPieceRefused(const EquipmentItem& piece) const override {
        return EmptyIfNull(isFusion ? WhyCannotFuse(piece) : WhyCannotAscend(piece));
    }
    bool IsListed(const EquipmentItem& piece) const override;
    WorkPreview PreviewWork(const Thing& main) const override;
    std::string Hint() const override { return isFusion ? TextWithoutThing() : "mSelect_Tier_Ascension"; }
    void Chosen(const Thing& main) override;
    bool RecommendsEquipment() const override { return true; }
    std::string BuyMaterialsComment() const override {
        return "You have to have the required quantity\nfor each color to get an ascension.";
    }
    bool* Guide() const override;
    int TutorialId() const override { return isFusion ? 2 : 5; }
    Ref<Node> Help() const override;
    Task CarryOutWork(Thing main) override;

private:
    static int StoneId(int stone) {  // `stone`: from 1 to 5
        constexpr int firstId = 682;
        return firstId + stone - 1;
    }
    void LetGoOfMissingMaterials();
    void DrawStone(int number);  // from 1 to 5
    void DrawShield();
    Task Preview(Thing main);
    void SetStone(int chosen);
    int stone = 0;  // the chosen one, from 1 to 5; 0: none
    bool usesShield = false;
    Thing preview;  // what the server says the piece will become
};
