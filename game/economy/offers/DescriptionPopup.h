// A closer look at something that is offered or won: what it is, and maybe a button that buys it.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/records/ItemMallData.h"
#include "game/items/rewards/Reward.h"

struct DescriptionPopup {
    std::string title, words;
    Sprite icon, frame{};
    std::string action{};            // on the button; none: there is nothing to buy
    std::function<void()> buy = {};  // once the window has closed
};
void ShowDescription(const DescriptionPopup& thing);
void ShowDescription(const ItemMallData& product, std::function<void()> buy);
// a tap on the cell shows `words`
void ShowRewardWithDetails(const Reward& reward, ItemSlot& cell, std::string words = {});
