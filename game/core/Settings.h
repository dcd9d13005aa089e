// Addresses, keys and signing words, which stand neither in the code nor in a log. They are read from
// content/settings.txt; the file that $GAME_SETTINGS names overrides it, and Set overrides both.
#pragma once
#include <string>
#include <string_view>

class GameSettings {
public:
    static std::string Get(std::string_view key, std::string_view fallback = {});
    static void Set(std::string_view key, std::string_view value);
};
