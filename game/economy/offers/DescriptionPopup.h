// A window that describes something that is offered or won. It can have a button that buys it.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/records/ItemMallData.h"
#include "game/items/rewards/Reward.h"

struct DescriptionPopup {
    std::string title, words;
    Sprite icon, frame{};
    std::string action{};            // the button's text; "": nothing can be bought
    std::function<void()> buy = {};  // called after a tap on that button, once the window has closed
};
void ShowDescription(const DescriptionPopup& thing);
void ShowDescription(const ItemMallData& product, std::function<void()> buy);
// Draws the reward in the cell. A tap on the cell opens a description with `words`.
void ShowRewardWithDetails(const Reward& reward, ItemSlot& cell, std::string words = {});
// Draws the reward in a list's row. Returns its name with the amount, which would cover a small picture.
std::string ShowRewardInRow(const Reward& reward, ItemSlot& cell);
