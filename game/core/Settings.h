// Addresses, keys and signing words: never in the code, never in a log. From content/settings.txt, over which a file
// named by $GAME_SETTINGS and single values set by the program go.
#pragma once
#include <string>
#include <string_view>

class GameSettings {
public:
    static std::string Get(std::string_view key, std::string_view fallback = {});
    static void Set(std::string_view key, std::string_view value);
};
