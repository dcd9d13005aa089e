#include "game/core/text/Localization.h"

#include "engine/data/Format.h"
#include "engine/device/Device.h"
#include "engine/ui/Graphics.h"
#include "game/core/records/BuildData.h"

using Texts = std::unordered_map<std::string, std::string, TextHash, std::equal_to<>>;

static Texts& Dictionary() {
    static auto& texts = *new Texts;
    return texts;
}

void Localization::SetDictionary(Texts texts) { Dictionary() = std::move(texts); }

static std::string ReplaceAll(std::string text, std::string_view what, std::string_view with) {
    for (std::size_t at = 0; (at = text.find(what, at)) != text.npos; at += with.size())
        text.replace(at, what.size(), with);
    return text;
}
static std::string UnescapeLineBreaks(std::string text) {  // some files write a line break as \r\n, not \n
    return ReplaceAll(ReplaceAll(std::move(text), "\\r", ""), "\\n", "\n");
}

std::string Localization::Localize(std::string_view key) {
    if (key.empty()) return {};
    std::string written = ReplaceAll(std::string(key), "\n", "\\n");  // as the language files have it
    for (auto& wanted : {written + " Mobile", written})
        if (auto found = Dictionary().find(wanted); found != Dictionary().end()) return found->second;
    return UnescapeLineBreaks(std::string(key));
}

std::string Localization::Level(const std::string& number) { return Localize("Lv.") + " " + number; }

std::string Localization::LocalizeItemName(std::string_view name, bool tryWholeName) {
    std::string whole = Localize(name);  // some languages put the words of a name in another order
    using enum BuildData::LocateType;
    auto locate = BuildData::Instance().locate;
    bool isEnglish =
        locate != Korea && locate != Thailand && locate != Vietnam && locate != Taiwan && locate != Vietnam2;
    if (tryWholeName || isEnglish || whole != name) return whole;
    std::string all;
    for (auto& word : Split(name, ' ')) all += Localize(word) + " ";
    all.pop_back();
    return all;
}

void Localization::Translate(const Node& widget) {
    for (auto& text : widget.GetAllInChildren<Text>(true)) {
        text->text = Localize(text->text);
        if (text->font.empty()) text->font = "NotoSansCJKkr-Black";
    }
}

int Localization::GetFontSize() { return Device::Language() == "Korean" ? 26 : 20; }

static std::string_view Trim(std::string_view text) {
    enum End { Front, Back };
    auto sizeOfBlankAt = [&text](End end) -> std::size_t {  // in bytes; 0: there is no blank
        for (std::string_view blank : {" ", "\t", "\xC2\xA0", "\xE3\x80\x80", "\xE2\x80\x89", "\xE2\x80\x83"})
            if (end == Front ? text.starts_with(blank) : text.ends_with(blank)) return blank.size();
        return 0;
    };
    while (auto size = sizeOfBlankAt(Front)) text.remove_prefix(size);
    while (auto size = sizeOfBlankAt(Back)) text.remove_suffix(size);
    return text;
}

Texts ReadDictionary(std::string_view file) {
    Texts texts;
    while (true) {
        while (!file.empty() && static_cast<unsigned char>(file[0]) < 32) file.remove_prefix(1);
        if (file.empty()) return texts;
        auto end = std::min(file.find_first_of("\r\n"), file.size());
        std::string_view line = file.substr(0, end);
        file.remove_prefix(end);
        if (line.starts_with("//")) continue;
        // Several "=" in a row count as one.
        auto keyStart = line.find_first_not_of('=');
        if (keyStart == line.npos) continue;
        auto keyEnd = line.find('=', keyStart);
        auto valueStart = line.find_first_not_of('=', keyEnd);
        if (keyEnd == line.npos || valueStart == line.npos) continue;
        std::string text = UnescapeLineBreaks(std::string(Trim(line.substr(valueStart))));
        texts.insert_or_assign(std::string(Trim(line.substr(keyStart, keyEnd - keyStart))), std::move(text));
    }
}
