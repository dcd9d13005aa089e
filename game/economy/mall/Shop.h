// Purchases in the mall, from the merchant and in the raids' market. They update the bags and the purse; the caller
// shows what was bought.
#pragma once
#include "game/core/records/ItemMallData.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct BuyItemData {  // a thing that was bought
    int equipmentId = 0, inventoryType = 0, starGrade = 0, itemCount = 0;
    std::string equipmentName;
    static List<BuyItemData> Of(const Answer& answer);
};

struct Shop_Instance : ServerRequestArea {
    // Buys from the mall's catalogue. With `isSendMail` materials come by mail, thirty for each purchase.
    TaskOf<Answer> Buy(int slotID, int nItemCount, bool isSendMail = false);
    TaskOf<Answer> BuyCompanion(int slotID);  // draws companions; the caller shows the results
    TaskOf<Answer> BuyEquipment(int slotID);
    TaskOf<bool> InitializeItemMallData();
    TaskOf<Answer> Expand(int inventoryType);  // buys another page for a bag: 1 weapons, 2 armour, 3 accessories...
    TaskOf<Answer> CostumeStats(std::string costumeName);

    // Buy missing materials for diamonds without opening the mall. There is a discount for buying many at once.
    TaskOf<Answer> BuyItemNoItemMall(int prodId, int count);
    TaskOf<Answer> BuyItemNoItemMallMulti(List<int> prodIds, List<int> counts);

    TaskOf<bool> InitializeMerchantData();       // loads the merchant's potions
    TaskOf<bool> InitializeMerchantTokenData();  // loads the merchant's materials
    TaskOf<Answer> BuyPotions(int PotionID, int PotionCount);
    TaskOf<Answer> BuyMaterials(int materialID, int materialCount);

    TaskOf<bool> ResetBossMallItems();
    TaskOf<Answer> BuyBossRandomDrawItem(int product);
};
