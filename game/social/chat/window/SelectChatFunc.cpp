#include "game/social/chat/window/SelectChatFunc.h"

#include "engine/ui/Graphics.h"
#include "game/core/records/ChatLink.h"
#include "game/core/text/Localization.h"
#include "game/social/chat/ChatUI.h"
#include "game/social/chat/window/ChatContent.h"

static Ref<DropDown> Make(const Ref<Node>& on, const List<std::string>& options, int value) {
    Ref<DropDown> list = on->Add<DropDown>();
    list->options = options;
    list->value = value;
    list->label = on->GetInChildren<Text>();
    return list;
}

Ref<DropDown> SelectChatFunc::ComboBox(const Ref<Node>& parent) {
    static constexpr std::pair<const char*, int> tabs[] = {{"General", ChatUI::Normal},
                                                           {"World Chat", ChatUI::Normal},
                                                           {"Party", ChatUI::Party},
                                                           {"Private", ChatUI::Whisper}};
    List<std::string> names;
    int open = 0;  // the first of the two rows for `Normal`, unless another tab is chosen
    for (auto& [name, tab] : tabs) {
        if (tab == ChatLink::selectedItemIndex && tab != ChatUI::Normal) open = names.Count();
        names.Add(Localization::Localize(name));
    }
    Ref<DropDown> list = Make(parent, names, open);
    list->onChanged.Add([](int index) {
        if (auto chat = ChatContent::Get()) chat->Choose(tabs[index].second);
    });
    return list;
}

Ref<DropDown> SelectChatFunc::PlayerComboBox(const Ref<Node>& parent, const List<std::string>& toChatPayerList) {
    selectedPlayerIndex = -1;
    Ref<DropDown> list = Make(parent, toChatPayerList, selectedPlayerIndex);
    list->onChanged.Add([toChatPayerList](int index) {
        selectedPlayerIndex = index;
        ChatLink::StartWhisperTo(toChatPayerList[index]);
    });
    return list;
}
