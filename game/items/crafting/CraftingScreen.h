// Makes evolution stones from life fragments, and better stones from ordinary ones. The server tells what the player
// owns and what a stone costs.
#pragma once
#include <array>

#include "game/items/BenchScreen.h"

class ItemSlot;

// The row of one stone. There is a row for each of six classes, then one for a random class.
class CraftingSlot : public Component {
public:
    int slotIndex = 0;
    Ref<ItemSlot> stone;
    Ref<Text> stoneNameText, materialCount;
    Ref<Slider> slider;
    Ref<Button> createButton;

    void OnCraftButtonClick();
    void Show(const std::string& name, int stoneCount, int materialsOwned, int materialsNeeded);
};

class CraftingScreen : public BenchScreen {
public:
    List<Ref<CraftingSlot>> craftingSlots;
    Ref<Text> fragmentCountInTitle, craftingLifeFragmentContent;
    Ref<Image> fragmentImageInTitle;
    Ref<Button> normalTab, uncommonTab;

    void OnStoneTypeSelect(int stoneType);  // 0 normal, 1 better ones
    void Choose(int slot);
    void Crafting();
    void ShowFragmentSources();
    void Show() override;
    void Redraw() override;

private:
    struct Stone {
        std::string name;
        int id = 0, count = 0;
    };
    Task Load();
    void ReadStones(const JSONNode& data);
    Task Craft(int id);
    int NeededMaterialCount(int slot) const;
    int Owned(int slot) const;  // how much of this stone's material the player owns

    std::array<std::array<Stone, 6>, 2> stones;  // by tab, then by class
    int fragments = 0, currentStoneType = 0, chosen = 0;
    int req_lifeFrag_evo = 200, req_lifeFrag_evo_rand = 80, req_evo_uncommon = 100;
};
