#include "game/events/benefits/EventMallScreen.h"

#include "engine/ui/Controls.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/IAPInformation.h"
#include "game/core/stage/GameManager.h"
#include "game/core/state/Alarms.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Goods.h"
#include "game/economy/offers/DescriptionPopup.h"
#include "game/economy/store/IAP.h"
#include "game/economy/store/Store.h"
#include "game/ui/PanelEntrances.h"

FIELDS(EventMallScreen, BenefitScreen, packages)
CALLS(EventMallScreen, UpdateUI, OnMenuButtonClick, OnOthersButtonClick)

using Shop = IAPInformation;

static const Shop::Products* ProductsOf(int menu) {
    using enum EventMallScreen::PackageType;
    return menu == EVENT_PACKAGE ? &Shop::classItemList
           : menu == EVENT       ? &Shop::eventItemList
           : menu == EVERYDAY    ? &Shop::everydayItemList
           : menu == DAILY       ? &Shop::dailyItemList
                                 : nullptr;
}
static bool IsMenuVisible(int menu) {  // the other menus have no tab: they open only by OnMenuButtonClick()
    if (menu == EventMallScreen::LEVEL) return !Benefits::Of(Benefits::LEVEL).empty();
    return menu == EventMallScreen::EVENT && Shop::eventItemList.Count() > 0;
}

static Benefits::RewardType RewardTypeOf(int menu) {
    if (menu == EventMallScreen::FIRST) return Benefits::FIRST;
    return menu == EventMallScreen::MILEAGE ? Benefits::CHARGE : Benefits::LEVEL;
}

static std::string ProgressText(const char* name, Benefits::RewardType type) {
    return Localization::Localize(name) + ": " + std::to_string(Benefits::CurrentProgress(type));
}

TaskOf<bool> EventMallScreen::Load(int menu) {
    constexpr bool reload = false;  // packages that are loaded already stay
    if (mustAskServer) co_await ServerFunction::IAP().Item(reload);
    co_return co_await BenefitScreen::Load(menu);
}

void EventMallScreen::Show() {
    BenefitScreen::Show();
    // The first visible menu. It is set already here, so that the first frame draws it.
    tab = LEVEL;
    for (int menu = DAILY; menu >= FIRST; menu--)
        if (IsMenuVisible(menu)) tab = menu;
    Choose(tab);
}

void EventMallScreen::Redraw() {
    for (int i = 0; i < tabs.Count(); i++) tabs[i]->node->SetActive(IsMenuVisible(i));
    using namespace GameInformation;
    const bool waits[] = {ExistGiftForFirstCharged, ExistGiftForLevel,
                          ExistGiftForFirstCharged || ExistGiftForCharged || ExistGiftForUsedDia};
    for (int i = 0; i < GiftAlarms.Count(); i++) GiftAlarms[i]->SetActive(waits[i]);
    bool sells = ProductsOf(tab) || tab == COOPERATIVE;
    packages->node->SetActive(sells);
    accPointText->text = "";
    if (tab == LEVEL) accPointText->text = ProgressText("Current Lv", Benefits::LEVEL);
    if (tab == MILEAGE) accPointText->text = ProgressText("Accumulated recharge mileage", Benefits::CHARGE);
    if (!sells) return ShowRewardSteps(RewardTypeOf(tab));
    rows->node->SetActive(false);
    FirstChargeUObject->SetActive(false);
    ShowPackages();
}

void EventMallScreen::ShowPackages() {
    List<ItemMallData> all;
    if (auto* products = ProductsOf(tab))
        for (auto& [id, product] : *products) all.Add(ToMallData(product));
    else if (!Shop::curCooperativeProductID.empty())
        all.Add({.slotTitle2 = Shop::curCooperativeProductName,
                 .slotIconName = Shop::curCooperativeProductName,
                 .slotCurrencyLabel = GameManager::ReturnMoneyCode() + " " + Shop::curCooperativeProductPrice,
                 .IAP_ID = Shop::curCooperativeProductID});
    packages->Show(all, [this](ListRow& row, const ItemMallData& one) {
        DrawGood(row, one);
        auto buy = [self = Ref(this), id = one.IAP_ID] {
            if (self && !self->busy) self->StartTask(self->Work(self->Buy(id)));
        };
        ItemMallData described = one;
        if (auto* products = ProductsOf(tab)) described.slotDescription = About(*products->Find(one.IAP_ID));
        row.OnTap("", one.buyPossible ? std::function<void()>([=] { ShowDescription(described, buy); }) : nullptr);
    });
}

Task EventMallScreen::Buy(std::string product) { co_await Store::Buy(product); }

void EventMallScreen::OnOthersButtonClick() {
    if (!busy) PanelEntrances::Press("DiaChargeBenefitPanel");
}
