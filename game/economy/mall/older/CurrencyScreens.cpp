#include "game/economy/mall/older/CurrencyScreens.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/ui/TopNotification.h"

FIELDS(PurchaseCreditsScreen, ListScreen, goldCounter, gemCounter)
FIELDS(LevelUpPackageLine, Component, TitleName, ItemTextLabel, ButtonText)
FIELDS(ShopLevelUpScreen, BenchScreen, packageLines)

using namespace GameInformation;

void PurchaseCreditsScreen::Redraw() {
    goldCounter->text = Format("{0:n0}", PlayerGold());
    gemCounter->text = Format("{0:n0}", PlayerGem());
    rows->Show(List<int>{0, 1, 2}, [this](ListRow& row, int i) {
        bool isGold = tab == Gold;
        int amount = isGold ? PurchaseGoldTotal[std::size_t(i)] : PurchaseGemTotal[std::size_t(i)];
        row.Say("Title", Format("{0:n0} {1}", amount, Localization::Localize(isGold ? "Gold" : "Diamond")));
        row.Say("Price",
                isGold ? Format("{0:n0} {1}", PurchaseGoldPrice[std::size_t(i)], Localization::Localize("Diamond"))
                       : Format("{0:C}", PurchaseGemPrice[std::size_t(i)]));
        row.OnTap("", isGold ? std::function<void()>([this, i] { Buy(i); }) : nullptr);
    });
}
void PurchaseCreditsScreen::Buy(int row) {
    if (PlayerGem() >= PurchaseGoldPrice[std::size_t(row)]) return void(StartTask(Work(Exchange(row))));
    SoundManager::PlaySFX("Restrict");
    TopNotificationManager::ShowText("Insufficient gems.");
}
Task PurchaseCreditsScreen::Exchange(int row) {
    constexpr int firstPack = 311;
    if (co_await ServerFunction::Shop().Buy(firstPack + row, 1)) SoundManager::PlaySFX("BuySell");
}

void LevelUpPackageLine::OnCreated() {
    char last = node->name.empty() ? ' ' : node->name.back();
    if (last >= '0' && last <= '9')
        RewardIndex = last - '0';
    else
        LogError("LevelUpPackageLine :: 11Line " + node->name);
}
