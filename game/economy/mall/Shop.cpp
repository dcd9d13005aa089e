#include "game/economy/mall/Shop.h"

#include "game/battle/buffs/BuffManager.h"
#include "game/core/records/ArenaStaticData.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Display.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/state/Records.h"
#include "game/economy/mall/BossMallData.h"
#include "game/economy/mall/MallCatalogue.h"
#include "game/economy/merchant/MerchantGoods.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/slots/ItemSlot.h"
#include "game/net/WWWUtility.h"

using namespace GameInformation;

static const bool requestsRegistered = ServerFunction::RegisterArea<Shop_Instance, Shop_Instance>();

static int BagBitOf(int itemKind) { return InventoryDataHandler::Instance().BagForKind(itemKind).requestBit; }
static std::pair<std::string, std::string> EncryptedTagField(int number) {
    return {"encodeClient", std::to_string(CEncryption::createEncode(number))};
}

// Sends the request for a purchase, and reports what its diamonds were spent on.
static TaskOf<Answer> Pay(int product, Request request) {
    int before = PlayerGem();
    Answer answer = co_await Ask(std::move(request));
    if (answer && PlayerGem() < before) FirebaseAnalyticsManager::SpendDia(product, before - PlayerGem());
    co_return answer;
}

List<BuyItemData> BuyItemData::Of(const Answer& answer) {
    List<BuyItemData> all;
    JSONNode list = answer.data["list"];
    for (int i = 0; i < list.Count(); i++)
        all.Add({list[i]["equipmentId"].AsInt(), list[i]["inventoryType"].AsInt(), list[i]["starGrade"].AsInt(),
                 list[i]["itemCount"].AsInt(), list[i]["equipmentName"].AsText()});
    return all;
}

// --- The mall

static void ReadTicketsAndBuff(const JSONNode& data) {
    if (data.HasKey("ticket")) DailyTicketCount = data["ticket"].AsInt();
    if (data.HasKey("arenaTicket")) ArenaStaticData::ArenaTicketCount = data["arenaTicket"].AsInt();
    constexpr bool updatesCombatPower = true;
    const JSONNode buff = data["Buff"];
    if (data.HasKey("Buff"))
        BuffManager::Instance().AddBuff(buff["buffDataId"].AsInt(), buff["remainSecond"].AsDouble(),
                                        updatesCombatPower);
}

TaskOf<Answer> Shop_Instance::Buy(int slotID, int nItemCount, bool isSendMail) {
    return Pay(slotID, {.script = "ItemMall_SP/Shop/renew_ItemMall_Buy",
                        .root = "buyItem",
                        .form = {{"charName", FinalUsername},
                                 {"itemPurchased", ""},
                                 {"prodid", std::to_string(slotID)},
                                 {"orderNumber", ""},
                                 {"count", std::to_string(nItemCount)},
                                 EncryptedTagField(nItemCount + slotID),
                                 {"sendMail", isSendMail ? "1" : "0"}},
                        .bags = isSendMail ? 0
                                           : BagBitOf(ItemSlot::Material) | BagBitOf(ItemSlot::Consumable) |
                                                 BagBitOf(ItemSlot::Costume),
                        .words = {{-202, "The key is full to the limit.\\nYou can't purchase any more."},
                                  {-410, "No more purchases are available."}},
                        .take = ReadTicketsAndBuff});
}

static Request Draw(const char* script, const char* root, int slotID, int bags) {
    return {.script = script,
            .root = root,
            .form = {{"idnum", std::to_string(UserIDRandNumber)},
                     EncryptedTagField(slotID),
                     {"prodID", std::to_string(slotID)}},
            .bags = bags,
            .words = {{-410, "No more purchases are available."}}};
}
TaskOf<Answer> Shop_Instance::BuyCompanion(int slotID) {
    return Pay(slotID, Draw("ItemMall_SP/Shop/renew_ItemMall_Buy_Companion", "buyCompanion", slotID,
                            BagBitOf(ItemSlot::Companion)));
}
TaskOf<Answer> Shop_Instance::BuyEquipment(int slotID) {
    return Pay(slotID, Draw("ItemMall_SP/Shop/renew_ItemMall_Buy_Equipment_Gacha", "buyEquipmentGacha", slotID,
                            BagBitOf(ItemSlot::Weapon) | BagBitOf(ItemSlot::Armor)));
}

TaskOf<bool> Shop_Instance::InitializeItemMallData() {
    co_return bool(co_await Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_DataList",
                                 .root = "itemMallDateList",
                                 .take = MallCatalogue::Read}));
}

static int BagBitsOfType(int inventoryType) {  // two of the types stand for two bags each
    const int bagsByType[] = {BagBitOf(ItemSlot::Weapon), BagBitOf(ItemSlot::Armor) | BagBitOf(ItemSlot::Costume),
                              BagBitOf(ItemSlot::Accessory),
                              BagBitOf(ItemSlot::Material) | BagBitOf(ItemSlot::Consumable),
                              BagBitOf(ItemSlot::Companion)};
    return bagsByType[std::clamp(inventoryType, 1, int(std::size(bagsByType))) - 1];
}

static void ReadBagSizes(const JSONNode& data) {
    const std::pair<const char*, int&> sizes[] = {
        {"Weapon", Weapon_UnlockInventory_Count},           {"Armor", Armor_UnlockInventory_Count},
        {"Consumables", Consumables_UnlockInventory_Count}, {"Material", Material_UnlockInventory_Count},
        {"Accessory", Accessory_UnlockInventory_Count},     {"Ally", Companion_UnlockInventory_Count}};
    const int armorBefore = Armor_UnlockInventory_Count;
    for (auto& [key, size] : sizes)
        if (data.HasKey(key)) size = data[key].AsInt();
    Costum_UnlockInventory_Count += Armor_UnlockInventory_Count - armorBefore;  // they grow together
}

TaskOf<Answer> Shop_Instance::Expand(int inventoryType) {
    constexpr int isFull = -116;
    constexpr int reportBase = 100;  // reports name a bag by this number plus its `inventoryType`
    return Pay(reportBase + inventoryType, {.script = "ItemMall_SP/Shop/renew_ItemMall_ExpandInventory",
                                            .root = "expandInventory",
                                            .form = {{"inventory", std::to_string(inventoryType)}},
                                            .bags = BagBitsOfType(inventoryType),
                                            .words = {{isFull, "The bag is already the maximum size."}},
                                            .take = ReadBagSizes});
}

TaskOf<Answer> Shop_Instance::CostumeStats(std::string costumeName) {
    return Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_GetCostumeStats",
                .root = "getCostumeStats",
                .form = {{"costumeName", costumeName}}});
}

// --- Buying missing materials

static Request MaterialRequest(const char* script, const char* root, FormFields form) {
    return {.script = script, .root = root, .form = std::move(form), .bags = BagBitOf(ItemSlot::Material)};
}
TaskOf<Answer> Shop_Instance::BuyItemNoItemMall(int prodId, int count) {
    return Pay(prodId, MaterialRequest("ItemMall_SP/BuyItem/buyItem", "BuyNewItem",
                                       {{"prodId", std::to_string(prodId)}, {"count", std::to_string(count)}}));
}
TaskOf<Answer> Shop_Instance::BuyItemNoItemMallMulti(List<int> prodIds, List<int> counts) {
    auto joined = [](const List<int>& numbers) {
        std::string text;
        for (int number : numbers) text += (text.empty() ? "" : ",") + std::to_string(number);
        return text;
    };
    int reported = prodIds[0];  // the report of what diamonds were spent on names one product only
    return Pay(reported, MaterialRequest("ItemMall_SP/BuyItem/buyItemMulti", "BuyNewItemMulti",
                                         {{"prodIds", joined(prodIds)}, {"counts", joined(counts)}}));
}

// --- The merchant

static Item ReadGood(const JSONNode& row, const char* idKey) {
    Item item;
    item.itemID = row[idKey].AsInt();
    item.itemName = row["Equipment_Name"].AsText();
    item.itemDescription = row["Description"].AsText();
    item.itemPrice = row["Price"].AsInt();
    return item;
}
static Item ReadPotion(const JSONNode& row) {
    using Type = Item::ItemType;
    using Effect = Item::EffectType;
    static const Dict<std::string, Type> types{
        {"CONSUMEABLE", Type::CONSUMEABLE}, {"MISC", Type::MISC}, {"USEABLE", Type::USEABLE}};
    static const Dict<std::string, Effect> effects{
        {"HPREGEN", Effect::HPREGEN}, {"MPREGEN", Effect::MPREGEN}, {"SPECIAL", Effect::SPECIAL}};
    Item potion = ReadGood(row, "Primary_key");
    potion.effectRate = row["Effect_Rate"].AsFloat();
    potion.itemMaxCooldown = row["Cooldown"].AsFloat();
    potion.itemType = types.Get(row["Item_Type"].AsText(), potion.itemType);
    potion.effectType = effects.Get(row["Effect_Type"].AsText(), potion.effectType);
    return potion;
}
static void ReadPotions(const JSONNode& data) {
    JSONNode rows = data["potions"];
    List<MerchantGoods::merchantShopInfo> potions;
    for (int i = 0; i < rows.Count(); i++) {
        const bool isForPlayers = rows[i]["Item_User"].AsText() == "Player";
        if (isForPlayers) potions.Add({ReadPotion(rows[i])});
    }
    MerchantGoods::goods[MerchantGoods::Consumables] = std::move(potions);
}
static void ReadMaterials(const JSONNode& data) {
    JSONNode rows = data["itemList"];
    List<MerchantGoods::merchantShopInfo> materials;
    for (int i = 0; i < rows.Count(); i++) materials.Add({ReadGood(rows[i], "Equipment_ID")});
    MerchantGoods::goods[MerchantGoods::Materials] = std::move(materials);
}

TaskOf<bool> Shop_Instance::InitializeMerchantData() {
    co_return bool(co_await Ask(
        {.script = "Merchant/renew_Merchant_ItemList_Consumables", .root = "potions", .take = ReadPotions}));
}
TaskOf<bool> Shop_Instance::InitializeMerchantTokenData() {
    co_return bool(
        co_await Ask({.script = "Merchant/renew_Merchant_ItemList_Token", .root = "token", .take = ReadMaterials}));
}

static TaskOf<Answer> BuyFromMerchant(const char* script, const char* root, int id, int count, int bag) {
    return Ask({.script = script,
                .root = root,
                .form = {{"id", std::to_string(id)}, {"count", std::to_string(count)}, EncryptedTagField(id + count)},
                .bags = bag});
}
TaskOf<Answer> Shop_Instance::BuyPotions(int PotionID, int PotionCount) {
    return BuyFromMerchant("UpdatePlayerData_SP/Merchant/renew_Buy_Potions", "buyPotions", PotionID, PotionCount,
                           BagBitOf(ItemSlot::Consumable));
}
TaskOf<Answer> Shop_Instance::BuyMaterials(int materialID, int materialCount) {
    return BuyFromMerchant("UpdatePlayerData_SP/Merchant/renew_Buy_Materials", "buyMaterials", materialID,
                           materialCount, BagBitOf(ItemSlot::Material));
}

// --- The raids' market

TaskOf<bool> Shop_Instance::ResetBossMallItems() {
    co_return bool(co_await Ask({.script = "BossRaid/bossRaidMarketList",
                                 .root = "bossRaidMarket",
                                 .take = BossMallData::ResetBossMall_Items}));
}
TaskOf<Answer> Shop_Instance::BuyBossRandomDrawItem(int product) {
    constexpr int garnet = 831;
    return Ask({.script = "BossRaid/bossRaidMarketBuyItem",
                .root = "bossRaidMarketBuyItem",
                .form = {{"itemId", std::to_string(product)}},
                .bags = InventoryDataHandler::everything,
                .words = {{-410, "The product is out of stock."}, {-652, "Garnet is not enough."}},
                .take = [product](const JSONNode& data) {
                    if (data["useItemId"].AsInt() == garnet) playerGarnet = data["useItemCount"].AsInt();
                    if (auto* good = BossMallData::Find(product)) {
                        good->curRemainCount = data["buyCount"].AsInt();
                        good->buyPossible = data["buyPossible"].AsInt() == 1;
                        good->slotCurrencyLabel = BossMallData::PriceLabel(*good);
                    }
                }});
}
