// What other code needs of the chat. The chat's window sets these functions.
#pragma once
#include <functional>
#include <string>

struct ChatLink {
    static inline int selectedItemIndex = 0;  // the chosen tab of ChatUI, which decides who gets the player's messages
    // Opens the input field for a private message to this player.
    static inline std::function<void(const std::string& name)> StartWhisperTo = [](auto&) {};
    static inline std::function<void(const std::string& sender, const std::string& text)> AddChat = [](auto&, auto&) {};
};
