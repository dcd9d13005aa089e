// Texts in the player's language. Code and panels hold keys; one that is not known shows as itself.
#pragma once
#include "game/core/Game.h"

class Localization {
public:
    static std::string Localize(std::string_view key);
    // A name word by word; with the flag a text for the whole wins.
    static std::string LocalizeItemName(std::string_view name, bool tryWholeName = false);
    static std::string Level(const std::string& number);  // "Lv. 12", wherever one is shown
    static std::string Level(int number) { return Level(std::to_string(number)); }
    static void Translate(const Node& widget);  // all texts below it, which hold keys, and those that are hidden
    static int GetFontSize();                   // larger for Korean phones

    static inline std::string currentLanguage;  // the phone's
    static void SetDictionary(std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> texts);
};

// Lines "key = text", "//" starts a comment, "\n" in a text breaks its line, the last of equal keys counts.
std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> ReadDictionary(std::string_view file);
