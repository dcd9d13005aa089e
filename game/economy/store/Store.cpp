#include "game/economy/store/Store.h"

#include "engine/core/Time.h"
#include "engine/data/Digest.h"
#include "engine/data/Files.h"
#include "game/core/reports/FirebaseAnalyticsManager.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Stage.h"
#include "game/economy/store/IAP.h"
#include "game/flow/hub/LobbyBadges.h"
#include "game/net/ErrorCodes.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

using Purchase = StoreService::Purchase;

// --- Who has paid: if the phone's store reports a purchase again, it waits until the character who paid plays

struct PaidBy {
    std::string product, account;
    int character = 0;
};
struct PaidByAll {
    List<PaidBy> all;
    List<std::string> refused;  // digests of receipts: our server will never give anything for them
};
RECORD(PaidBy, product, account, character)
RECORD(PaidByAll, all, refused)

static constexpr const char* recordName = "purchases";
static PaidBy PaidByPlayer(const std::string& product) {
    return {product, std::to_string(GameInformation::UserIDRandNumber), GameInformation::CharacterPlayer};
}
static bool IsPlayer(const PaidBy& payment) {
    PaidBy player = PaidByPlayer(payment.product);
    return payment.account == player.account && payment.character == player.character;
}
enum PurchaseState { UnderWay, Over };
static void SavePurchaseState(const std::string& product, PurchaseState state) {
    PaidByAll saved;
    LoadRecord(recordName, saved);
    std::erase_if(saved.all, [&](auto& payment) { return payment.product == product && IsPlayer(payment); });
    if (state == UnderWay) saved.all.Add(PaidByPlayer(product));
    // If the phone's storage is full, the purchase goes on without the note.
    Guard("a purchase could not be noted", [&] { SaveRecord(recordName, saved); });
}
static void SaveRefusedPurchase(const Purchase& purchase) {
    PaidByAll saved;
    LoadRecord(recordName, saved);
    saved.refused.Add(Md5(purchase.receipt));
    Guard("a refusal could not be noted", [&] { SaveRecord(recordName, saved); });
}
static bool IsRefused(const Purchase& purchase) {
    PaidByAll saved;
    LoadRecord(recordName, saved);
    return saved.refused.Contains(Md5(purchase.receipt));
}
static bool BelongsToOtherPlayer(const std::string& product) {
    PaidByAll saved;
    LoadRecord(recordName, saved);
    auto isForIt = [&](const PaidBy& payment) { return payment.product == product; };
    bool hasPaid = std::ranges::any_of(saved.all, [&](auto& payment) { return isForIt(payment) && IsPlayer(payment); });
    return !hasPaid && std::ranges::any_of(saved.all, isForIt);
}

// --- Once the store has taken the money

static std::string productBeingBought;  // the player is paying for it at the phone's store

static void ShowPurchaseSuccess(const std::string& product, bool isInMailbox) {
    constexpr const char* withoutLetter[] = {"stepup", "sp.gem",  "sp.key", "sp.gold",
                                             "buff",   "pack.11", "30days", "daily"};
    auto screens = UIScreenManager::Instance();
    auto isInId = [&](const char* part) { return product.find(part) != product.npos; };
    bool comesAtOnce = screens->IsVisible("PackgeItemPanel") || std::ranges::any_of(withoutLetter, isInId);
    DynamicErrorScreen::Say(comesAtOnce && !isInMailbox ? "Your purchase was successful."
                                                        : "success_buy_from_itemmall_text");
}

static void RefreshShopPanels(const std::string& product) {
    auto screens = UIScreenManager::Instance();
    screens->CallScreen("ItemMallPanel", "ResetView");
    const bool isBoughtHere = product == productBeingBought;  // then the panel of the offer closes itself
    if (!isBoughtHere) screens->ForceHide("AdPopUpPanel");
    screens->CallScreen("DailyMallScreen", "OnSuccessPurchasing", {product});
}

// Asks the server to give what was paid for. Returns whether the player has got it.
static TaskOf<bool> CreditPurchase(Purchase purchase) {
    const int lettersBefore = GameInformation::MailCounter;
    const int code = co_await ServerFunction::IAP().ServerPurchasePHP2(purchase);
    const bool isRefusedForever = ErrorCodes::PurchaseErrorTexts().contains(code);
    if (isRefusedForever) SaveRefusedPurchase(purchase);
    const bool isGiven = code >= 1;
    if (!isGiven) co_return false;
    PhoneService::Billing().FinishPurchase(purchase);
    SavePurchaseState(purchase.product, Over);
    FirebaseAnalyticsManager::InAppItemPurchase(purchase.product);
    SoundManager::PlaySFX("BuySell");
    RefreshShopPanels(purchase.product);
    co_await ServerFunction::IAP().ReloadProducts();
    co_await LobbyBadges::CheckMailAlarm();  // things that found no room in the bag came by mail
    UIScreenManager::Redraw();
    const bool isInMailbox = GameInformation::MailCounter > lettersBefore;
    ShowPurchaseSuccess(purchase.product, isInMailbox);
    co_return true;
}

static enum { Waiting, Crediting, Paid, Failed } outcome;
static List<std::string> offered;
static std::set<std::string> receiptsBeingCredited;

static Task ReceivePurchase(Purchase purchase) {
    const bool isNew = receiptsBeingCredited.insert(purchase.receipt).second;
    if (!isNew) co_return;  // the phone's store can report a purchase twice
    struct Done {           // runs also if the task is stopped
        std::string receipt;
        ~Done() { receiptsBeingCredited.erase(receipt); }
    } done{purchase.receipt};
    bool isAwaited = purchase.product == productBeingBought, isGiven = false;
    if (isAwaited) outcome = Crediting;
    co_await Until(Device::Online);
    try {
        isGiven = co_await CreditPurchase(purchase);
    } catch (const std::exception& failure) {
        LogError("a purchase: " + std::string(failure.what()));
    }
    if (isAwaited) outcome = isGiven ? Paid : Failed;
}

static void SetBillingHandlers() {
    auto& billing = PhoneService::Billing();
    billing.onBought = [](const Purchase& purchase) {
        if (!BelongsToOtherPlayer(purchase.product) && !IsRefused(purchase))
            CoroutineHandler::Instance()->RunCoroutine(ReceivePurchase(purchase));
    };
    billing.onFailed = [](const Purchase& purchase) {
        SavePurchaseState(purchase.product, Over);
        if (purchase.product == productBeingBought) outcome = Failed;
        // An unfinished purchase may be the reason: offering again makes the phone's store report it.
        PhoneService::Billing().Offer(offered);
    };
}

void Store::Offer(const List<std::string>& products) {
    for (auto& product : products)
        if (!offered.Contains(product)) offered.Add(product);
    SetBillingHandlers();
    PhoneService::Billing().Offer(offered);
}

// --- Buying

// A player can come back from the phone's store without an answer: he plays on, and what he paid for comes later.
static double returnFromStoreTime;
namespace {
struct ComingBack : Component {
    void OnPause(bool paused) override {
        if (!paused) returnFromStoreTime = Time::RealSecondsSinceStart();
    }
};
FIELDS(ComingBack, Component)
}  // namespace

static Task WaitForBilling() {  // until the phone's store can be used, but 10 seconds at most
    constexpr float longest = 10;
    for (float waited = 0; !PhoneService::Billing().Ready() && waited < longest; waited += Time::unscaledDelta)
        co_await NextFrame();
}

static bool IsPurchaseOver() {
    constexpr double secondsToAnswer = 3;
    if (outcome == Paid || outcome == Failed) return true;
    const bool isBackFromStore = returnFromStoreTime != 0;
    return outcome == Waiting && isBackFromStore &&
           Time::RealSecondsSinceStart() > returnFromStoreTime + secondsToAnswer;
}

// Lets the player pay at the phone's store. Returns whether he has got the product.
static TaskOf<bool> PayAtPhoneStore(std::string product) {
    auto& billing = PhoneService::Billing();
    co_await WaitForBilling();
    if (!billing.Ready()) {
        DynamicErrorScreen::Say("The connection failed. Please try again");
        co_return false;
    }
    SavePurchaseState(product, UnderWay);  // noted before anything is paid
    outcome = Waiting;
    returnFromStoreTime = 0;
    CoroutineHandler::Instance()->node->GetOrAdd<ComingBack>();  // notes when the player returns
    billing.Buy(product);
    co_await Until(IsPurchaseOver);
    co_return outcome == Paid;
}

constexpr int storesLoadingWindow = 3;

TaskOf<bool> Store::Buy(std::string product) {
    if (!productBeingBought.empty()) {
        DynamicErrorScreen::Say("too_much_request_to_iap_text");
        co_return false;
    }
    if (!Device::Online()) {
        DynamicErrorScreen::Say("internet_connection_unstable_text");
        co_return false;
    }
    productBeingBought = product;
    struct Done {
        ~Done() {
            productBeingBought.clear();
            UIScreenManager::Instance()->BackLoadingScreen(storesLoadingWindow);
        }
    } done;
    if (!co_await ServerFunction::IAP().GoogleChechk()) co_return false;
    UIScreenManager::Instance()->ShowLoadingScreen(storesLoadingWindow);
    co_return co_await PayAtPhoneStore(product);
}
