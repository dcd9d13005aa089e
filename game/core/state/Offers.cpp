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

// Below level 85, each five levels are a tier. Above, tiers are wider.
static int WideTier() {
    if (PlayerLevel > 119) return 18;
    return PlayerLevel > 104 ? 17 : 16;
}

// Chooses the package for the character's level. `adLevelEvent` is its tier.
void AdPopUpLevelCheck() {
    auto offer = std::ranges::find_if(adLevelPopUpList, [](auto& one) {
        return PlayerLevel >= one.popUpminLevel && PlayerLevel <= one.popUpmaxLevel;
    });
    const bool isFirstPackage = offer == adLevelPopUpList.begin();
    if (!isFirstPackage) {  // that of the levels before ends
        adLevelEvent = buyCount = possBuyCount = 0;
        adLevelEvnetId = "null";
    }
    constexpr int levelWithoutOffers = 300;
    if (offer == adLevelPopUpList.end() || PlayerLevel >= levelWithoutOffers) return;
    constexpr int levelsInTier = 5, firstWideTierFrom = 85;
    const int tier = offer->popUpminLevel / levelsInTier - 1;
    const bool isOfferedAlready = adLevelEvent == tier;
    if (isOfferedAlready) return;
    adLevelEvent = PlayerLevel >= firstWideTierFrom ? WideTier() : tier;
    buyCount = offer->buyCount;
    possBuyCount = offer->PossBuyCount;
    adLevelEvnetId = offer->ID;
}

}  // namespace GameInformation
