#include "engine/data/Format.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/battle/buffs/BuffManager.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/mall/ItemMallConfirmPurchaseScreen.h"
#include "game/economy/mall/ShopWelcomeScreen.h"
#include "game/economy/store/Store.h"
#include "game/modes/worldmap/WorldMapStage.h"
#include "game/net/Ask.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/Rows.h"

FIELDS(ShopDiaBuyScreen, BenchScreen, rows)
FIELDS(SpecialProductScreen, BenchScreen, rows)

// --- Packs of diamonds: each can be bought only after the one before it

void ShopDiaBuyScreen::Redraw() {
    rows->Show(IAPInformation::GemVIPItemList, [this](ListRow& row, const SHOP::IAPDiaProduct& product) {
        row.Say("Title", Localization::Localize(product.spriteName));
        row.Picture("Icon", Sprites::Find("iapassetbundle", product.spriteName));
        bool isForLater = !product.possibleBuy && product.limitLevel;
        row.Say("Words", isForLater ? Format(Localization::Localize("{0}단계 구입 시 구입가능"), product.limitLevel)
                                    : product.contents);
        if (!product.possibleBuy) {
            row.Say("Price", Localization::Localize(isForLater ? "cant_buy_text" : "Sold out"));
            row.Picture("Buy", Sprites::Find("renewuiresource", "button_grey"));
            row.OnTap("", nullptr);
            return;
        }
        row.Say("Price", Format("{0} {1}", GameManager::ReturnMoneyCode(), product.price));
        row.OnTap("", [this, product] {
            SoundManager::PlayButtonTapSFX();
            StartTask(Work(Buy(product.prodId)));
        });
    });
}
Task ShopDiaBuyScreen::Buy(std::string product) { co_await Store::Buy(product); }

// --- Boosts

constexpr int buffPrice = 1000;
struct Boost {
    const char *title, *text;
    int buffs[2];  // ids: while one of these buffs runs, the boost is not sold again
};
static constexpr Boost boosts[] = {{"Golden hours", "Gold +50% for 8 hours of play.", {705, 703}},
                                   {"Wise hours", "Experience +50% for 8 hours of play.", {706, 704}}};

// For money, for nothing, and for diamonds. The last ones have a `slotId`: the boost's number, from 1.
static List<ItemMallData> SpecialProducts() {
    List<ItemMallData> all;
    for (auto& product : IAPInformation::specialProdList) all.Add(ToMallData(product));
    all.Add({.slotTitle2 = "Advance Forward",
             .slotIconName = "window_Charging",
             .slotCurrencyLabel = Localization::Localize("Free"),
             .slotDescription = "Let's start with the last clear stage."});
    for (auto& boost : boosts)
        all.Add({.slotTitle2 = boost.title,
                 .slotIconName = boost.title,
                 .slotCurrencyIcon = "Diamond",
                 .slotDescription = boost.text,
                 .slotId = int(&boost - boosts) + 1,
                 .price = buffPrice});
    return all;
}

void SpecialProductScreen::Redraw() {
    rows->Show(SpecialProducts(), [this](ListRow& row, const ItemMallData& product) {
        DrawGood(row, product);
        row.OnTap("", [this, product] { OnProductTap(product); });
    });
}

void SpecialProductScreen::OnProductTap(const ItemMallData& product) {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    const bool isForMoney = !product.IAP_ID.empty(), isBoost = product.slotId > 0;
    if (isForMoney)
        BuyBuffUnlessActive(product.IAP_ID);
    else if (isBoost)
        OfferBuff(product);
    else
        WorldMapStage::OfferAutoAdvance();  // to play one stage after the other automatically
}

static bool RefuseIfAnyBuffActive(std::initializer_list<int> buffs) {
    for (int buff : buffs)
        if (BuffManager::Instance().HasBuff(buff)) {
            DynamicErrorScreen::Say("Buff is not already applied nested.");
            return true;
        }
    return false;
}

void SpecialProductScreen::BuyBuffUnlessActive(std::string product) {
    constexpr int stageSpeed = 701, mineSpeed = 702;  // ids of buffs
    auto names = [&](const char* part) { return product.find(part) != product.npos; };
    const bool isForStages = names("30days.forest");  // also "30days.forest.mine", which is for both
    const bool isForMine = names("30days.mine") || names("30days.forest.mine");
    if (isForStages && RefuseIfAnyBuffActive({stageSpeed})) return;
    if (isForMine && RefuseIfAnyBuffActive({mineSpeed})) return;
    StartTask(Work(Buy(product)));
}
Task SpecialProductScreen::Buy(std::string product) { co_await Store::Buy(product); }

static TaskOf<bool> BuyBuff(int number) {
    constexpr int alreadyRuns = -679;
    Answer answer =
        co_await ::Ask({.script = "ItemMall_SP/Shop/SpecialProductBuy",
                        .root = nullptr,
                        .form = {{"buff_id", std::to_string(number)}},
                        .words = {{alreadyRuns, "Buff is not already applied nested."}},
                        .take = [](const JSONNode& data) {
                            constexpr bool updatesCombatPower = true;
                            BuffManager::Instance().AddBuff(data["BuffDataId"].AsInt(), data["RemainSecond"].AsDouble(),
                                                            updatesCombatPower);
                        }});
    if (!answer) co_return false;
    SoundManager::PlaySFX("BuySell");
    DynamicErrorScreen::Say(Localization::Localize(boosts[number - 1].title) + " " +
                            Localization::Localize("Buff applied successfully."));
    co_return true;
}
void SpecialProductScreen::OfferBuff(const ItemMallData& product) {
    int number = product.slotId;
    auto& boost = boosts[number - 1];
    if (GameInformation::PlayerGem() < buffPrice) return ServerFunction::Error::DiamondErrorPopup();
    if (RefuseIfAnyBuffActive({boost.buffs[0], boost.buffs[1]})) return;
    ItemMallConfirmPurchaseScreen::Offer(product, [number](int) { return BuyBuff(number); });
}
