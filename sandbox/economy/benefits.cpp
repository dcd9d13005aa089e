#include "sandbox/economy/Benefits.h"

#include "sandbox/flow/Entry.h"
#include "sandbox/items/Catalogue.h"

namespace sandbox {

constexpr int gold = 309, diamonds = 731;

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
