#include "game/economy/offers/BuyItemPopUpScreen.h"

#include "engine/data/Format.h"
#include "engine/ui/Graphics.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Currency.h"
#include "game/core/text/Localization.h"
#include "game/items/slots/ItemSlot.h"
#include "game/ui/ShowPanel.h"
#include "game/ui/UIScreenManager.h"

FIELDS(BuyItemPopUpScreen, BenchScreen, buyItemSlot, content)
CALLS(BuyItemPopUpScreen, OnClickBuyButton)

void BuyItemPopUpScreen::Offer(const Need& need, std::function<void()> onSuccess) {
    constexpr const char* panel = "BuyItemPopUpScreen";
    auto screen = ShowPanel<BuyItemPopUpScreen>(panel);
    if (!screen || screen->busy) return;
    screen->need = need;
    screen->BuySuccessAction = std::move(onSuccess);
    screen->buyItemSlot->SetItemImage(ItemSlot::Material, need.Name());
    screen->buyItemSlot->SetItemCount(need.count);
    screen->content->text =
        need.count == 1 ? Format(Localization::Localize("Do you want to purchase 1 {0}?\\n({1}Diamond)"),
                                 Localization::Localize(need.Name()), PriceOf({need}))
                        : Format(Localization::Localize("A total of {0}\\n({1}Diamond)"), need.count, PriceOf({need}));
    if (!need.words.empty()) screen->content->text = Localization::Localize(need.words) + "\n" + screen->content->text;
}

void BuyItemPopUpScreen::OnClickBuyButton() {
    if (busy) return;
    SoundManager::PlayButtonTapSFX();
    StartTask(Work(Buy(need)));
}
Task BuyItemPopUpScreen::Buy(Need need) {
    constexpr int darkStone = 1136;  // its offer stays open if diamonds are lacking, so that the player can get some
    bool bought = co_await BuyMissingMaterials({need});
    if (!bought && need.material == darkStone && GameInformation::PlayerGem() < PriceOf({need})) co_return;
    auto then = std::exchange(BuySuccessAction, {});
    ActiveScreen::OnBack();
    if (bought && then) then();
}
