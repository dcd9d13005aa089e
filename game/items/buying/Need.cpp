#include "game/items/buying/Need.h"

#include "engine/data/Format.h"
#include "engine/template/Templates.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/tables/Items.h"
#include "game/core/tables/Shop.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Shop.h"
#include "game/economy/offers/BuyItemPopUpScreen.h"
#include "game/items/buying/BuyMaterialsScreen.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/PanelEntrances.h"
#include "game/ui/UIScreenManager.h"

// --- Prices

std::string Need::Name() const {
    auto* kind = GameDictionary::FindEquipment(material);
    return kind ? kind->Equipment_Name : "";
}
int Need::ShopProductId() const { return GameDictionary::buyItemInfo.ProductOf(Name()); }

int TotalCountOf(const List<Need>& needs) {
    int count = 0;
    for (auto& need : needs) count += std::max(need.count, 0);
    return count;
}

float DiscountOf(const List<Need>& needs) {
    int count = TotalCountOf(needs);
    auto& shop = GameDictionary::buyItemInfo;
    return count ? shop.GetDiscount(shop.GetDiscountType(needs[0].ShopProductId()), count) : 0;
}
int PriceOf(const List<Need>& needs) {
    int full = 0;
    for (auto& need : needs)
        full += std::max(need.count, 0) * GameDictionary::buyItemInfo.GetPrice(need.ShopProductId());
    return int(std::nearbyint((1 - DiscountOf(needs)) * float(full)));
}

static int SmithSkillLevel(int craft) {
    auto skill = SkillsDataHandler::Instance().Find(craft);
    return skill ? skill->skillLevel : 0;
}
std::int64_t PriceWithSmithSkill(double basePrice) {
    constexpr int smithing = 104;
    return std::llrint(basePrice * (1 - 4 * SmithSkillLevel(smithing) / 100.));
}
double ChanceWithSmithSkill(SmithSkill skill, double baseChance) {
    return std::min(baseChance * (1 + 2 * SmithSkillLevel(skill) / 100.), 1.);
}

// --- Buying

static TaskOf<Answer> AskShopFor(const List<Need>& needs) {
    List<int> products, counts;
    for (auto& need : needs) {
        if (need.count <= 0) continue;
        products.Add(need.ShopProductId());
        counts.Add(need.count);
    }
    constexpr int darkCostumeStone = 101;  // this product is bought by the mall's own request
    auto& shop = ServerFunction::Shop();
    if (products.Count() > 1) return shop.BuyItemNoItemMallMulti(products, counts);
    if (products[0] == darkCostumeStone) return shop.Buy(products[0], counts[0]);
    return shop.BuyItemNoItemMall(products[0], counts[0]);
}

TaskOf<bool> BuyMissingMaterials(List<Need> needs) {
    if (GameInformation::PlayerGem() < PriceOf(needs)) {
        ServerFunction::Error::DiamondErrorPopup();
        co_return false;
    }
    Answer answer = co_await AskShopFor(needs);
    if (answer) SoundManager::PlaySFX("BuySell");
    co_return bool(answer);
}
static Task Buy(List<Need> needs, std::function<void()> onBought) {
    if (!co_await BuyMissingMaterials(std::move(needs))) co_return;
    if (onBought) onBought();
    UIScreenManager::Redraw();
}

static Task OpenMallAt(std::string material) {
    co_await PanelEntrances::Visit("ItemMallPanel");
    UIScreenManager::Instance()->CallScreen("ItemMallPanel", "Find", {material});
}
// If one of them can't be bought here, opens the mall, which may sell it, and returns true.
static bool SendToMall(const List<Need>& needs) {
    auto missing = std::ranges::find(needs, 0, &Need::ShopProductId);
    if (missing == needs.end()) return false;
    CoroutineHandler::Instance()->RunCoroutine(OpenMallAt(missing->Name()));
    return true;
}

void OfferMissingMaterials(List<Need> needs, std::function<void()> onBought) {
    std::erase_if(needs, [](auto& need) { return need.count <= 0; });
    if (needs.empty() || SendToMall(needs)) return;
    if (needs.Count() == 1) return BuyItemPopUpScreen::Offer(needs[0], std::move(onBought));
    std::string question =
        Format(Localization::Localize("A total of {0}\\n({1}Diamond)"), TotalCountOf(needs), PriceOf(needs));
    DynamicYesNoConfirmationScreen::Ask(question,
                                        [=] { CoroutineHandler::Instance()->RunCoroutine(Buy(needs, onBought)); });
}

void AskToPay(const std::string& purchase, std::int64_t price, std::string_view currency, std::function<void()> onYes) {
    std::string question =
        Format(Localization::Localize("Pay {0} {1}?"), Format("{0:n0}", price), Localization::Localize(currency));
    DynamicYesNoConfirmationScreen::Ask(purchase + "\n" + question, std::move(onYes));
}

void OfferMaterials(List<MaterialOfferPage> pages, int firstPage, std::function<void(int page)> onBought) {
    if (pages.empty()) return;
    for (auto& page : pages)
        if (SendToMall(page.needs)) return;
    auto screens = UIScreenManager::Instance();
    screens->Show("BuyMaterialsPanel");
    if (auto shop = screens->Open<BuyMaterialsScreen>("BuyMaterialsPanel"))
        shop->Offer(std::move(pages), firstPage, std::move(onBought));
}

void OfferProduct(const std::string& picture, const std::string& product) {
    constexpr const char* panel = "AdPopUpPanel";
    if (product.empty() || !Templates::Find(panel)) return;
    auto screens = UIScreenManager::Instance();
    screens->Show(panel);
    constexpr int firstLayout = 1;  // of the buttons on the picture
    screens->CallScreen(panel, "SetPosition", {firstLayout});
    screens->CallScreen(panel, "init", {picture, picture + "Button", product});
}
