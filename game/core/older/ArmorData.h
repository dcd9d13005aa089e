// A price list of armour, with lists for each part of the body: entry n of all of them describes the same piece.
#pragma once
#include "game/core/Game.h"

struct ArmorData {
    static ArmorData& Instance() {
        static ArmorData data;
        return data;
    }
    List<std::string> armorTypeList, shirtNameList, pantsNameList, gauntletNameList, shoesNameList, helmNameList;
    List<int> shirtBuyPriceList, pantsBuyPriceList, gauntletBuyPriceList, shoesBuyPriceList, helmBuyPriceList;
    List<int> shirtDefValueList, pantsDefValueList, gauntletDefValueList, shoesDefValueList, helmDefValueList;
    List<int> armorRequiredLevelList;
};
