// What is sold for money, in one list for each place that offers it. Two answers of the server fill the lists.
#pragma once
#include "engine/data/Json.h"
#include "game/core/Game.h"

namespace SHOP {

struct Item {  // an item that a product contains
    std::string Name, Type;
    int Count = 0;
    double optionValue1 = 0, optionValue2 = 0;  // a weapon's lowest and highest attack, or armour's defence
};

struct ShopItem {
    int itemIndex = 0;
    std::string itemID, SpriteName, TitleName, Explanation;  // the last two in the player's language
    int MaxCount = 0, CurCount = 0;                          // purchases that are allowed, and made
    bool canBuy = false;
    float Price = 0;  // in the currency of where the game is sold
    List<Item> ItemList;

    static ShopItem Of(const JSONNode& entry);
    std::string PuchaseCountString() const;
    std::string Contents() const;  // in the player's language
};

struct IAPDiaProduct {  // a pack of diamonds that opens once the pack before it has been bought
    std::string prodId, spriteName;
    bool possibleBuy = false;
    int limitLevel = 0;  // the number of the pack before it; 0 once this one is sold out
    float price = 0;
    std::string contents;  // in the player's language
    static IAPDiaProduct Of(const JSONNode& entry);
};

struct CostumeItem {  // one costume, or several that are sold together
    enum class PART_TYPE { WEAPON, SHIRT, SHORT, GROVES, BOOTS, HEAD, HAIR, FACE, BACK, NONE };
    struct PartItem {
        std::string PartName;
        PART_TYPE PartType = PART_TYPE::NONE;
        float Option_Atk = 0, Option_Hp = 0, Option_Mp = 0, Option_Def = 0;  // shares: .05 is 5 %
    };
    std::string ProdId;
    int ProdPrice = 0;
    bool IsExist = false;  // the account owns the costume
    bool IsRecommand = false;
    List<PartItem> PartList;

    static CostumeItem Of(const JSONNode& entry);
    const PartItem* Part(PART_TYPE type) const {  // the last part of that kind; null if there is none
        const PartItem* last = nullptr;
        for (auto& part : PartList)
            if (part.PartType == type) last = &part;
        return last;
    }
};

}  // namespace SHOP

struct IAPInformation {
    using Products = Dict<std::string, SHOP::ShopItem>;  // by product id, in the server's order
    static inline std::string currency;  // the currency's sign for all prices; "" if the server has sent none
    static inline Products GemItemList, m_shopItemList, m_BuffList;
    static inline List<SHOP::IAPDiaProduct> GemVIPItemList;
    static inline List<SHOP::ShopItem> specialProdList;
    // Ids of the products in pop-ups, by number: 39 diamonds, 40 stamina, 41 gold.
    static inline Dict<int, std::string> popUpShopItem;
    static inline List<SHOP::CostumeItem> RenewCostumeList;
    static inline std::string curStepUpProductName, curStepUpProductID, nextStepUpProductName, curStepUpBuffProductName,
        curStepUpBuffProductID, nextStepUpBuffProductName;
    static inline SHOP::ShopItem stepUpProduct, stepUpBuffProduct;  // the offers that are on sale now
    // The package that is offered in the temple's hall.
    static inline std::string curCooperativeProductName, curCooperativeProductPrice, curCooperativeProductID;
    // Products that are sold for a limited time, once a day, for a class, every day, during an event.
    static inline Products shopItemList2, dailyItemList, classItemList, everydayItemList, eventItemList;

    static SHOP::ShopItem* IDToFind(std::string_view id);             // searches m_shopItemList
    static const SHOP::ShopItem* NameToFind(std::string_view title);  // searches m_shopItemList, then shopItemList2

    // Replace all lists that the answer fills, or none if it is damaged. They return the ids that the phone's store
    // needs.
    static List<std::string> ReadPackages(const JSONNode& answer);
    static List<std::string> ReadFixedTermProducts(const JSONNode& answer);
};
