// The costumes that are sold for money. Nobody can pay here, so the account has some of them from the beginning.
#include "sandbox/items/Catalogue.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

struct ForMoney {
    const char* id;
    int price;
    bool isOwned, isRecommended;
    std::vector<int> kinds;  // of the catalogue's costumes
};

SCRIPT("ItemMall_SP/Shop/renew_ItemMall_IAP_Pack", "ItemMall_IAP_Pack") {
    static const ForMoney all[] = {{"festival.set", 12, false, true, {1101, 1102}},
                                   {"angel.set", 14, false, false, {932, 1104}},
                                   {"captain.set", 18, false, true, {1111, 1112, 1113, 1114}},
                                   {"swan.set", 15, true, false, {875, 876}},
                                   {"raven.set", 15, false, false, {933, 934}},
                                   {"festival.shirt", 7, true, false, {1101}},
                                   {"captain.shirt", 8, false, false, {1111}},
                                   {"swan.shirt", 9, false, false, {875}},
                                   {"festival.pants", 6, false, false, {1102}},
                                   {"captain.pants", 7, false, false, {1112}},
                                   {"harvest.hair", 5, false, true, {1103}},
                                   {"captain.hair", 5, false, false, {1113}},
                                   {"oar.weapon", 6, false, false, {1114}},
                                   {"butterfly.back", 9, false, true, {1104}}};
    call.answer["costumeList"] = Json::Array();
    for (auto& product : all) {
        Json row;
        row["id"] = std::string("kelvarune.") + product.id, row["price"] = product.price;
        row["buyCount"] = product.isOwned ? 1 : 0, row["recommand"] = product.isRecommended ? 1 : 0;
        for (int id : product.kinds) {
            auto& kind = *Catalogue::Find(Catalogue::Costumes(), id);
            Json part, option;
            constexpr int defense = 22, defenseHere = 12;
            option["type"] = kind.bonus == defense ? defenseHere : kind.bonus, option["value"] = kind.amount / 100.;
            part["parts"] = kind.place, part["name"] = kind.name;
            part["option"].Add(std::move(option));
            row["item"].Add(std::move(part));
        }
        call.answer["costumeList"].Add(std::move(row));
    }
}

}  // namespace sandbox
