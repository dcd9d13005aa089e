// The mall and the merchant.
#pragma once
#include "game/net/ServerFunction.h"

struct BuyItemData;
struct ItemMallData;
class ItemMallSlot;

struct Shop_Instance : ServerArea {
    virtual Task Buy(int slotID, int typeID, std::string prodID, std::string transactionID, int nItemCount,
                     bool isSendMail) = 0;
    virtual Task BuyCompanion(int slotID) = 0;
    virtual Task BuyEquipment(int slotID, std::function<void(const List<std::string>&)> action) = 0;
    virtual Task InitializeItemMallData(std::function<void(const std::string&)> action) = 0;
    virtual Task Expand(int inventoryType) = 0;
    virtual Task CostumeStats(std::string costumeName) = 0;
    virtual Task InitializeMerchantData() = 0;
    virtual Task BuyMaterials(int materialID, int materialCount) = 0;
    virtual Task BuyPotions(int PotionID, int PotionCount) = 0;
    virtual Task InitializeMerchantTokenData() = 0;
    virtual Task ReNewBuyItemNoItemMall(int slotID, int typeID, int count,
                                        std::function<void(const List<BuyItemData>&)> action,
                                        std::function<void()> errorAction) = 0;
    virtual Task BuyItemNoItemMall(int prodId, int count, std::function<void(const List<BuyItemData>&)> action,
                                   std::function<void()> errorAction) = 0;
    virtual Task BuyItemNoItemMallMulti(List<int> prodIds, List<int> counts,
                                        std::function<void(const List<BuyItemData>&)> action,
                                        std::function<void()> errorAction) = 0;
    virtual Task ResetBossMallItems() = 0;
    virtual Task BuyBossRandomDrawItem(Ref<ItemMallSlot> slot, Shared<ItemMallData> data) = 0;
    virtual void ResetBossMall_Items(JSONNode JsonData) = 0;
};
