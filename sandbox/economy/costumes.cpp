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
    static const ForMoney all[] = {{"festival.set", 12000, false, true, {1101, 1102}},
                                   {"harvest.set", 14000, false, false, {1101, 1102, 1103}},
                                   {"captain.set", 18000, false, true, {1111, 1112, 1113, 1114}},
                                   {"swan.set", 15000, true, false, {875, 876}},
                                   {"raven.set", 15000, false, false, {933, 934}},
                                   {"festival.shirt", 7000, true, false, {1101}},
                                   {"captain.shirt", 8000, false, false, {1111}},
                                   {"swan.shirt", 9000, false, false, {875}},
                                   {"festival.pants", 6000, false, false, {1102}},
                                   {"captain.pants", 7000, false, false, {1112}},
                                   {"harvest.hair", 5000, false, true, {1103}},
                                   {"captain.hair", 5000, false, false, {1113}},
                                   {"oar.weapon", 6000, false, false, {1114}},
                                   {"butterfly.back", 9000, false, true, {1104}}};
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
