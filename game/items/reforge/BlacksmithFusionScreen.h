// Below level 70 fusion, from there on ascension: with a stone the piece becomes one of the next set.
#pragma once
#include "game/items/reforge/GreatWork.h"

class BlacksmithFusionScreen : public GreatWork {
public:
    static const char* UnfitForFusion(const EquipmentItem& piece);  // none: it can be worked on
    static const char* UnfitForAscension(const EquipmentItem& piece);

    bool isFusion = true;  // the panel says which of the two it is
    List<Ref<MaterialItemSlot>> stoneSlots;
    List<Ref<Node>> stoneMarks;
    Ref<MaterialItemSlot> shieldSlot;
    Ref<Node> shieldMark;
    Ref<Text> stoneText;  // which one lies there

    void ChooseStone(int stone);  // from 1, the shard; the chosen one again: none
    void OnShieldClick();
    void Redraw() override;

protected:
    std::string Refusal(const EquipmentItem& piece) const override {
        return Said(isFusion ? UnfitForFusion(piece) : UnfitForAscension(piece));
    }
    bool Lists(const EquipmentItem& piece) const override;
    Plan MakePlan(const Thing& main) const override;
    std::string Hint() const override { return isFusion ? Nothing() : "mSelect_Tier_Ascension"; }
    void Chosen(const Thing& main) override;
    bool Recommends() const override { return true; }
    std::string WhyBuy() const override {
        return "You have to have the required quantity\nfor each color to get an ascension.";
    }
    bool* Guide() const override;
    int GuideNumber() const override { return isFusion ? 2 : 5; }
    Ref<Node> Help() const override;
    Task Carry(Thing main) override;

private:
    static constexpr int firstStone = 682;
    Task Preview(Thing main);
    void PutIn(int chosen);
    int stone = 0;
    bool hasShield = false;
    Thing promised;  // what the server says the piece will become
};
