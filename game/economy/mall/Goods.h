// Draws one product in a list, both in the mall and on the panels with packages:
//
//   rows->Show(products, [this](ListRow& row, const ItemMallData& one) {
//       DrawGood(row, one);
//       row.OnTap("", [this, one] { Choose(one); });
//   });
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/records/ItemMallData.h"

class ListRow;

void DrawGood(ListRow& row, const ItemMallData& product);
ItemMallData ToMallData(const SHOP::ShopItem& product);  // converts a product that is sold for money
std::string About(const SHOP::ShopItem& product);        // its description and what is in it
std::string TitleOf(const ItemMallData& product);
std::string PriceOf(const ItemMallData& product, int count = 1);  // with its currency
Sprite PictureOf(const ItemMallData& product);
