// The mall, the merchant and the raids' market. What each of these brings lies in the bags and in the purse afterwards;
// what to show of it is up to who asks.
#pragma once
#include "game/core/records/ItemMallData.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"

struct BuyItemData {  // of what was bought
    int equipmentId = 0, inventoryType = 0, starGrade = 0, itemCount = 0;
    std::string equipmentName;
    static List<BuyItemData> Of(const Answer& answer);
};

struct Shop_Instance : ServerArea {
    // Of the mall's catalogue. By mail, a material comes thirtyfold.
    TaskOf<Answer> Buy(int slotID, int nItemCount, bool isSendMail = false);
    TaskOf<Answer> BuyCompanion(int slotID);  // draws: the caller shows them
    TaskOf<Answer> BuyEquipment(int slotID);
    TaskOf<bool> InitializeItemMallData();
    TaskOf<Answer> Expand(int inventoryType);  // another page for a bag: 1 weapons, 2 armour, 3 accessories...
    TaskOf<Answer> CostumeStats(std::string costumeName);

    // Where something is lacking, for diamonds. Many together are cheaper.
    TaskOf<Answer> BuyItemNoItemMall(int prodId, int count);
    TaskOf<Answer> BuyItemNoItemMallMulti(List<int> prodIds, List<int> counts);

    TaskOf<bool> InitializeMerchantData();       // potions
    TaskOf<bool> InitializeMerchantTokenData();  // materials
    TaskOf<Answer> BuyPotions(int PotionID, int PotionCount);
    TaskOf<Answer> BuyMaterials(int materialID, int materialCount);

    TaskOf<bool> ResetBossMallItems();
    TaskOf<Answer> BuyBossRandomDrawItem(int product);
};
