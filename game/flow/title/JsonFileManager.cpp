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

static std::string Indented(std::string_view json) {
    std::string text;
    std::size_t depth = 0;
    bool isInQuotes = false;
    for (std::size_t i = 0; i < json.size(); i++) {
        char c = json[i];
        auto newLine = [&] { text += "\n" + std::string(depth * 4, ' '); };
        if (isInQuotes) {
            text += c;
            if (c == '\\') {  // the letter behind it belongs to it, also a quotation mark
                i++;
                text += json[i];
            }
            isInQuotes = c != '"';
        } else if (c == '{' || c == '[') {
            text += c;
            depth++;
            if (json[i + 1] != '}' && json[i + 1] != ']') newLine();
        } else if (c == '}' || c == ']') {
            depth--;
            if (json[i - 1] != '{' && json[i - 1] != '[') newLine();
            text += c;
        } else {
            text += c;
            isInQuotes = c == '"';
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
