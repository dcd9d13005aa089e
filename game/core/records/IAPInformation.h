// What the store sells, by the places where it is offered.
#pragma once
#include "game/core/Game.h"

namespace SHOP {

struct CostumeItem {  // one costume, or several that are sold together
    enum class PART_TYPE { WEAPON, SHIRT, SHORT, GROVES, BOOTS, HEAD, HAIR, FACE, BACK, NONE };
    struct PartItem {
        std::string PartName;
        PART_TYPE PartType = PART_TYPE::NONE;
        float Option_Atk = 0, Option_Hp = 0, Option_Mp = 0, Option_Def = 0;  // shares
    };
    std::string ProdId;
    int ProdPrice = 0;     // in the currency of where the game is sold
    bool IsExist = false;  // the account has it
    bool IsRecommand = false;
    List<PartItem> PartList;

    const PartItem* Part(PART_TYPE type) const {  // the last of that kind; none if there is none
        const PartItem* last = nullptr;
        for (auto& part : PartList)
            if (part.PartType == type) last = &part;
        return last;
    }
};

}  // namespace SHOP

struct IAPInformation {
    static inline Dict<int, std::string> popUpShopItem;      // product ids: 39 diamonds, 40 stamina, 41 gold
    static inline List<SHOP::CostumeItem> RenewCostumeList;  // as the last list from the server has them

    // What is offered to those who come from a dungeon of many; and which was offered last.
    static inline std::string curCooperativeProductName, curCooperativeProductPrice, curCooperativeProductID,
        curCooperativePerachased;
};
