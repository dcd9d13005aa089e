// The shop's limited product, and packages and rewards for characters of a certain level.
#pragma once
#include <array>
#include <cstdint>

#include "engine/data/Format.h"
#include "game/core/Game.h"
#include "game/core/records/ItemLotteryData.h"
#include "game/core/runtime/StateResets.h"

namespace GameInformation {

inline int curLimitedProductItemId = 0;    // the equipment id of the current limited product
inline int remainLimitedProductCount = 0;  // how many of it are left (never below 0)
inline int curLimitedProductPercent = 0;   // how full the product's gauge in the shop is, in percent
inline int limitedProductRewardCount = 0;  // the number of bonus items of the offer

struct AdLevelPopUpData {  // a package offered to characters of a band of levels
    int popUpmaxLevel = 0, popUpminLevel = 0;
    std::string ID;
    int PossBuyCount = 0, buyCount = 0;
};
inline List<AdLevelPopUpData> adLevelPopUpList;
void ReadLevelOffers(const JSONNode& list);
void AdPopUpLevelCheck();  // chooses the package for the character's level

inline int adLevelEvent = 0;        // the tier of the level package offered for the character's level
inline std::string adLevelEvnetId;  // that package's id
inline int buyCount = 0;            // how many times that package was bought
inline int possBuyCount = 0;        // how many times it may be bought
inline int lvEventIndex = 0;  // the index of the first unclaimed level reward whose level the character has reached
inline bool playerLvEvent = false;  // a level reward may be waiting

inline bool IsEventImageShow = false;  // the village shows the event image once after loading

inline DateTime PackgeItem_StartTime, PackgeItem_EndTime;
inline List<ItemLotteryData> ItemLotteryDatas;
// reads the event server's "BOX_GAUGE_INFO"; values that a message lacks stay as they were
void SetLimitedProduct(const JSONNode& data);
inline std::function<void()> onLimitedProductChanged;  // redraws the panel that shows the limited product

inline const bool offersResetRegistered =
    ResetOnCharacterChange(adLevelPopUpList, adLevelEvent, adLevelEvnetId, buyCount, possBuyCount, lvEventIndex,
                           playerLvEvent, IsEventImageShow);

}  // namespace GameInformation
