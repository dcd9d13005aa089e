// The six extra options that weapons and armour have from level 75 on. A tap opens a slot, or changes its option.
#pragma once
#include "game/core/Game.h"
#include "game/items/Thing.h"

constexpr int minItemLevelForOptions = 75;

class ItemOptionSlot : public Component {
public:
    enum class OptionState { Open, LvLock, ItemLock };
    int m_optionIndex = 0;  // from 1
    Ref<Text> m_optionNameLabel, m_optionAttLabel;
    Ref<Text> whatUnlocks;  // shown with `lock` instead of the other two
    Ref<Node> lock;
    OptionState m_slotState = OptionState::LvLock;

    void Show(const Thing& piece);  // no piece: hides it
    void OnClickOptionSlot();

private:
    void WriteOption(const TierOption::Line& option);
    void WriteWhatUnlocks();
    int kind = 0, id = 0, level = 0;
};
