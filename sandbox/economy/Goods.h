// Everything that can be bought or exchanged, on shelves. Each room puts its own there, in its own file:
//
//   static const bool sold = Goods::Add({{Good::Merchant, 7, {Clears(.1)}, {{mediumPotion}}}});
//
//   SCRIPT("Merchant/Buy", "Buy") {
//       Deal deal(call);
//       Sale sale = Goods::Buy(deal, Good::Merchant, call.Number("id"), call.Number("count"));
//       deal.Open(sale);  // or by letter
//       deal.Tell();
//   }
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct Sale : Parcel {
    int won = 0;  // tries that succeeded
};

struct Good {
    enum Shelf { Mall, Draws, Merchant, Exchanges } shelf;
    int id;  // with two alike on a shelf the world does not start
    std::vector<Amount> costs, gives;
    int maxPerDay = 0, tab = 0;  // 0 a day: as many as one likes
    double chance = 1;
    std::string title, icon, text;
    bool best = false;
    void (*more)(Deal& deal, Sale& sale) = nullptr;  // draws, or uses up what lies in no stack; also with none won
};

struct Goods {
    static bool Add(std::vector<Good> goods);
    static bool Add(std::vector<Good> (*rows)());  // of a table: read once the world runs and can tell what is wrong
    static const std::vector<Good>& On(Good::Shelf shelf);
    static const Good* Find(Good::Shelf shelf, int id);
    static void Check();  // fails if a row cannot be sold as it stands

    // Checks, and takes the whole price times `share`. What it brings is the caller's to give, and to tell.
    static Sale Buy(Deal& deal, Good::Shelf shelf, int id, int count = 1, double priceFactor = 1);
    static std::int64_t Price(const Amount& each, const Character& buyer, int count = 1, double priceFactor = 1);
    static int LeftToday(Deal& deal, const Good& good);
    static constexpr int soldOut = -410, badRequest = -10;
};

}  // namespace sandbox
