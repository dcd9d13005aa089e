// Makes a companion stronger by using up to five others, each with a chance of its own.
#pragma once
#include "game/items/growth/CompanionBench.h"

class MaterialSlot;

class CompanionStrengthenScreen : public CompanionBench {
public:
    List<Ref<Text>> valueNames, values, gains;
    List<Ref<MaterialSlot>> petMaterialSlotList;
    List<Ref<Text>> petStrengthenProbabilityList;
    Ref<Node> autoButton, StrengthenButton, ExclamationObj;  // `ExclamationObj`: there are companions to use up

    void OnAutoButtonClick();
    void OnStrengthenButtonClick();
    void OnOneTouchMaxButtonClick();
    void LetGoOfLast();

    static std::int64_t GetStrengthenGold(int rank, int upgrade);
    static int Chance(int grade, int materialGrade);  // in percent

    void OnCreated() override;
    void Show() override;
    void OnFrame() override;
    void OnBack() override;
    bool IsUnusable(const Thing& thing) const override;

protected:
    void ToggleMaterial(const PetItem& pet) override;
    bool IsMaterial(int itemID) const override { return materials.Contains(itemID); }
    void Draw(const PetItem& pet) override;

private:
    List<Shared<PetItem>> Others() const;           // companions that can be used up
    List<Shared<PetItem>> SpareCompanions() const;  // those of them that the team does not need
    void Add(List<int> chosen);                     // asks first if one of them is valuable
    std::string Warnings(const List<int>& chosen) const;
    // The most that the tries can cost, from this strengthening level and this material on.
    std::int64_t MaxTotalPriceFrom(int level, int firstMaterial) const;
    List<int> ChooseMaterials() const;
    void DrawMaterials(const PetItem& main);
    void DrawStats(const PetItem& pet);
    void PointAtNextButton();
    Task Strengthen();
    void OnMaxLevelReached();
    Task OfferEvolution();
    List<int> materials;
    bool wasBelowMaxLevel = false, hasJustReachedMaxLevel = false;
};
