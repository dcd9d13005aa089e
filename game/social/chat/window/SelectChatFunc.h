// The chat's tabs, and whom one can whisper to, as lists that fold out. The window has buttons instead.
#pragma once
#include "engine/ui/Controls.h"
#include "game/core/Game.h"

struct SelectChatFunc {
    static Ref<DropDown> ComboBox(const Ref<Node>& parent);  // its choice is the open tab
    static Ref<DropDown> PlayerComboBox(const Ref<Node>& parent, const List<std::string>& toChatPayerList);
    static inline int selectedPlayerIndex = -1;  // in that list; none yet
};
