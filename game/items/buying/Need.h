// What smithing costs, and buying what is missing for it.
#pragma once
#include "game/core/Game.h"

struct Need {
    int material = 0, count = 0;  // how many are missing
    std::string words{};          // what it is good for
    std::string Name() const;
    int ShopProductId() const;  // what the shop sells it as, where it is cheapest; 0: it doesn't
};
// Asks, buys and calls `bought`, also when the asker is gone.
void OfferMissingMaterials(List<Need> needs, std::function<void()> onBought);

// What costs much at one tap is asked first: "Weapon draw x5. Pay 5,000,000 gold?"
void AskToPay(const std::string& purchase, std::int64_t price, std::string_view currency,
              std::function<void()> onAgreed);

struct OfferPage {
    std::string title, comment;
    List<Need> needs;
};
// The same with a choice: as many of each as the player likes. `own` is the page that is open first.
void OfferMaterials(List<OfferPage> pages, int firstPage = 0, std::function<void(int page)> onBought = {});

TaskOf<bool> BuyMissingMaterials(List<Need> needs);  // false: not bought, and the player knows why
int TotalCountOf(const List<Need>& needs);           // all that is missing
int PriceOf(const List<Need>& needs);                // in diamonds, with what is off for many
float DiscountOf(const List<Need>& needs);           // a share

// An answer may name a product that goes with what was done. Empty: it names none.
void OfferProduct(const std::string& picture, const std::string& product);

std::int64_t PriceWithSmithSkill(double basePrice);  // in gold: 4 % less for each level of the skill
enum SmithSkill { Improving = 105, Fusing };
double ChanceWithSmithSkill(SmithSkill skill, double baseChance);  // a fiftieth better for each level of it
