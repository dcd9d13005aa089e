// Two fully strengthened companions of a kind become one of the next grade. From four stars on that takes stones, too.
#pragma once
#include "game/items/growth/CompanionBench.h"

class MaterialItemSlot;
struct DictionaryCompanionEvolveInfo;

class CompanionEvolveScreen : public CompanionBench {
public:
    Ref<Node> MaterialSpawner, MaterialPlusObj, EvolveButton, stones, risk;
    List<Ref<Node>> materialPetGrade;
    Ref<Text> otherLevelLabel;
    Ref<MaterialItemSlot> evolutionStoneRequirement;

    void OnMaterialPetButtonClick();
    void OnBuyEvolutionStoneButtonClick();
    void OnEvolveButtonClick();

    void OnCreated() override;
    bool IsUnusable(const Thing& thing) const override;

protected:
    void ToggleMaterial(const PetItem& pet) override;
    bool IsMaterial(int itemID) const override { return itemID && itemID == material; }
    void Draw(const PetItem& pet) override;

private:
    bool CanBeMaterial(const PetItem& pet) const;
    void DrawMaterial(const Shared<PetItem>& other);             // null: none is chosen
    bool DrawStones(const DictionaryCompanionEvolveInfo& step);  // true: the player has as many as the step needs
    struct Request EvolutionRequest() const;
    Task Evolve();
    int material = 0;
};

// The result: the new companion, or the old one after a failed try.
class CompanionEvolveConfirmScreen : public ActiveScreen {
public:
    Ref<Node> light, outcome, petSpawner, closeButton, goButton, succeeded, failed;
    Ref<Text> petNameLabel, roleLabel;
    List<Ref<Node>> companionEvolveStarGrade;

    Task Play(PetItem pet, bool isSuccess);
    void Skip() { skipped = true; }
    void OnGoStrengthButtonClick();
    void OnBack() override;

private:
    void ShowCompanion(const PetItem& pet);
    Task PlayLight();
    Task PlayOutcome(bool isSuccess);
    Task Run(Node& part, const char* clip);
    int nResultID = 0;
    bool skipped = false, ended = false;
};
