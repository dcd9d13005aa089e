// Drop-down lists of the chat's tabs and of players to whisper to. The chat window uses buttons instead.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/Game.h"

struct SelectChatFunc {
    static Ref<DropDown> ComboBox(const Ref<Node>& parent);  // a list of the tabs: the chosen one opens
    static Ref<DropDown> PlayerComboBox(const Ref<Node>& parent, const List<std::string>& toChatPayerList);
    static inline int selectedPlayerIndex = -1;  // index in that list; -1: none chosen yet
};
