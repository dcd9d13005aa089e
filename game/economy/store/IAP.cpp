#include "game/economy/store/IAP.h"

#include "engine/data/Format.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/records/PlayerRewardData.h"
#include "game/core/runtime/StateResets.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Offers.h"
#include "game/core/state/Stage.h"
#include "game/economy/store/Store.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/items/inventory/renewInventory.h"
#include "game/net/Ask.h"
#include "game/net/ErrorCodes.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

static const bool requestsRegistered = ServerFunction::RegisterArea<IAP_Instance, IAP_Instance>();
static const bool packagesResetRegistered =
    ResetOnCharacterChange(IAP_Instance::g_firstLoad, IAP_Instance::g_firstLoad2);
// Runs whenever the player enters the village: a new day has new offers, and paid purchases that were never credited
// are tried again.
static const bool lobbyCheckRegistered = [] {
    LoadingFirst::optionalLobbyLoaders.push_back([] { return ServerFunction::IAP().ReloadProducts(); });
    return true;
}();

// --- What is sold

TaskOf<bool> IAP_Instance::LoadPackage() {
    if (g_firstLoad) co_return true;  // loaded already
    co_return bool(co_await Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_IAP_Pack",
                                 .root = "ItemMall_IAP_Pack",
                                 .quiet = true,
                                 .take = [](const JSONNode& data) {
                                     Store::Offer(IAPInformation::ReadPackages(data));
                                     g_firstLoad = true;
                                 }}));
}
TaskOf<bool> IAP_Instance::LoadPackage2() {
    if (g_firstLoad2) co_return true;  // loaded already
    co_return bool(co_await Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_IAP_Fixed_term_Pack",
                                 .root = "ItemMall_IAP_Fixed_term_Pack",
                                 .quiet = true,
                                 .take = [](const JSONNode& data) {
                                     Store::Offer(IAPInformation::ReadFixedTermProducts(data));
                                     g_firstLoad2 = true;
                                 }}));
}
Task IAP_Instance::Item(bool reload) {
    if (reload) g_firstLoad = g_firstLoad2 = false;
    co_await LoadPackage();
    co_await LoadPackage2();  // loaded even if the first list was refused
}

// --- Buying

TaskOf<bool> IAP_Instance::GoogleChechk() {
    co_return bool(co_await Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Buy_Check",
                                 .root = "IAP_Pack_Check",
                                 .words = {{Request::anyOtherErrorCode, "This is not a Google linked account."}}}));
}

static void ReadBuffs(const JSONNode& data) {
    constexpr bool updatesCombatPower = false, sendsStats = false;  // it is done once, after all changes
    auto& buffs = BuffManager::Instance();
    bool changed = false;
    for (const char* key : {"RemoveBuff4", "RemoveBuff3", "RemoveBuff2", "RemoveBuff1"})
        if (data.HasKey(key)) {
            buffs.RemoveBuff(data[key].AsInt(), updatesCombatPower, sendsStats);
            changed = true;
        }
    for (const char* key : {"Buff4", "Buff3", "Buff2", "Buff"}) {
        if (!data.HasKey(key)) continue;
        JSONNode buff = data[key];
        int id = buff["buffId"].AsInt();
        buffs.AddValueInBuffToBuffId(id, buff["remainSecond"].AsDouble(), buff["buffValue"].AsFloat(),
                                     updatesCombatPower);
        buffs.AddBuffDescription(id, buff["buffDescription"].AsText());
        changed = true;
    }
    if (changed) BuffManager::CallPower();
}

// Each package for parties gives one more entry into three of the temple's dungeons, on this day only.
static void AddDungeonEntries(const std::string& package) {
    constexpr int dungeonsPerPackage = 3;
    int number = package.empty() ? 0 : package.back() - '0';
    if (number < 1) return;
    int last = dungeonsPerPackage * number;
    for (int dungeon = last - dungeonsPerPackage + 1; dungeon <= last; dungeon++)
        if (templeEnterRemainCount.Contains(dungeon)) templeEnterRemainCount[dungeon]++;
}

static FormFields PurchaseForm(const StoreService::Purchase& purchase) {
    auto known = [](const std::string& text) { return text.empty() ? "null" : text; };
    return {{"Date", DateTime::Now().ToString()},
            {"itemID", purchase.product},
            {"DeviceModel", known(Device::Model())},
            {"operatingSystem", known(Device::System())},
            {"Email", known(EmailAdress)},
            {"productID", purchase.product},
            {"purchaseDate", "0"},
            {"transactionID", known(purchase.receipt)}};
}

static void ReadPurchaseCount(const JSONNode& data, const std::string& product) {
    if (!data.HasKey("purchaseCount")) return;
    int count = data["purchaseCount"].AsInt();
    if (auto* item = IAPInformation::IDToFind(product)) item->CurCount = count;
    if (product == adLevelEvnetId) buyCount = count;
    for (auto& offer : adLevelPopUpList)  // the next offer in the village depends on this count
        if (offer.ID == product) offer.buyCount = count;
}

static void ReadFirstChargeGift(const JSONNode& data) {  // it waits for whoever has paid for the first time
    bool waits = data["pointCheck"]["first"].AsInt() == 1;
    if (waits && !rewardData.firstRewardCheck) rewardData.firstRewardCheck = rewardData.firstChargeFlag = 1;
}

TaskOf<int> IAP_Instance::ServerPurchasePHP2(Purchase purchase) {
    std::string partyPackage;
    if (purchase.product == IAPInformation::curCooperativeProductID)
        partyPackage = IAPInformation::curCooperativeProductName;  // read before the lists change
    Answer answer = co_await Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Pay",
                                  .root = "ItemMall_IAP_Pack_PossibleBuy",
                                  .form = PurchaseForm(purchase),
                                  .bags = renewInventory::Materials | renewInventory::Consumables,
                                  .words = ErrorCodes::PurchaseErrorTexts(),
                                  .take = [purchase, partyPackage](const JSONNode& data) {
                                      ReadFirstChargeGift(data);
                                      ReadPurchaseCount(data, purchase.product);
                                      ReadBuffs(data);
                                      AddDungeonEntries(partyPackage);
                                  }});
    co_return answer.code;
}

TaskOf<bool> IAP_Instance::ServerPurchasePHP(Purchase purchase, std::string PaymentSequence, std::string AccessToken) {
    FormFields form = PurchaseForm(purchase);
    const auto transactionId = form.end() - 1;  // stays the last field
    form.insert(transactionId, {{"paymentSeq", PaymentSequence}, {"accessToken", AccessToken}});
    co_return bool(
        co_await Ask({.script = "ItemMall_SP/Shop/renew_ItemMall_IAP_Pack_Pay",
                      .root = "ItemMall_IAP_Pack_PossibleBuy",
                      .form = form,
                      .words = ErrorCodes::PurchaseErrorTexts(),
                      .take = [purchase](const JSONNode& data) { ReadPurchaseCount(data, purchase.product); }}));
}
