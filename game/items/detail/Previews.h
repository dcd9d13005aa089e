// Small windows over lists of offers: whether a piece would be better than the worn one, and what a thing is.
#pragma once
#include "game/items/Thing.h"
#include "game/ui/ActiveScreen.h"

class EquipmentDataPreviewScreen : public ActiveScreen {
public:
    enum class Type { None, Weapon, Shirt, Pants, Gauntlet, Shoes };
    Ref<Node> window;
    Ref<Image> dim;
    List<Ref<Image>> rows;
    List<Ref<Text>> rowTexts;

    void SetPositionWindow(bool isCenter);  // false: on the right
    void ActiveDim(bool isActive);
    void SetDataText(Type type, const Thing& compareItem);
    struct Offer {
        std::string type;  // such as "weapon" or "shirt"; accessories and other things are not compared
        double optionValue1 = 0, optionValue2 = 0;  // lowest and highest attack; or defence
    };
    void SetDataForShopItem(const List<Offer>& items);
    void OnCloseButtonClick();
};

class ItemDescriptionScreen : public ActiveScreen {
public:
    Ref<Text> titleText, descriptionText, actionText;
    Ref<Image> itemIcon, itemSlot;
    Ref<Button> actionButton;

    void SetActionButton(const std::string& buttonText, std::function<void()> action);
    void OnBack() override;
};

struct ItemNames {  // the names of potions in the game's data
    static constexpr const char *SMALL_HP_POTION = "Small HP Potion", *MEDIUM_HP_POTION = "Medium HP Potion",
                                *LARGE_HP_POTION = "Large HP Potion", *SUPER_HP_POTION = "Superlative Potion(HP)",
                                *Artisans_HP_Potion = "Artisans Potion(HP)",
                                *LEGEND_SMALL_HP_POTION = "Legend small HP Potion",
                                *LEGEND_BIG_HP_POTION = "Legend big HP Potion", *SMALL_MP_POTION = "Small MP Potion",
                                *MEDIUM_MP_POTION = "Medium MP Potion", *LARGE_MP_POTION = "Large MP Potion",
                                *SUPER_MP_POTION = "Superlative Potion(MP)",
                                *Artisans_MP_Potion = "Artisans Potion(MP)",
                                *LEGEND_SMALL_MP_POTION = "Legend small MP Potion",
                                *LEGEND_BIG_MP_POTION = "Legend big MP Potion";
};
