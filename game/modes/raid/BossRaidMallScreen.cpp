// The shop of the boss raids: its goods cost garnets, or materials that single bosses drop.
#include "engine/core/Time.h"
#include "engine/ui/Graphics.h"
#include "game/core/runtime/ServerTime.h"
#include "game/core/state/Currency.h"
#include "game/core/state/RaidTeam.h"
#include "game/core/text/Dates.h"
#include "game/core/text/Localization.h"
#include "game/core/text/Units.h"
#include "game/economy/mall/BossMallData.h"
#include "game/economy/mall/ItemMallConfirmPurchaseScreen.h"
#include "game/economy/mall/Shop.h"
#include "game/items/ListScreen.h"
#include "game/items/inventory/InventoryDataHandler.h"
#include "game/items/rewards/Reward.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/UIScreenManager.h"

constexpr int garnet = 831, demonsHorn = 846, golemFragment = 847, argosHorn = 574;

class BossRaidMallScreen : public ListScreen {
public:
    Ref<Text> garnetText, demonText, golemText, remainingPeriod, timerText;
    void Redraw() override;
    void OnFrame() override;
    void ShowInfoPanelButtonClick() { UIScreenManager::Instance()->Show("BossRaidRewardInfoPanel"); }

protected:
    TaskOf<bool> Load(int tab) override;

private:
    Task ReloadUntilSaleStarts();
    TaskHandle reloadTask;
    bool hasLoadFailed = false;
    static int OwnedCount(int currency);
    static std::string NameOf(int currency);
    static List<ItemMallData> GoodsOnTab(int tab);
    void BuyItem(ItemMallData good);
    TaskOf<bool> Buy(int product);
};
FIELDS(BossRaidMallScreen, ListScreen, garnetText, demonText, golemText, remainingPeriod, timerText)
CALLS(BossRaidMallScreen, ShowInfoPanelButtonClick)

TaskOf<bool> BossRaidMallScreen::Load(int) {
    if (!mustAskServer) co_return true;  // all tabs show parts of the same list
    const bool hasLoaded = co_await ServerFunction::Shop().ResetBossMallItems();
    hasLoadFailed = !hasLoaded;  // then the panel doesn't ask again by itself
    co_return hasLoaded;
}

int BossRaidMallScreen::OwnedCount(int currency) {
    if (currency == garnet) return GameInformation::playerGarnet;
    int held = 0;
    for (auto& material : InventoryDataHandler::Instance().materialInventorySlot)
        if (material->material_EquipmentID == currency) held += material->materialCount;
    return held;
}

std::string BossRaidMallScreen::NameOf(int currency) {
    return Localization::Localize(currency == demonsHorn      ? "Demons Horn"
                                  : currency == golemFragment ? "Golem Fragment"
                                  : currency == argosHorn     ? "Argos Horn"
                                                              : "garnet");
}

List<ItemMallData> BossRaidMallScreen::GoodsOnTab(int tab) {
    using Goods = BossMallData;
    const List<List<ItemMallData>*> tabs[] = {{&Goods::GoldItems, &Goods::MaterialItems, &Goods::BuffItems},
                                              {&Goods::GoldItems},
                                              {&Goods::BuffItems},
                                              {&Goods::MaterialItems},
                                              {&Goods::EquipmentItems}};
    List<ItemMallData> all;
    for (auto* goods : tabs[std::clamp(tab, 0, 4)])
        for (auto& good : *goods) all.Add(good);
    return all;
}

void BossRaidMallScreen::Redraw() {
    garnetText->text = std::to_string(OwnedCount(garnet));
    demonText->text = std::to_string(OwnedCount(demonsHorn));
    golemText->text = std::to_string(OwnedCount(golemFragment));
    remainingPeriod->text = DateText(BossMallData::startTime) + " ~ " + DateText(BossMallData::endTime);
    for (auto& line : {remainingPeriod, timerText}) line->node->SetActive(BossMallData::isPeriodKnown);
    rows->Show(GoodsOnTab(tab), [this](ListRow& row, const ItemMallData& good) {
        row.Picture("Icon", Sprites::Find("itemitembundle", good.slotIconName));
        row.Say("Name", Localization::Localize(good.slotTitle1));
        row.Say("About", Localization::Localize(good.slotDescription));
        row.Say("Price", good.slotCurrencyLabel);
        std::function<void()> buy;  // none for what is sold out: its button is grey
        if (good.buyPossible) buy = [this, good] { BuyItem(good); };
        row.OnTap("Buy", buy);
    });
}

void BossRaidMallScreen::OnFrame() {
    if (!BossMallData::isPeriodKnown) return;
    constexpr int aDay = 86400;                                            // seconds
    TimeSpan left = BossMallData::endTime.AddSeconds(aDay) - ServerNow();  // the sale's last day counts, too
    if (left.TotalSeconds() <= 0) {
        left = {};
        if (!reloadTask.Running() && !hasLoadFailed) reloadTask = StartTask(ReloadUntilSaleStarts());
    }
    timerText->text = Localization::Localize("Time remaining until quantity charge") + " " +
                      Format("{0} {1:00}:{2:00}:{3:00}", WithUnit(int(left.TotalSeconds() / aDay), "day"), left.Hours(),
                             left.Minutes(), left.Seconds());
}

Task BossRaidMallScreen::ReloadUntilSaleStarts() {  // every second, until the next sale has begun
    co_await RealSeconds(1);
    co_await Reload();
}

void BossRaidMallScreen::BuyItem(ItemMallData good) {
    std::string currency = NameOf(good.moneyType);
    if (OwnedCount(good.moneyType) < good.price)
        return void(DynamicErrorScreen::Say(Format(Localization::Localize("There is not enough {0}"), currency)));
    int product = good.slotId;
    good.slotCurrencyLabel = std::to_string(good.price) + " " + currency;
    ItemMallConfirmPurchaseScreen::Offer(good, [self = Ref(this), product](int) { return self->Buy(product); });
}

TaskOf<bool> BossRaidMallScreen::Buy(int product) {
    Answer answer = co_await ServerFunction::Shop().BuyBossRandomDrawItem(product);
    if (!answer) co_return false;
    List<Reward> won;
    JSONNode list = answer.data["list"];
    for (int i = 0; i < list.Count(); i++) {
        won.Add(Reward::Of(Reward::InventoryNumbers, list[i]["inventoryType"].AsInt(), list[i]["itemName"].AsText(),
                           list[i]["itemCount"].AsLong(), list[i]["grade"].AsInt(), list[i]["equipmentLevel"].AsInt()));
        won.back().display = list[i]["itemType"].AsInt();
    }
    ShowRewards(std::move(won));
    co_await Reload();
    co_return true;
}
