// Everything that can be bought or exchanged, sorted by shelves. Each feature adds its own goods, in its own file:
//
//   static const bool goodsRegistered = Goods::Add({{Good::Merchant, 7, {Clears(.1)}, {{mediumPotion}}}});
//
//   SCRIPT("Merchant/Buy", "Buy") {
//       Deal deal(call);
//       Sale sale = Goods::Buy(deal, Good::Merchant, call.Number("id"), call.Number("count"));
//       deal.GiveAll(sale);  // or send it by letter
//       deal.SaveAndAnswer();
//   }
#pragma once
#include "sandbox/items/Deal.h"

namespace sandbox {

struct Sale : Parcel {
    int won = 0;  // how many of the bought goods succeeded; those with a `chance` can fail
};

struct Good {
    enum Shelf { Mall, Draws, Merchant, Exchanges } shelf;
    int id;  // unique on its shelf; otherwise the server does not start
    std::vector<Amount> costs, gives;
    int maxPerDay = 0, tab = 0;  // maxPerDay 0: no limit; tab: of the mall, 0 if the mall does not list it
    double chance = 1;
    std::string title, icon, text;
    bool isBestValue = false;  // the mall's list marks it so
    // Does what `gives` cannot express, such as draws, or using up things that do not stack. It is called even if no
    // try succeeded. Null: there is nothing more to do.
    void (*onBought)(Deal& deal, Sale& sale) = nullptr;
};

struct Goods {
    static bool Add(std::vector<Good> goods);
    // Adds the goods of a table. `rows` is called when the server starts, so that errors in the table are reported
    // then.
    static bool Add(std::vector<Good> (*rows)());
    static const std::vector<Good>& On(Good::Shelf shelf);
    static const Good* Find(Good::Shelf shelf, int id);
    static void Check();  // throws if a good names an unknown thing, or has another one's id

    // Takes the price, multiplied by `priceFactor`, or refuses. The caller must give what the sale brings, and answer.
    static Sale Buy(Deal& deal, Good::Shelf shelf, int id, int count = 1, double priceFactor = 1);
    static std::int64_t Price(const Amount& each, const Character& buyer, int count = 1, double priceFactor = 1);
    static int CountLeftToday(Deal& deal, const Good& good);
    static constexpr int soldOut = -410, badRequest = -10;
};

}  // namespace sandbox
