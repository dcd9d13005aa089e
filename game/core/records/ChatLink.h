// What others ask of the chat, whose client fills these.
#pragma once
#include <functional>
#include <string>

struct ChatLink {
    static inline int selectedItemIndex = 0;  // who reads what is written: 0 all here, 1 the party, 5 a dungeon
    static inline std::function<void(const std::string& name)> StartWhisperTo = [](auto&) {};  // opens the field for it
    static inline std::function<void(const std::string& sender, const std::string& text)> AddChat = [](auto&, auto&) {};
};
