// The first panel of the shop: leads to the mall, and shows the current offers for money and a recommended costume.
#pragma once
#include "engine/ui/Control.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/records/ItemMallData.h"
#include "game/items/BenchScreen.h"
#include "game/ui/Rows.h"

class ShopWelcomeScreen : public BenchScreen {
public:
    Ref<Image> advertisementButtonImage, nextAdvertisementImage, advertisementButtonBuffImage,
        nextAdvertisementBuffImage;
    Ref<Button> specialDiaProductButton;
    Ref<Node> RecommandProdAttributeWindow, costume, limitedProduct;
    Ref<SkeletonAnimation> swordsmanMale, swordsmanFeMale;
    Ref<Text> RecommandCostumePriceText, RecommandCostumeNameText, RecommandCostumeOptionText, limitedProductText,
        limitedProductRewardText;
    Ref<Image> limitedProductGauge, limitedProductIcon;
    Ref<Node> fullGaugeEffect;

    void Show() override;
    void Redraw() override;
    void OnResourcesButtonClick();
    void OnMiscellaneousButtonClick();
    void OnAdvertisingButtonClick();
    void OnAdvertisingBuffButtonClick();
    void OnShowEtcBuyDiamond();
    void OnClickRecommandPreviewAttribute();
    void OnClickBuyRecommandProduct();
    void OnSpecialProducts();
    void UpdateLimitedProductGauge();

private:
    Task Load();
    void ShowAdvertisements();
    void ShowCostume(const SHOP::CostumeItem& set);
    void Buy(const std::string& product);
    Task RequestPurchase(std::string product);
    const SHOP::CostumeItem* Recommended() const;  // the first recommended costume that the player lacks, or null
    std::string shownCostumeId;
};

class ShowDescriptionPanel : public Control {  // shows a description while a finger touches this widget
public:
    Ref<Node> descriptionObj;
    int HandledEvents() const override { return Down | Up | Exit; }
    void OnDown(Pointer&) override;
    void OnUp(Pointer&) override { descriptionObj->SetActive(false); }
    void OnExit(Pointer&) override { descriptionObj->SetActive(false); }
};

class ShopDiaBuyScreen : public BenchScreen {  // packs of diamonds: each can be bought only after the one before it
public:
    Ref<Rows> rows;
    void Redraw() override;

private:
    Task Buy(std::string product);
};

class SpecialProductScreen : public BenchScreen {  // boosts, and automatic runs from stage to stage
public:
    Ref<Rows> rows;
    void Redraw() override;

private:
    void OnProductTap(const ItemMallData& product);
    void OfferBuff(const ItemMallData& product);
    void BuyBuffUnlessActive(std::string product);
    Task Buy(std::string product);
};
