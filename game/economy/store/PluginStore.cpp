#include "game/economy/store/PluginStore.h"

#include "engine/data/JsonValue.h"
#include "game/core/state/Account.h"
#include "game/ui/DynamicErrorScreen.h"

namespace {
enum Result { Success, Cancelled, NeedsLogin = 10, NeedsUpdate };
}

// Returns the id of the character who pays.
static std::string PayerId() { return std::to_string(GameInformation::UserCharacterID); }

void PluginStore::Offer(const List<std::string>&) {
    if (isServiceCreated) return ask("queryPurchases", {"inapp"});  // reports the unfinished ones
    if (isConnected) return;
    isConnected = true;
    ask("initialize", {});
    ask("startConnection", {publicKey});
}
void PluginStore::Destroy() {
    if (isConnected) {
        isConnected = false;
        ask("endConnection", {});
    }
    isServiceCreated = false;
}

void PluginStore::Buy(const std::string& product) {
    JsonValue about;
    about["productId"] = product;
    about["productType"] = "inapp";
    about["developerPayload"] = PayerId();
    buying = product;
    ask("launchPurchaseFlow", {about.Text()});
}
void PluginStore::FinishPurchase(const Purchase& purchase) {
    auto record = records.find(purchase.receipt);
    if (record == records.end()) return;
    ask("acknowledge", {record->second, PayerId()});
    records.erase(record);
}

// --- The plug-in's answers

static int ResultCode(const JSONNode& told) { return told["iapResult"]["code"].AsInt(); }
static std::string ResultMessage(const JSONNode& told) { return told["iapResult"]["message"].AsText(); }

void PluginStore::PurchaseClientStateListener(const std::string& json) {
    JSONNode told = JSONNode::Parse(json);
    int code = ResultCode(told);
    isServiceCreated = code == Success;
    if (isServiceCreated) return ask("queryPurchases", {"inapp"});
    if (code != NeedsUpdate && code != NeedsLogin) return LogError("second store: " + ResultMessage(told));
    ask(code == NeedsUpdate ? "launchUpdateOrInstallFlow" : "launchLoginFlow", {});
    Destroy();  // the next `Offer` connects anew
}

void PluginStore::Collect(const JSONNode& told) {
    JSONNode record = told["purchaseData"];
    JsonValue receipt;
    receipt["payload"] = record["developerPayload"].AsText();
    receipt["purchaseToken"] = record["purchaseToken"].AsText();
    Purchase purchase{record["productId"].AsText(), receipt.Text()};
    records[purchase.receipt] = record.ToString_NoReplce();
    onBought(purchase);
}
void PluginStore::PurchaseUpdatedListener(const std::string& json) {
    JSONNode told = JSONNode::Parse(json);
    bool isBought = ResultCode(told) == Success && told["totalCount"].AsInt() > 0;
    if (isBought) return Collect(told);
    onFailed({buying, ""});
    DynamicErrorScreen::Say(ResultCode(told) == Success ? "PurchaseUpdatedSuccessEvent - no PurchaseData"
                                                        : ResultMessage(told));
}
void PluginStore::QueryPurchaseListener(const std::string& json) {
    JSONNode told = JSONNode::Parse(json);
    if (ResultCode(told) != Success) return LogError("second store: its unfinished purchases did not come");
    bool isOwn = told["totalCount"].AsInt() > 0 && told["purchaseData"]["developerPayload"].AsText() == PayerId();
    if (isOwn) Collect(told);
}
void PluginStore::LoginFlowListener(const std::string& json) {
    if (ResultCode(JSONNode::Parse(json)) == Cancelled) Destroy();
}
void PluginStore::UpdateOrInstallListener(const std::string& json) {
    JSONNode told = JSONNode::Parse(json);
    if (ResultCode(told) != Success) DynamicErrorScreen::Say(ResultMessage(told));
}
