#include "game/items/buying/Need.h"

#include "engine/data/Format.h"
#include "game/battle/skills/SkillsDataHandler.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/tables/Shop.h"
#include "game/core/text/Localization.h"
#include "game/net/ServerFunction.h"
#include "game/ui/DynamicErrorScreen.h"
#include "game/ui/DynamicYesNoConfirmationScreen.h"
#include "game/ui/UIScreenManager.h"

static int CountOf(const List<Need>& needs) {
    int count = 0;
    for (auto& need : needs) count += need.count;
    return count;
}

int PriceOf(const List<Need>& needs) {
    if (needs.empty()) return 0;
    auto& shop = GameDictionary::buyItemInfo;
    int full = 0;
    for (auto& need : needs) full += need.count * shop.GetPrice(need.product);
    float less = shop.GetDiscount(shop.GetDiscountType(needs[0].product), CountOf(needs));
    return int(std::nearbyint((1 - less) * float(full)));
}

static Task Buy(List<Need> needs, std::function<void()> bought) {
    List<int> products, counts;
    for (auto& need : needs) products.Add(need.product), counts.Add(need.count);
    co_await ServerFunction::Shop().BuyItemNoItemMallMulti(
        products, counts,
        [bought](auto&) {
            SoundManager::PlaySFX("BuySell");
            if (bought) bought();
            UIScreenManager::Redraw();
        },
        [] {});
}

void OfferMissing(List<Need> needs, std::function<void()> bought) {
    std::erase_if(needs, [](auto& need) { return need.count <= 0; });
    if (needs.empty()) return;
    if (!ServerFunction::Has<Shop_Instance>()) return void(DynamicErrorScreen::Say("Coming Soon!"));
    int price = PriceOf(needs);
    std::string question = Localization::Localize("A total of {0}\\n({1}Diamond)");
    DynamicYesNoConfirmationScreen::Ask(Format(question, CountOf(needs), price), [=] {
        if (GameInformation::PlayerGem() < price) return ServerFunction::Error::DiamondErrorPopup();
        CoroutineHandler::Instance()->RunCoroutine(Buy(needs, bought));
    });
}

std::int64_t SmithPrice(std::int64_t base) {
    constexpr int smithing = 104;
    auto skill = SkillsDataHandler::Instance().Find(smithing);
    int level = skill ? skill->skillLevel : 0;
    return std::llrint(double(base) * (1 - .04 * level));
}
