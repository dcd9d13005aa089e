// Buying materials that are missing for work at the smith, and the smith's prices and chances.
#pragma once
#include "game/core/Game.h"

struct Need {
    int material = 0, count = 0;  // the material's id, and how many are missing
    std::string words{};          // tells the player what the material is good for
    std::string Name() const;
    int ShopProductId() const;  // 0: not for sale
};
// Asks the player, buys the materials, and then calls `onBought`, even if the panel that asked has closed.
void OfferMissingMaterials(List<Need> needs, std::function<void()> onBought);

// Asks before an expensive purchase: "Weapon draw x5. Pay 5,000,000 gold?"
void AskToPay(const std::string& purchase, std::int64_t price, std::string_view currency,
              std::function<void()> onAgreed);

struct MaterialOfferPage {
    std::string title, comment;
    List<Need> needs;
};
// Opens a panel where the player buys as many of each material as he likes. It begins with the page `firstPage`.
void OfferMaterials(List<MaterialOfferPage> pages, int firstPage = 0, std::function<void(int page)> onBought = {});

TaskOf<bool> BuyMissingMaterials(List<Need> needs);  // false: not bought, and the player knows why
int TotalCountOf(const List<Need>& needs);           // how many are missing altogether
int PriceOf(const List<Need>& needs);                // in diamonds, with the discount
float DiscountOf(const List<Need>& needs);           // the discount for buying many at once: 0.1 is 10 %

// Advertises a product that the server has named in its answer. An empty `product` does nothing.
void OfferProduct(const std::string& picture, const std::string& product);

std::int64_t PriceWithSmithSkill(double basePrice);  // in gold: 4 % less for each level of the skill
enum SmithSkill { Improving = 105, Fusing };
double ChanceWithSmithSkill(SmithSkill skill, double baseChance);  // 2 % likelier for each level of the skill
