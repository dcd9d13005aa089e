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
    JsonValue request;
    request["productId"] = product;
    request["productType"] = "inapp";
    request["developerPayload"] = PayerId();
    buying = product;
    ask("launchPurchaseFlow", {request.Text()});
}
void PluginStore::FinishPurchase(const Purchase& purchase) {
    auto record = records.find(purchase.receipt);
    if (record == records.end()) return;
    ask("acknowledge", {record->second, PayerId()});
    records.erase(record);
}

// --- The plug-in's answers

static int ResultCode(const JSONNode& answer) { return answer["iapResult"]["code"].AsInt(); }
static std::string ResultMessage(const JSONNode& answer) { return answer["iapResult"]["message"].AsText(); }

void PluginStore::PurchaseClientStateListener(const std::string& json) {
    JSONNode answer = JSONNode::Parse(json);
    int code = ResultCode(answer);
    isServiceCreated = code == Success;
    if (isServiceCreated) return ask("queryPurchases", {"inapp"});
    if (code != NeedsUpdate && code != NeedsLogin) return LogError("second store: " + ResultMessage(answer));
    ask(code == NeedsUpdate ? "launchUpdateOrInstallFlow" : "launchLoginFlow", {});
    Destroy();  // the next `Offer` connects anew
}

void PluginStore::Collect(const JSONNode& answer) {
    JSONNode record = answer["purchaseData"];
    JsonValue receipt;
    receipt["payload"] = record["developerPayload"].AsText();
    receipt["purchaseToken"] = record["purchaseToken"].AsText();
    Purchase purchase{record["productId"].AsText(), receipt.Text()};
    records[purchase.receipt] = record.ToString_NoReplce();
    onBought(purchase);
}
void PluginStore::PurchaseUpdatedListener(const std::string& json) {
    JSONNode answer = JSONNode::Parse(json);
    bool isBought = ResultCode(answer) == Success && answer["totalCount"].AsInt() > 0;
    if (isBought) return Collect(answer);
    onFailed({buying, ""});
    DynamicErrorScreen::Say(ResultCode(answer) == Success ? "PurchaseUpdatedSuccessEvent - no PurchaseData"
                                                          : ResultMessage(answer));
}
void PluginStore::QueryPurchaseListener(const std::string& json) {
    JSONNode answer = JSONNode::Parse(json);
    if (ResultCode(answer) != Success) return LogError("second store: its unfinished purchases did not come");
    bool isOwn = answer["totalCount"].AsInt() > 0 && answer["purchaseData"]["developerPayload"].AsText() == PayerId();
    if (isOwn) Collect(answer);
}
void PluginStore::LoginFlowListener(const std::string& json) {
    if (ResultCode(JSONNode::Parse(json)) == Cancelled) Destroy();
}
void PluginStore::UpdateOrInstallListener(const std::string& json) {
    JSONNode answer = JSONNode::Parse(json);
    if (ResultCode(answer) != Success) DynamicErrorScreen::Say(ResultMessage(answer));
}
