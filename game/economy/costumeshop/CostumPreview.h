// One card of the costume shop: a small figure that wears the product, its price, and its bonuses.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/IAPInformation.h"

enum class CostumeMenu { Set, Hair, Shirt, Pants, Weapon, Back, None };

bool IsSoldInMenu(CostumeMenu menu, const SHOP::CostumeItem& item);
Outfit OutfitWithoutCostumes();  // the character's own hair and face, plain clothes
void AddProductToOutfit(Outfit& outfit, const SHOP::CostumeItem& item, CostumeMenu menu);

class CostumPreview : public Component {
public:
    Ref<SkeletonAnimation> Male, Female;
    Ref<Button> m_Button, m_InfoButton;
    Ref<Node> InfoWindow, Recommand, ExileSprite;
    Ref<Text> ProductName, InfoText, priceText;

    void SetCostumeItem(bool isMan, const SHOP::CostumeItem& item, CostumeMenu menu);
    void OnClickBuy();
    void OnClickShowInfo();
    void HideInfo();

    static std::string ProductNameKey(const SHOP::CostumeItem& item, CostumeMenu menu, const Outfit& outfit);
    static std::string Options(const SHOP::CostumeItem& item);

    // `onlySet`: the set's shirt and trousers are not sold alone.
    void Init(const std::string& setName, bool onlySet);
    void ChangeView(CostumeMenu menu);
    Ref<SkeletonAnimation> Skeleton() const;

private:
    SHOP::CostumeItem curCostumeItem;
    std::string set;
    bool OnlySetItem = false;
};
