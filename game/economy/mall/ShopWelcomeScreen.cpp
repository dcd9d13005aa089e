#include "game/economy/mall/ShopWelcomeScreen.h"

#include "engine/data/Format.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Offers.h"
#include "game/core/tables/Items.h"
#include "game/core/text/Localization.h"
#include "game/economy/costumeshop/CostumPreview.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/store/IAP.h"
#include "game/economy/store/Store.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

FIELDS(ShopWelcomeScreen, BenchScreen, advertisementButtonImage, nextAdvertisementImage, advertisementButtonBuffImage,
       nextAdvertisementBuffImage, specialDiaProductButton, RecommandProdAttributeWindow, costume, limitedProduct,
       swordsmanMale, swordsmanFeMale, RecommandCostumePriceText, RecommandCostumeNameText, RecommandCostumeOptionText,
       limitedProductText, limitedProductRewardText, limitedProductGauge, limitedProductIcon, fullGaugeEffect)
FIELDS(ShowDescriptionPanel, Control, descriptionObj)
CALLS(ShopWelcomeScreen, OnResourcesButtonClick, OnMiscellaneousButtonClick, OnAdvertisingButtonClick,
      OnAdvertisingBuffButtonClick, OnShowEtcBuyDiamond, OnClickRecommandPreviewAttribute, OnClickBuyRecommandProduct,
      OnSpecialProducts, UpdateLimitedProductGauge)

using Shop = IAPInformation;

static const bool gaugeListenerRegistered = [] {
    GameInformation::onLimitedProductChanged = [] {
        if (UIScreenManager::isInstance())
            UIScreenManager::Instance()->CallScreen("ShopWelcomePanel", "UpdateLimitedProductGauge");
    };
    return true;
}();

void ShopWelcomeScreen::Show() {
    BenchScreen::Show();
    StartTask(Load());
}
Task ShopWelcomeScreen::Load() { co_await ServerFunction::IAP().ReloadProducts(); }

// --- What is offered

// Without `sold`, the product is the next one: it can't be bought yet.
static void ShowAdvertisement(Ref<Image> image, const std::string& product, const SHOP::ShopItem* sold = nullptr) {
    image->node->SetActive(!product.empty());
    if (product.empty()) return;
    auto say = [&](const char* text, const std::string& words) { image->node->Find(text)->Get<Text>()->text = words; };
    image->sprite = Sprites::Find("iapassetbundle", product);
    std::string name = Localization::Localize(product);
    say("Name", sold ? name : Format(Localization::Localize("Next: {0}"), name));
    if (sold) {
        say("Words", sold->Contents());
        say("Price", PriceOf(ToMallData(*sold)));
    }
}

void ShopWelcomeScreen::ShowAdvertisements() {
    advertisementButtonImage->node->Parent()->SetActive(!Shop::curStepUpProductName.empty());
    advertisementButtonBuffImage->node->Parent()->SetActive(!Shop::curStepUpBuffProductName.empty());
    ShowAdvertisement(advertisementButtonImage, Shop::curStepUpProductName, &Shop::stepUpProduct);
    ShowAdvertisement(nextAdvertisementImage, Shop::nextStepUpProductName);
    ShowAdvertisement(advertisementButtonBuffImage, Shop::curStepUpBuffProductName, &Shop::stepUpBuffProduct);
    ShowAdvertisement(nextAdvertisementBuffImage, Shop::nextStepUpBuffProductName);
}

void ShopWelcomeScreen::Redraw() {
    ShowAdvertisements();
    specialDiaProductButton->node->SetActive(
        std::ranges::any_of(Shop::GemVIPItemList, [](auto& product) { return product.possibleBuy; }));
    UpdateLimitedProductGauge();

    auto* set = Recommended();
    costume->SetActive(set);
    const bool areCostumesLoaded = !Shop::RenewCostumeList.empty();
    if (areCostumesLoaded) {
        constexpr float withCostume = 1200, withoutCostume = 800;
        Ref<Node> window = costume->Parent();
        window->SetSize({set ? withCostume : withoutCostume, window->Size().y});
    }
    if (!set || shownCostumeId == set->ProdId) return;
    shownCostumeId = set->ProdId;
    ShowCostume(*set);
}

void ShopWelcomeScreen::ShowCostume(const SHOP::CostumeItem& set) {
    bool isWoman = GameInformation::CharacterPlayer;
    swordsmanMale->node->SetActive(!isWoman);
    swordsmanFeMale->node->SetActive(isWoman);
    CostumeMenu menu = CostumeMenu::Set;  // unless it is a single part
    for (auto alone :
         {CostumeMenu::Hair, CostumeMenu::Shirt, CostumeMenu::Pants, CostumeMenu::Weapon, CostumeMenu::Back})
        if (IsSoldInMenu(alone, set)) menu = alone;
    Outfit look = OutfitWithoutCostumes();
    AddProductToOutfit(look, set, menu);
    look.Wear(isWoman ? swordsmanFeMale : swordsmanMale);
    RecommandCostumeNameText->text = Localization::Localize(CostumPreview::ProductNameKey(set, menu, look));
    RecommandCostumePriceText->text = Format("{0} {1:n0}", GameManager::ReturnMoneyCode(), set.ProdPrice);
    RecommandCostumeOptionText->text = CostumPreview::Options(set);
}

const SHOP::CostumeItem* ShopWelcomeScreen::Recommended() const {
    for (auto& set : Shop::RenewCostumeList)
        if (set.IsRecommand && !set.IsExist) return &set;
    return nullptr;
}

void ShopWelcomeScreen::UpdateLimitedProductGauge() {
    auto* product = GameDictionary::FindEquipment(GameInformation::curLimitedProductItemId);
    limitedProduct->SetActive(product);
    constexpr float widthBesideIt = 240, widthOfCards = 360;
    for (auto& button : limitedProduct->Parent()->GetAllInChildren<Button>(true))
        button->node->SetSize({product ? widthBesideIt : widthOfCards, button->node->Size().y});
    if (!product) return;
    limitedProductGauge->SetFillAmount(float(GameInformation::curLimitedProductPercent) / 100);
    limitedProductText->text =
        Format("{0}\n{1} : {2}", Localization::Localize(product->Equipment_Name),
               Localization::Localize("Remaining count"), GameInformation::remainLimitedProductCount);
    limitedProductRewardText->text = "X " + std::to_string(GameInformation::limitedProductRewardCount);
    limitedProductIcon->sprite = PictureOf({.slotIconName = product->Equipment_Name});
    fullGaugeEffect->SetActive(GameInformation::curLimitedProductPercent >= 100);
}
void ShowDescriptionPanel::OnDown(Pointer&) {
    bool isFirst = node->name.find("Des1") != node->name.npos;
    descriptionObj->GetInChildren<Text>(true)->text =
        Localization::Localize(isFirst ? "secret marble explain_1" : "secret marble explain_2");
    descriptionObj->SetActive(true);
}

// --- Buttons

static void OpenMall(const char* shelf) {
    auto screens = UIScreenManager::Instance();
    SoundManager::PlayButtonTapSFX();
    screens->Show("ItemMallPanel");
    if (shelf) screens->CallScreen("ItemMallPanel", shelf);
}
void ShopWelcomeScreen::OnResourcesButtonClick() { OpenMall("OnStaminaButtonClick"); }
void ShopWelcomeScreen::OnMiscellaneousButtonClick() { OpenMall(nullptr); }

void ShopWelcomeScreen::Buy(const std::string& product) {
    if (busy || product.empty()) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(RequestPurchase(product)));
}
Task ShopWelcomeScreen::RequestPurchase(std::string product) { co_await Store::Buy(product); }
void ShopWelcomeScreen::OnAdvertisingButtonClick() { Buy(Shop::curStepUpProductID); }
void ShopWelcomeScreen::OnAdvertisingBuffButtonClick() { Buy(Shop::curStepUpBuffProductID); }
void ShopWelcomeScreen::OnClickBuyRecommandProduct() {
    if (auto* set = Recommended()) Buy(set->ProdId);
}
void ShopWelcomeScreen::OnClickRecommandPreviewAttribute() {
    RecommandProdAttributeWindow->SetActive(!RecommandProdAttributeWindow->IsActiveIgnoringParents());
}
void ShopWelcomeScreen::OnShowEtcBuyDiamond() {
    SoundManager::PlayButtonTapSFX();
    if (Shop::GemVIPItemList.empty())
        return void(DynamicErrorScreen::Say("There are no products available for purchase."));
    UIScreenManager::Instance()->Show("ShopDiaBuyPanel");
}
void ShopWelcomeScreen::OnSpecialProducts() {
    SoundManager::PlayButtonTapSFX();
    UIScreenManager::Instance()->Show("SpecialProductScreen");
}
