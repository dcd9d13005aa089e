#include "sandbox/economy/Goods.h"

#include <cmath>
#include <map>

#include "engine/core/Base.h"
#include "sandbox/flow/Stats.h"

namespace sandbox {

namespace {
struct Rows {
    std::vector<Good> (*read)();  // null: the rows are in `goods`
    std::vector<Good> goods;
};
}  // namespace
static std::vector<Rows>& AddedRows() {
    static std::vector<Rows> all;
    return all;
}
bool Goods::Add(std::vector<Good> goods) {
    AddedRows().push_back({nullptr, std::move(goods)});
    return true;
}
bool Goods::Add(std::vector<Good> (*rows)()) {
    AddedRows().push_back({rows, {}});
    return true;
}

static std::string ShelfAndId(const Good& good) {
    constexpr const char* shelves[] = {"mall", "draws", "merchant", "exchanges"};
    return std::string(shelves[good.shelf]) + "/" + std::to_string(good.id);
}

static void CheckAmounts(const Good& good, const std::vector<Amount>& amounts) {
    for (auto& amount : amounts)
        if (amount.Name().empty() || amount.count < 1)
            engine::Fail(ShelfAndId(good) + " names " + std::to_string(amount.count) + " of " +
                         std::to_string(amount.kind) + ", which the catalogue doesn't know");
}

using Shelves = std::map<Good::Shelf, std::vector<Good>>;
static Shelves Read() {
    Shelves all;
    for (auto& rows : AddedRows())
        for (auto& good : rows.read ? rows.read() : rows.goods) {
            auto& shelf = all[good.shelf];
            if (std::ranges::find(shelf, good.id, &Good::id) != shelf.end())
                engine::Fail("two goods are called " + ShelfAndId(good));
            CheckAmounts(good, good.costs);
            CheckAmounts(good, good.gives);
            shelf.push_back(good);
        }
    return all;
}
static const Shelves& All() {
    static const Shelves all = Read();
    return all;
}
void Goods::Check() { All(); }

const std::vector<Good>& Goods::On(Good::Shelf shelf) {
    static const std::vector<Good> none;
    auto found = All().find(shelf);
    return found == All().end() ? none : found->second;
}
const Good* Goods::Find(Good::Shelf shelf, int id) {
    auto& goods = On(shelf);
    auto good = std::ranges::find(goods, id, &Good::id);
    return good == goods.end() ? nullptr : &*good;
}

static std::string CounterOfToday(const Good& good) { return "today/bought/" + ShelfAndId(good); }
int Goods::CountLeftToday(Deal& deal, const Good& good) {
    return std::max(0, good.maxPerDay - deal.counters[CounterOfToday(good)]);
}

std::int64_t Goods::Price(const Amount& each, const Character& buyer, int count, double priceFactor) {
    return std::llround(double(each.For(buyer).count) * count * priceFactor);
}

static void TakeStamina(Character& from, std::int64_t count) {
    constexpr int staminaLack = -45;
    RegenerateStamina(from);
    if (from.stamina < count) throw Refusal{staminaLack};
    from.stamina -= int(count);
}
static void TakeEventItems(Character& from, std::int64_t count) {
    constexpr int eventItemLack = -160;
    if (from.eventItems < count) throw Refusal{eventItemLack};
    from.eventItems -= int(count);
}
// Takes the price, which is to be paid in money or things of this kind, or refuses.
static void TakePrice(Deal& deal, const Amount& cost, std::int64_t price) {
    bool isGold = cost.kind == Gold || cost.kind == TenthClears;  // a price in clears was turned into gold
    if (isGold) return deal.Pay(price);
    if (cost.kind == Gems) return deal.PayDiamonds(int(price));
    if (cost.kind == Stamina) return TakeStamina(deal.character, price);
    if (cost.kind == EventItems) return TakeEventItems(deal.character, price);
    deal.Use(cost.kind, int(price));
    deal.Changed(cost.Bag());
}
static int CountSuccesses(Deal& deal, double chance, int tries) {
    int successes = 0;
    for (int i = 0; i < tries; i++)
        if (deal.Luck(chance)) successes++;
    return successes;
}

Sale Goods::Buy(Deal& deal, Good::Shelf shelf, int id, int count, double priceFactor) {
    constexpr int maxCount = 10'000;
    const Good* good = Find(shelf, id);
    if (!good || count < 1 || count > maxCount) throw Refusal{badRequest};
    if (good->maxPerDay && CountLeftToday(deal, *good) < count) throw Refusal{soldOut};
    for (auto& cost : good->costs) TakePrice(deal, cost, Price(cost, deal.character, count, priceFactor));
    if (good->maxPerDay) deal.counters[CounterOfToday(*good)] += count;
    Sale sale;
    sale.won = CountSuccesses(deal, good->chance, count);
    for (auto& one : good->gives) {
        Amount all = one.For(deal.character);  // rounds what a single one brings, because the shop shows that number
        all.count *= sale.won;
        if (all.count) sale.amounts.push_back(all);
    }
    if (good->onBought) good->onBought(deal, sale);
    return sale;
}

}  // namespace sandbox
