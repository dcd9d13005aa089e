// Texts in the player's language. Code and panels have keys; a key without a text is shown as it is.
#pragma once
#include "game/core/Game.h"

class Localization {
public:
    static std::string Localize(std::string_view key);
    // Translates a name as a whole, or else word by word. `tryWholeName`: only as a whole.
    static std::string LocalizeItemName(std::string_view name, bool tryWholeName = false);
    static std::string Level(const std::string& number);  // "Lv. 12"
    static std::string Level(int number) { return Level(std::to_string(number)); }
    static void Translate(const Node& widget);  // translates all texts below the widget, hidden ones, too
    static int GetFontSize();                   // larger for Korean phones

    static inline std::string currentLanguage;  // the phone's language
    static void SetDictionary(std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> texts);
};

// Lines "key = text", "//" starts a comment, "\n" in a text breaks its line, the last of equal keys counts.
std::unordered_map<std::string, std::string, TextHash, std::equal_to<>> ReadDictionary(std::string_view file);
