// Addresses, keys, and the secret words that sign requests: none of them stands in the code or in a log. They are read
// from content/settings.txt; the file that $GAME_SETTINGS names overrides it, and Set overrides both.
#pragma once
#include <string>
#include <string_view>

class GameSettings {
public:
    static std::string Get(std::string_view key, std::string_view fallback = {});
    static void Set(std::string_view key, std::string_view value);
};
