// What waits for a character in the shops: draws, the raid market, and gifts for charging, spending and new levels.
#include "sandbox/economy/Offers.h"

#include <ctime>

#include "sandbox/flow/Counters.h"
#include "sandbox/flow/Entry.h"
#include "sandbox/items/Belongings.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int gold = 309, diamonds = 731, garnet = 831, demonsHorn = 846, golemFragment = 847, argosHorn = 574;

static int CountOf(const std::vector<Owned>& things, int kind) {
    int count = 0;
    for (auto& thing : things) count += thing.kind == kind ? thing.count : 0;
    return count;
}

// --- Draws: who draws often gets better ones

ENTRY_PART {
    struct Price {
        int id, amount, currency, count;
    };
    struct Draw {
        int type;
        const char *title, *icon;
        Price prices[2];
    };
    constexpr Draw draws[] = {
        {1, "Equipment draw", "Lottery_Equipment", {{1, 20000, gold, 1}, {2, 300, diamonds, 10}}},
        {3, "Companion draw", "Lottery_Companion", {{3, 50, diamonds, 1}, {4, 450, diamonds, 10}}},
        {6, "Accessory draw", "Lottery_Accessory", {{5, 40000, gold, 1}, {6, 400, diamonds, 10}}}};
    constexpr int drawsALevel = 50, levels = 5;
    Counters counters = Counters::Of(call.store, character);
    for (auto& draw : draws) {
        int drawn = counters["draw/" + std::to_string(draw.type)], level = drawn / drawsALevel;
        Json row;
        row["item_Type"] = draw.type, row["title"] = draw.title, row["icon"] = draw.icon;
        row["level"] = level < levels ? level + 1 : 0, row["curCnt"] = drawn % drawsALevel;
        row["maxCnt"] = drawsALevel;
        for (auto& price : draw.prices) {
            Json one;
            one["itemID"] = price.id, one["amount"] = price.amount, one["needItem"] = price.currency;
            one["cnt"] = price.count, one["ticketCount"] = 0;
            row["list"].Add(std::move(one));
        }
        call.answer["gachaLevel"].Add(std::move(row));
    }
}

// --- The raid market

static Json TellRaidMarket(ScriptCall& call, const Character& character) {
    struct Product {
        int type, id, price, currency, most;
        const char *name, *description, *icon;
    };
    constexpr Product products[] = {
        {1, 1, 20, garnet, -1, "Bag of Gold", "10,000 gold.", "Gold 02c"},
        {2, 2, 15, garnet, 10, "Moon Stone", "Opens a socket.", "Moon Stone"},
        {2, 3, 30, garnet, 5, "Sun Stone", "Opens a strong socket.", "Sun Stone"},
        {3, 4, 40, garnet, 1, "Blessed gold potion", "More gold for an hour.", "buff_gold"},
        {4, 5, 12, demonsHorn, 1, "Demon Sword", "Cut from a demon's horn.", "Demon Sword"},
        {4, 6, 12, golemFragment, 1, "Golem Shirt", "Heavier than it looks.", "Golem Shirt"},
        {5, 7, 50, garnet, 3, "Argos Horn", "Calls for a great blade.", "Argos Horn"}};
    constexpr int saleDays = 7, daySeconds = 86400;
    Counters counters = Counters::Of(call.store, character);
    Belongings belongings = Belongings::Of(call.store, character);
    auto date = [](std::time_t time) {
        char text[32];
        std::strftime(text, sizeof text, "%Y-%m-%d 00:00:00", std::localtime(&time));
        return std::string(text);
    };
    Json market = Json::Object();
    std::time_t now = std::time(nullptr), open = now - now / daySeconds % saleDays * daySeconds;
    market["openDate"] = date(open), market["closeDate"] = date(open + saleDays * daySeconds);
    market["retCode"] = 1, market["itemInfo"] = Json::Array();
    for (int currency : {garnet, demonsHorn, golemFragment, argosHorn}) {
        Json balance;
        balance["Equipment_ID"] = currency, balance["Item_Count"] = CountOf(belongings.materials, currency);
        market["itemInfo"].Add(std::move(balance));
    }
    for (auto& product : products) {
        int bought = counters["raid market/" + std::to_string(product.id)];
        Json row;
        row["type"] = product.type, row["id"] = product.id, row["price"] = product.price;
        row["itemName"] = product.name, row["itemDesc"] = product.description, row["iconName"] = product.icon;
        row["buyCount"] = bought, row["maxCount"] = product.most, row["needItem"] = product.currency;
        row["buyPossible"] = product.most < 0 || bought < product.most ? 1 : 0;
        market["list"].Add(std::move(row));
    }
    return market;
}
ENTRY_PART { call.answer["bossRaidMarket"] = TellRaidMarket(call, character); }
SCRIPT("BossRaid/bossRaidMarketList", "bossRaidMarket") {
    call.answer = TellRaidMarket(call, Players::Playing(call, Players::Of(call)));
}

// --- Gifts for charging, spending diamonds and new levels

struct Gift {
    int threshold, item, type;
    const char* name;
    int amount;
};
constexpr int diamond = 0, potion = 4, material = 5, goldOrAccessory = 6;
constexpr Gift charged[] = {{100, gold, goldOrAccessory, "Gold", 50000}, {500, 601, material, "Moon Stone", 20}},
               spent[] = {{100, 254, potion, "Medium HP Potion", 20}, {1000, 602, material, "Sun Stone", 20}},
               levels[] = {{5, gold, goldOrAccessory, "Gold", 5000},
                           {10, diamonds, diamond, "Gem", 50},
                           {20, 601, material, "Moon Stone", 10},
                           {30, diamonds, diamond, "Gem", 100}};

static std::string GiftKey(const char* list, int number) {
    return "gift/" + std::string(list) + "/" + std::to_string(number);
}

Json PointCheck(Counters& counters, const Character& character) {
    auto waits = [&](const char* list, auto& gifts, int reached) {
        for (int i = 0; i < int(std::size(gifts)); i++)
            if (reached >= gifts[i].threshold && !counters[GiftKey(list, i + 1)]) return 1;
        return 0;
    };
    Json check;
    check["first"] = counters["charged"] && !counters["gift/first"] ? 1 : 0;
    check["iap"] = waits("pointList", charged, counters["charged"]);
    check["dia"] = waits("gemList", spent, counters["gems used"]);
    check["level"] = waits("levelList", levels, character.level);
    return check;
}

ENTRY_PART {
    Counters counters = Counters::Of(call.store, character);
    Json point;
    auto tell = [&](const char* list, const char* threshold, auto& gifts) {
        for (int i = 0; i < int(std::size(gifts)); i++) {
            Json row, item;
            item["itemID"] = gifts[i].item, item["itemType"] = gifts[i].type, item["itemName"] = gifts[i].name;
            item["itemAmount"] = gifts[i].amount, item["starGrade"] = 1, item["comment"] = gifts[i].name;
            row[threshold] = gifts[i].threshold;
            row["check"] = counters[GiftKey(list, i + 1)];
            row["items"].Add(std::move(item));
            point[list].Add(std::move(row));
        }
    };
    point["retCode"] = 0;  // the lists come with 0 only
    point["rewardTotalCheck"] = 0, point["total_price"] = counters["charged"], point["point"] = counters["charged"];
    point["level"] = character.level, point["first_rewardCheck"] = counters["gift/first"];
    point["used_Gem"] = counters["gems used"];
    tell("pointList", "point", charged), tell("gemList", "useGem", spent), tell("levelList", "level", levels);
    for (auto& piece : Catalogue::Pieces()) {
        constexpr int firstOfIron = 41, lastOfIron = 45;
        if (piece.id < firstOfIron || piece.id > lastOfIron) continue;
        Json first;
        first["Equipment_Type_ID"] = piece.place, first["stat1"] = piece.strength;
        first["stat2"] = piece.strength * 1.4;
        point["firstList"].Add(std::move(first));
    }
    call.answer["getPoint"] = std::move(point);
}

}  // namespace sandbox
