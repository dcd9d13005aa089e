#include "game/economy/offers/OptionStoneAdPopUpScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"

FIELDS(OptionStoneAdPopUpScreen, BenchScreen, HeaderImage, HeaderText, TopText, MiddleText, onePriceText,
       bundlePriceText, onePrice, bundlePrice, undiscountedPrice, PickButtonParent)
CALLS(OptionStoneAdPopUpScreen, OnClickPickStoneOption, OnClickBuyStone)

constexpr int bundle = 5;
struct StoneOffer {
    const char *name, *question, *advice, *about;
    // `product`: the number of the single stone; the bundle's number is one higher
    int price, undiscountedBundlePrice, bundlePrice, product;
};
static constexpr StoneOffer stones[] = {
    {"Additional Stone", "Want to get a new option?", "Try using additional stones.",
     "Additional stones can be added with third and fourth options for tier items.", 80, 400, 340, 6},
    {"Restructure Stone", "Don't you like the option?", "Try using a reconstructed stone.",
     "Stones in reconstruction can randomly change options for tier items.", 60, 300, 250, 8},
    {"Alteration Stone", "Don't you like the figure for the option?", "Try using the stone of change.",
     "The stone of change changes the number of options at random.", 45, 225, 190, 10},
    {"Growing Stone", "Would you like to make the options stronger?", "Try using the stone of growth.",
     "The stone of growth raises the level of options.", 40, 200, 175, 12}};

void OptionStoneAdPopUpScreen::OnClickPickStoneOption(int kind) {
    if (busy || kind < 0 || kind >= int(std::size(stones))) return;
    SoundManager::PlayButtonTapSFX();
    PurchaseType = kind;
    needsRedraw = true;
}

// The first line of such a text, "Buy 5". The lines below it say the prices, which the buttons show beside a diamond.
static std::string CountText(const char* key, int count) {
    std::string words = Format(Localization::Localize(key), count, "", "");
    return words.substr(0, words.find('\n'));
}

void OptionStoneAdPopUpScreen::Redraw() {
    auto& stone = stones[PurchaseType];
    MarkChosenButton(PickButtonParent, PurchaseType);
    HeaderImage->sprite = Sprites::Find("materialbundle", stone.name);
    HeaderText->text = Localization::Localize(stone.name);
    TopText->text = Localization::Localize(stone.question) + "\n" + Localization::Localize(stone.advice);
    MiddleText->text = Localization::Localize(stone.about);
    onePriceText->text = CountText("{0} purchases\\n{1} diamonds", 1);
    bundlePriceText->text = CountText("Buy {0} bundles\\n{1} diamonds\\n{2} diamonds", bundle);
    onePrice->text = std::to_string(stone.price);
    bundlePrice->text = std::to_string(stone.bundlePrice);
    undiscountedPrice->text = std::to_string(stone.undiscountedBundlePrice);
}

void OptionStoneAdPopUpScreen::OnClickBuyStone(int count) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    int singleStone = stones[PurchaseType].product, bundleOfThem = singleStone + 1;  // numbers of products
    StartTask(Work(Buy(count == bundle ? bundleOfThem : singleStone)));
}
Task OptionStoneAdPopUpScreen::Buy(int product) {
    bool bought = bool(co_await ServerFunction::Shop().BuyItemNoItemMall(product, 1));
    ActiveScreen::OnBack();
    if (!bought) co_return;
    SoundManager::PlaySFX("BuySell");
    DynamicErrorScreen::Say("Purchase completed.");
}
