// Reads the comic's pages from files, and writes them for new comics.
#pragma once
#include <map>

#include "game/core/runtime/Singleton.h"

struct tagJsonDataComic {
    List<std::string> listStr;  // the texts of a page, in order
};
struct tagJsonDataTest {
    int nValue = 0;
    float fValue = 0;
    std::string strValue;
};

struct JsonFileManager {
    static List<tagJsonDataComic> LoadComic(std::string_view json);
    static List<tagJsonDataTest> LoadTest(std::string_view json);
    // These write into the folder "JsonData" in the player's folder.
    static void SaveComic(const std::string& folder, const std::string& file, const List<tagJsonDataComic>& pages);
    static void SaveTest(const std::string& folder, const std::string& file, const List<tagJsonDataTest>& list);
};

// Comics by name. The title's comic is not among them.
class ComicManager : public Singleton<ComicManager> {
public:
    Ref<Component> Add(const std::string& name, Ref<Component> comic);  // if the name is taken, the first comic stays
    Ref<Component> Find(const std::string& name) const;                 // throws for an unknown name

private:
    std::map<std::string, Ref<Component>> m_dicComic;
};
