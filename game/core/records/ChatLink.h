// What others ask of the chat, whose client fills these.
#pragma once
#include <functional>
#include <string>

struct ChatLink {
    static inline int selectedItemIndex = 0;  // who reads what is written: 0 all here, 1 the party, 5 a dungeon
    static inline std::function<void(bool open)> OpenChatBox = [](bool) {};
    static inline std::function<void(bool hidden)> hideChatUI = [](bool) {};
    static inline std::function<void(const std::string& name)> WhisperTo = [](auto&) {};  // opens the field for it
    static inline std::function<void()> ShowAgain;  // unless the player has folded it away
    static inline std::function<void(const std::string& sender, const std::string& text)> AddChat = [](auto&, auto&) {};
    static inline std::function<void()> SetupChannel = [] {};  // that of the village's room, once it is joined
    static inline std::function<void()> DisconnectFromChannel = [] {};
    static inline std::function<void(int kind)> ReloadChatContent = [](int) {
    };  // the kept messages: 0 channel, 5 dungeon
};
