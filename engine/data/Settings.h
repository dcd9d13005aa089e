// Numbers and texts that this phone keeps. A change can be read at once; all are saved a second later, or at quit.
#pragma once
#include <string>
#include <string_view>

namespace engine {

class Settings {
public:
    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static int GetInt(std::string_view key, int otherwise = 0);
    static void SetInt(std::string_view key, int value);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static void SetFloat(std::string_view key, float value);
    static std::string GetText(std::string_view key, std::string_view otherwise = {});
    static void SetText(std::string_view key, std::string_view value);
    static void Save();    // writes them to the file now, if anything has changed
    static void Reload();  // drops unsaved changes and reads the file again
};

}  // namespace engine
