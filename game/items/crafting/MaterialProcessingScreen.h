// Makes materials from others by recipe, several at once. Each try can fail.
#pragma once
#include "engine/ui/Layout.h"
#include "game/core/tables/Recipes.h"
#include "game/items/BenchScreen.h"

class ItemCountChangeButton;
class ItemSlot;
class MaterialItemSlot;

class MaterialProcessingScreen : public BenchScreen {
public:
    List<Ref<Button>> categoryButtons, makeItemButtons;
    List<Ref<Image>> makeItemPictures;
    List<Ref<Text>> makeItemTexts, makeItemGrade;
    List<Ref<MaterialItemSlot>> needSlots;
    Ref<ItemSlot> makeSlot;
    Ref<Text> makeText, successText, countText, comentText;
    Ref<Grid> recipeGrid;
    Ref<Node> chooseSign, chooseMark;  // on the first material, if the player can choose another one
    Ref<ItemCountChangeButton> plusButton, minusButton;

    void ShowTargetItem(int categoryIndex, int exchangeIdIndex);
    void ShowRecipeFor(int material);
    static void OpenFor(int material);  // opens the panel with the recipe for this material
    static bool Makes(int material) { return FindRecipe(material).first >= 0; }

    void OnClickCategoryButton(int index);
    void OnClickMakeItemButton(int index);
    void ShowSelectNeedItem();  // lets the player choose from which material the thing is made
    void OnClickProcessButton();
    void StartProcess();

    void Show() override;
    void Redraw() override;

private:
    using Info = ItemExchangeInfo;
    static std::pair<int, int> FindRecipe(int material);  // indices of its category and recipe; -1: it has none
    int Category() const;
    const List<int>& Ways() const;
    bool MustChooseRecipe() const { return exchangeId < 0; }  // the player must still choose the material
    const Info::ExchangePair& Recipe() const;
    void DrawRecipeButtons();
    void DrawNeeds();
    int MaxCraftCount() const;
    int Times() const;
    Task Process();
    int categoryIndex = 0, exchangeIdIndex = 0, exchangeId = -1;
};

// Lets the player choose from which material a thing is made.
class SelectMaterialScreen : public ActiveScreen {
public:
    Ref<Text> headerText;
    Ref<Node> Window;
    List<Ref<MaterialItemSlot>> materialUIList;
    struct Way {
        ItemExchangeInfo::ExchangeData need;
        int exchangeId;
    };
    void Open(const List<Way>& ways, std::function<void(int exchangeId)> choose);
    void OnCloseButtonClick();
};
