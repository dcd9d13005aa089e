// A closer look at something that is offered or won: what it is, and maybe a button that buys it.
#pragma once
#include "engine/draw/Sprite.h"
#include "game/core/records/ItemMallData.h"
#include "game/items/rewards/Reward.h"

struct Described {
    std::string title, words;
    Sprite icon, frame{};
    std::string action{};            // on the button; none: there is nothing to buy
    std::function<void()> buy = {};  // once the window has closed
};
void Describe(const Described& thing);
void Describe(const ItemMallData& product, std::function<void()> buy);
void ShowAndDescribe(const Reward& reward, ItemSlot& cell, std::string words = {});  // which a tap on the cell does
