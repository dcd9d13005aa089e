#include "game/flow/title/JsonFileManager.h"

#include "engine/data/Files.h"
#include "game/core/records/JsonData.h"

RECORD(tagJsonDataComic, listStr)
RECORD(tagJsonDataTest, nValue, fValue, strValue)
FIELDS(ComicManager, SingletonParent)

List<tagJsonDataComic> JsonFileManager::LoadComic(std::string_view json) {
    return JsonData::FromJson<tagJsonDataComic>(json);
}
List<tagJsonDataTest> JsonFileManager::LoadTest(std::string_view json) {
    return JsonData::FromJson<tagJsonDataTest>(json);
}

// Returns the quoted text that begins at `start`, with its quotation marks.
static std::string_view QuotedAt(std::string_view json, std::size_t start) {
    std::size_t end = start + 1;
    while (end < json.size() && json[end] != '"') {
        const bool isEscape = json[end] == '\\';  // the letter behind it belongs to it, also a quotation mark
        end += isEscape ? 2 : 1;
    }
    return json.substr(start, end + 1 - start);
}
static bool IsOpening(char c) { return c == '{' || c == '['; }
static bool IsClosing(char c) { return c == '}' || c == ']'; }

static std::string Indented(std::string_view json) {
    std::string text;
    std::size_t depth = 0;
    auto newLine = [&text, &depth] { text += "\n" + std::string(depth * 4, ' '); };
    for (std::size_t i = 0; i < json.size(); i++) {
        const char c = json[i];
        if (c == '"') {
            const std::string_view quoted = QuotedAt(json, i);
            text += quoted;
            i += quoted.size() - 1;
        } else if (IsOpening(c)) {
            text += c;
            depth++;
            if (!IsClosing(json[i + 1])) newLine();
        } else if (IsClosing(c)) {
            depth--;
            if (!IsOpening(json[i - 1])) newLine();
            text += c;
        } else {
            text += c;
            if (c == ':') text += ' ';
            if (c == ',') newLine();
        }
    }
    return text;
}

static std::string PathOf(const std::string& folder, const std::string& file) {
    return Files::DataPath("JsonData/" + folder + "/" + file + ".json");
}
void JsonFileManager::SaveComic(const std::string& folder, const std::string& file,
                                const List<tagJsonDataComic>& pages) {
    constexpr const char* isUtf8 = "\xEF\xBB\xBF";  // so that editors read it as UTF-8
    Files::Write(PathOf(folder, file), isUtf8 + Indented(JsonData::ToJson(pages)));
}
void JsonFileManager::SaveTest(const std::string& folder, const std::string& file, const List<tagJsonDataTest>& list) {
    Files::Write(PathOf(folder, file), Indented(JsonData::ToJson(list)));
}

Ref<Component> ComicManager::Add(const std::string& name, Ref<Component> comic) {
    return m_dicComic.try_emplace(name, comic).first->second;
}
Ref<Component> ComicManager::Find(const std::string& name) const {
    auto comic = m_dicComic.find(name);
    if (comic == m_dicComic.end()) Fail("There is no comic " + name);
    return comic->second;
}
