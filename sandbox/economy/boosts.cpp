// Hours of more gold or experience, for diamonds.
#include "sandbox/battle/Buffs.h"
#include "sandbox/economy/Benefits.h"
#include "sandbox/items/Deal.h"

namespace sandbox {

SCRIPT("ItemMall_SP/Shop/SpecialProductBuy", "SpecialProductBuy") {
    constexpr int badRequest = -10, alreadyActive = -679, price = 1000;
    constexpr double seconds = 8 * 3600;
    // each buff, and another one with the same effect that excludes it
    constexpr int boosts[][2] = {{705, 703}, {706, 704}};
    Deal deal(call);
    int number = call.Number("buff_id");
    if (number < 1 || number > int(std::size(boosts))) call.Refuse(badRequest);
    auto& [buff, other] = boosts[number - 1];
    if (Buffs::Runs(call.store, deal.character, buff) || Buffs::Runs(call.store, deal.character, other))
        call.Refuse(alreadyActive);
    deal.PayDiamonds(price);
    Buffs::Give(call.store, deal.character, buff, seconds);
    deal.SaveAndAnswer();
    call.answer["Gem"] = deal.character.gems;
    call.answer["BuffDataId"] = buff;
    call.answer["RemainSecond"] = seconds;
    call.answer["pointCheck"] = ClaimableGiftsToJson(deal.counters, deal.character);
}

}  // namespace sandbox
