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
    for (auto& offer : adLevelPopUpList) {
        if (PlayerLevel < offer.popUpminLevel || PlayerLevel > offer.popUpmaxLevel) {
            adLevelEvent = buyCount = possBuyCount = 0;
            adLevelEvnetId = "null";
            continue;
        }
        int tier = offer.popUpminLevel / 5 - 1;
        if (adLevelEvent == tier || PlayerLevel >= 300) return;
        adLevelEvent = tier;
        if (PlayerLevel > 84) adLevelEvent = 16;
        if (PlayerLevel > 104) adLevelEvent = 17;
        if (PlayerLevel > 119) adLevelEvent = 18;
        buyCount = offer.buyCount;
        possBuyCount = offer.PossBuyCount;
        adLevelEvnetId = offer.ID;
        return;
    }
}

}  // namespace GameInformation
