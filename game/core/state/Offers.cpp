#include "game/core/state/Offers.h"

#include "engine/data/Json.h"
#include "game/core/state/Stats.h"

namespace GameInformation {

void ReadLevelOffers(const JSONNode& list) {
    adLevelPopUpList.clear();
    for (int i = 0; i < list.Count(); i++) {
        JSONNode entry = list[i];
        adLevelPopUpList.Add({entry["popUpmaxLevel"].AsInt(), entry["popUpminLevel"].AsInt(), entry["ID"].AsText(),
                              entry["PossBuyCount"].AsInt(), entry["buyCount"].AsInt()});
    }
}

void AdPopUpLevelCheck() {
    auto offer = std::ranges::find_if(adLevelPopUpList, [](auto& one) {
        return PlayerLevel >= one.popUpminLevel && PlayerLevel <= one.popUpmaxLevel;
    });
    bool isFirstPackage = offer == adLevelPopUpList.begin();
    if (!isFirstPackage) {  // that of the levels before ends
        adLevelEvent = buyCount = possBuyCount = 0;
        adLevelEvnetId = "null";
    }
    constexpr int levelWithoutOffers = 300;
    if (offer == adLevelPopUpList.end() || PlayerLevel >= levelWithoutOffers) return;
    int tier = offer->popUpminLevel / 5 - 1;
    if (adLevelEvent == tier) return;  // it is offered already
    // From level 85 on, a tier is wider than five levels.
    if (PlayerLevel > 84) tier = 16;
    if (PlayerLevel > 104) tier = 17;
    if (PlayerLevel > 119) tier = 18;
    adLevelEvent = tier;
    buyCount = offer->buyCount;
    possBuyCount = offer->PossBuyCount;
    adLevelEvnetId = offer->ID;
}

}  // namespace GameInformation
