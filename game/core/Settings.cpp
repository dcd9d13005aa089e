#include "game/core/Settings.h"

#include <map>

#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "game/core/Game.h"

static void ReadSettings(const std::string& path, std::map<std::string, std::string, std::less<>>& values) {
    auto text = Files::Read(path);
    if (!text) return;
    for (auto& line : Split(*text, '\n')) {
        auto blank = line.find(' ');
        if (!line.empty() && line[0] != '#' && blank != line.npos)
            values[line.substr(0, blank)] = line.substr(line.find_first_not_of(' ', blank));
    }
}

static auto& Values() {
    static auto& values = *[] {
        auto* read = new std::map<std::string, std::string, std::less<>>;
        ReadSettings(Files::ContentFolder() + "/settings.txt", *read);
        if (const char* own = std::getenv("GAME_SETTINGS")) ReadSettings(own, *read);
        return read;
    }();
    return values;
}

std::string GameSettings::Get(std::string_view key, std::string_view fallback) {
    auto found = Values().find(key);
    return found == Values().end() ? std::string(fallback) : found->second;
}
void GameSettings::Set(std::string_view key, std::string_view value) {
    Values().insert_or_assign(std::string(key), std::string(value));
}
