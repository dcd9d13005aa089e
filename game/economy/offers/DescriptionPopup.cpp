#include "game/economy/offers/DescriptionPopup.h"

#include "engine/ui/Graphics.h"
#include "game/core/formulas/BigNumbers.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/text/Localization.h"
#include "game/economy/mall/Goods.h"
#include "game/items/detail/Previews.h"
#include "game/ui/UIScreenManager.h"

void ShowDescription(const DescriptionPopup& thing) {
    constexpr const char* panel = "ItemDescriptionPanel";
    SoundManager::PlayButtonTapSFX();
    auto screens = UIScreenManager::Instance();
    screens->ForceHide(panel);  // the open window may describe another thing
    auto screen = screens->Show(panel).As<ItemDescriptionScreen>();
    if (!screen) return;
    screen->titleText->text = thing.title;
    screen->descriptionText->text = thing.words;
    screen->itemIcon->sprite = thing.icon;
    if (thing.frame) screen->itemSlot->sprite = thing.frame;
    if (thing.buy)
        screen->SetActionButton(thing.action, [buy = thing.buy] {
            UIScreenManager::Instance()->ForceHide(panel);
            buy();
        });
}

void ShowDescription(const ItemMallData& product, std::function<void()> buy) {
    ShowDescription({.title = TitleOf(product),
                     .words = Localization::Localize(product.slotDescription),
                     .icon = PictureOf(product),
                     .action = Localization::Localize("Buy") + ": " + PriceOf(product),
                     .buy = std::move(buy)});
}

void ShowRewardWithDetails(const Reward& reward, ItemSlot& cell, std::string words) {
    reward.Show(cell);
    cell.SetClickEvent([cell = Ref(&cell), title = reward.Words(), words] {
        ShowDescription({.title = title,
                         .words = Localization::Localize(words),
                         .icon = cell->itemImage->sprite,
                         .frame = cell->backgroundImage->sprite});
    });
}

std::string ShowRewardInRow(const Reward& reward, ItemSlot& cell) {
    reward.Show(cell);
    cell.SetItemCount(0);
    bool isMoney = reward.kind < ItemSlot::Empty;  // its picture has no ground of its own
    if (isMoney)
        cell.SetItemImage(cell.itemImage->sprite, Sprites::Find("renewuiresource", ItemString::itemBackground[1]));
    std::string count = GameFormulas::DetailWindowDamageViewType(double(reward.count));
    return reward.Words() + (reward.count > 1 ? " x " + count : "");
}
