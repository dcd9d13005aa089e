// Everything that can be bought or exchanged, sorted by shelves. Each feature adds its own goods, in its own file:
//
//   static const bool sold = Goods::Add({{Good::Merchant, 7, {Clears(.1)}, {{mediumPotion}}}});
//
//   SCRIPT("Merchant/Buy", "Buy") {
//       Deal deal(call);
//       Sale sale = Goods::Buy(deal, Good::Merchant, call.Number("id"), call.Number("count"));
//       deal.Open(sale);  // or send it by letter
//       deal.SaveAndAnswer();
//   }
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct Sale : Parcel {
    int won = 0;  // tries that succeeded
};

struct Good {
    enum Shelf { Mall, Draws, Merchant, Exchanges } shelf;
    int id;  // unique on its shelf; otherwise the server does not start
    std::vector<Amount> costs, gives;
    int maxPerDay = 0, tab = 0;  // maxPerDay 0: no limit; tab: of the mall, 0 if the mall does not list it
    double chance = 1;
    std::string title, icon, text;
    bool best = false;
    // makes draws, or uses up things that do not stack; called even if no try succeeded
    void (*more)(Deal& deal, Sale& sale) = nullptr;
};

struct Goods {
    static bool Add(std::vector<Good> goods);
    // rows of a table; they are read when the server starts, so that errors are reported then
    static bool Add(std::vector<Good> (*rows)());
    static const std::vector<Good>& On(Good::Shelf shelf);
    static const Good* Find(Good::Shelf shelf, int id);
    static void Check();  // fails if a row names an unknown thing, or has the id of another one

    // Takes the price, multiplied by `priceFactor`, or refuses. The caller must give what the sale brings, and answer.
    static Sale Buy(Deal& deal, Good::Shelf shelf, int id, int count = 1, double priceFactor = 1);
    static std::int64_t Price(const Amount& each, const Character& buyer, int count = 1, double priceFactor = 1);
    static int CountLeftToday(Deal& deal, const Good& good);
    static constexpr int soldOut = -410, badRequest = -10;
};

}  // namespace sandbox
