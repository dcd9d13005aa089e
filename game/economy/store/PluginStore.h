// A second store, whose billing is a plug-in that is called by name and answers with JSON. A build for it sets
// `StoreService::own` to a PluginStore with a function that calls the plug-in, and passes on the answers.
#pragma once
#include "engine/data/Json.h"
#include "engine/device/Device.h"
#include "game/core/Game.h"

class PluginStore : public StoreService {
public:
    using Ask = std::function<void(const std::string& request, const List<std::string>& arguments)>;
    PluginStore(Ask ask, std::string publicKey) : ask(std::move(ask)), publicKey(std::move(publicKey)) {}
    ~PluginStore() override { Destroy(); }

    // Connects to the store and names the products on sale. The store then reports unfinished purchases again.
    void Offer(const List<std::string>& products) override;
    bool Ready() const override { return isServiceCreated; }
    void Buy(const std::string& product) override;
    void FinishPurchase(const Purchase& purchase) override;

    // The build calls these with the plug-in's answers, as JSON.
    void PurchaseClientStateListener(const std::string& json);
    void PurchaseUpdatedListener(const std::string& json);
    void QueryPurchaseListener(const std::string& json);
    void LoginFlowListener(const std::string& json);
    void UpdateOrInstallListener(const std::string& json);

private:
    void Destroy();
    void Collect(const JSONNode& answer);
    Ask ask;
    std::string publicKey, buying;
    std::map<std::string, std::string> records;  // the plug-in's purchase records, by receipt
    bool isConnected = false, isServiceCreated = false;
};
