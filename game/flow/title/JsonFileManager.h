// The comic's pages as files, to read and, for who draws new ones, to write.
#pragma once
#include <map>

#include "game/core/runtime/Singleton.h"

struct tagJsonDataComic {
    List<std::string> listStr;  // what a page says, one after the other
};
struct tagJsonDataTest {
    int nValue = 0;
    float fValue = 0;
    std::string strValue;
};

struct JsonFileManager {
    static List<tagJsonDataComic> LoadComic(std::string_view json);
    static List<tagJsonDataTest> LoadTest(std::string_view json);
    // Into "JsonData" in the player's folder.
    static void SaveComic(const std::string& folder, const std::string& file, const List<tagJsonDataComic>& pages);
    static void SaveTest(const std::string& folder, const std::string& file, const List<tagJsonDataTest>& list);
};

// Comics by name, of which the title's is none.
class ComicManager : public Singleton<ComicManager> {
public:
    Ref<Component> Add(const std::string& name, Ref<Component> comic);  // the first of a name stays
    Ref<Component> Find(const std::string& name) const;                 // fails for an unknown one

private:
    std::map<std::string, Ref<Component>> m_dicComic;
};
