// Names in strings, which no compiler checks: a misspelt panel does not open, a sound is not heard, a table's column
// reads as 0, and a call reaches no other player's game. Also hooks that nobody sets, and classes that nobody uses.
#include <gtest/gtest.h>

#include <filesystem>
#include <regex>
#include <set>

#include "engine/data/Files.h"
#include "engine/data/Json.h"
#include "engine/template/Templates.h"
#include "engine/world/Shape.h"
#include "game/Start.h"
#include "game/core/Game.h"
#include "sandbox/core/Tables.h"

static const std::string root = Files::ContentFolder() + "/../";

static std::set<std::string> Found(const std::string& code, const char* pattern) {
    std::set<std::string> found;
    std::regex expression(pattern);
    for (std::sregex_iterator at(code.begin(), code.end(), expression), end; at != end; ++at) found.insert((*at)[1]);
    return found;
}
static std::set<std::string> ReadQuotedNames(const char* list) {
    return Found(Files::Read(root + "game/" + list).value(), R"re(=\s+"([^"]+)")re");
}

struct Names : testing::Test {
    std::map<std::string, std::string> files, templates;  // the files' text by path; tests are left out
    void SetUp() override {
        for (const char* folder : {"game", "content"})
            for (auto& file : std::filesystem::recursive_directory_iterator(root + folder)) {
                std::string path = file.path().string().substr(root.size());
                if ((path.ends_with(".cpp") || path.ends_with(".h")) && !path.ends_with("_test.cpp"))
                    files[path] = Files::Read(root + path).value();
                if (path.ends_with(".ui")) templates[path] = Files::Read(root + path).value();
            }
        EXPECT_GT(files.size(), 100u);
        EXPECT_GT(templates.size(), 50u);
    }
};

TEST_F(Names, OfPanelsAndSoundsStandOnTheirLists) {
    GameStart::Prepare();
    std::set<std::string> panels = ReadQuotedNames("ui/ScreenNames.h"),
                          sounds = ReadQuotedNames("core/sound/AudioNames.h");
    for (auto& panel : Templates::Names("panel")) panels.insert(panel);
    for (auto& [path, code] : files) {
        for (auto& panel : Found(code, R"re("(\w*(?:Panel|Paenl)(?!ResetRPC)\w*)")re"))
            EXPECT_TRUE(panels.contains(panel)) << panel << " in " << path;
        for (auto& sound : Found(code, R"re(SoundManager::(?:Play|Stop)\w+\("([^"]+)")re"))
            EXPECT_TRUE(sounds.contains(sound)) << sound << " in " << path;
    }
    for (auto& [path, lines] : templates)  // checks the panels that buttons open
        for (auto& panel : Found(lines, R"re(\b(?:Press|Open|OpenPanel|GoTo)\(([A-Za-z][^)]*)\))re"))
            EXPECT_TRUE(Templates::Find(panel)) << panel << " in " << path;
    Templates::Clear();
}

// Code that waits until a certain hit box strikes never runs if no object has a box with this name.
TEST_F(Names, OfStrikingBoxesStandOnObjects) {
    GameStart::Prepare();
    std::set<std::string> boxes, wanted;
    for (auto& object : Templates::Names("object"))
        for (auto& shape : Templates::Find(object)->GetAllInChildren<Shape>(true)) boxes.insert(shape->node->name);
    for (auto& [path, code] : files) wanted.merge(Found(code, R"re((?:colName ==|lastHitBoxName =) "([^"]+)")re"));
    EXPECT_FALSE(wanted.empty());
    for (auto& box : wanted) EXPECT_TRUE(boxes.contains(box)) << box;
    Templates::Clear();
}

TEST_F(Names, OfHooksAreFilled) {
    static const std::set<std::string> told{"onMouseDownEvent"};  // called, but not needed by any feature yet
    std::string all;
    for (auto& [path, code] : files) all += code;
    for (auto& hook : Found(all, R"re(inline std::(?:vector<std::)?function<[^;=]*>>? (\w+);)re")) {
        bool isFilled = all.find(hook + " =") != all.npos || all.find(hook + ".push_back(") != all.npos;
        EXPECT_TRUE(isFilled || told.contains(hook)) << hook;
    }
}

// Shared state that is written but never read is useless, yet everybody who changes the game has to maintain it.
TEST_F(Names, OfSharedStateAreRead) {
    // These are kept for features that do not use them yet.
    static const std::set<std::string> results{"AchievementsToNotify", "EntryImpossible", "WaitEntry",
                                               "friendPlayersList"};
    const std::regex comment("//[^\n]*"), declared(R"re(\ninline (?!const)[^;(]*;)re"),
        ends(R"re(ResetOn\w+\([^;]*)re");
    std::set<std::string> state;
    std::string all;
    for (auto& [path, code] : files) {
        std::string plain = std::regex_replace(code, comment, "");
        if (path.starts_with("game/core/state/") && path.ends_with(".h")) {
            for (std::sregex_iterator at(plain.begin(), plain.end(), declared), end; at != end; ++at)
                state.merge(Found(at->str(), R"re(\b([A-Za-z]\w*)(?= =|,|;|\{))re"));
            plain = std::regex_replace(plain, declared, "");
        }
        all += std::regex_replace(plain, ends, "");
    }
    EXPECT_GT(state.size(), 300u);
    auto isWord = [](char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; };
    for (auto& name : state) {
        bool isRead = false;
        for (auto at = all.find(name); at != all.npos && !isRead; at = all.find(name, at + 1)) {
            std::string_view after = std::string_view(all).substr(at + name.size());
            bool isWritten = after.starts_with(" = ") || after.starts_with(" += ") || after.starts_with("++") ||
                             after.starts_with(".clear()") || after.starts_with(".Add(");
            isRead = !isWord(all[at - 1]) && !isWord(after[0]) && !isWritten;
        }
        EXPECT_TRUE(isRead || results.contains(name)) << name;
    }
}

// Collects the names of columns, also those in nested lists.
static void AddColumns(const JSONNode& names, std::set<std::string>& columns) {
    for (int i = 0; i < names.Count(); i++)
        if (names[i].kind() == JSONNode::Kind::Array)
            AddColumns(names[i], columns);
        else
            columns.insert(names[i].AsText());
}
static void FindColumns(const JSONNode& table, std::set<std::string>& columns) {
    if (table.kind() == JSONNode::Kind::Array && table.Count() && table[0].kind() == JSONNode::Kind::Array &&
        table[0].Count() && table[0][0].kind() == JSONNode::Kind::Text)
        return AddColumns(table[0], columns);
    for (int i = 0; i < table.Count(); i++) FindColumns(table[i], columns);
}
TEST_F(Names, OfTheServersColumnsAreRead) {
    static const std::set<std::string> byPlace{"Monsters"};
    std::string all;
    for (auto& [path, code] : files) all += code;
    std::size_t count = 0;
    for (auto& file : std::filesystem::directory_iterator(sandbox::TablesFolder())) {
        std::set<std::string> columns;
        FindColumns(sandbox::ReadTable(file.path()), columns);
        count += columns.size();
        for (auto& column : columns)
            EXPECT_TRUE(byPlace.contains(column) || all.find('"' + column + '"') != all.npos)
                << column << " in " << file.path().filename();
    }
    EXPECT_GT(count, 100u);
    auto written = Found(Files::Read(root + "sandbox/core/tables.cpp").value(), R"re(\["(\w+)"\])re");
    EXPECT_GT(written.size(), 20u);
    for (auto& column : written) EXPECT_TRUE(all.find('"' + column + '"') != all.npos) << column;
}

TEST_F(Names, OfCallsToOtherGamesAreHeard) {
    static const std::set<std::string> byOthersOnly{"PartyMasterChangeRPC", "SendingMyPartyInfo"};
    std::set<std::string> heard;
    std::map<std::string, std::string> calls;
    for (auto& [path, code] : files) {
        for (auto& list : Found(code, R"re(\n(?:PEER|OWNER)_CALLS\(\w+,([^;{}]+)\)\n)re"))
            heard.merge(Found(list, R"re((\w+))re"));
        if (path.find("/older/") != path.npos) continue;
        const char* said =
            R"re((?:\b(?:SendCall|Call|SendToPlayer)\(\s*[^",;]+,|(?:Lobby::SendCall|SendToTeam)\()\s*"(\w+)")re";
        for (auto& call : Found(code, said)) calls[call] = path;
    }
    EXPECT_GT(calls.size(), 50u);
    for (auto& [call, path] : calls)
        EXPECT_TRUE(heard.contains(call) || byOthersOnly.contains(call)) << call << " in " << path;
}

// If two types have the same name, the linker may use one's constructor for both.
TEST_F(Names, OfTypesAreTakenOnce) {
    const std::regex small("\nnamespace (\\w+ )?\\{\n.*\n\\}(?=\n)");
    const std::regex line(
        R"re(\n(?:(namespace .*\{)|\}  // namespace|(?:struct|class|enum|enum class) (\w+)(?: final)?(?: :| \{)))re");
    std::map<std::string, std::string> places;
    for (std::string house : {"engine", "sandbox", "game", "tests"})
        for (auto& file : std::filesystem::recursive_directory_iterator(root + house)) {
            std::string path = file.path().string().substr(root.size()), within;
            bool isElsewhere = path.ends_with("_test.cpp") && (house == "engine" || house == "sandbox");
            if (isElsewhere || !(path.ends_with(".cpp") || path.ends_with(".h"))) continue;
            std::string code = std::regex_replace("\n" + Files::Read(root + path).value(), small, "");
            for (std::sregex_iterator at(code.begin(), code.end(), line), end; at != end; ++at) {
                if ((*at)[1].matched)
                    within += '/' + at->str(1);
                else if (!(*at)[2].matched)
                    within.resize(within.rfind('/'));
                else if (within.find("/namespace {") == within.npos) {
                    auto [first, isNew] = places.emplace(within + at->str(2), path);
                    EXPECT_TRUE(isNew) << at->str(2) << " in " << path << " and " << first->second
                                       << ": put one that only its file uses into namespace {";
                }
            }
        }
    EXPECT_GT(places.size(), 1000u);
}

// Classes that no object has and no code creates belong into a folder older/. Otherwise readers would think that the
// game still uses them.
TEST_F(Names, OfClassesAreUsed) {
    std::set<std::string> onObjects, used;
    std::map<std::string, std::string> classes, aside;
    auto isAside = [](const std::string& path) {
        return path.find("/older/") != path.npos || path.starts_with("game/debug/");
    };
    for (auto& [path, lines] : templates)
        if (!isAside(path)) {
            onObjects.merge(Found(lines, R"re( \+(\w+))re"));
            used.merge(Found(lines, R"re(=(\w+))re"));
        }
    for (auto& [path, code] : files) {
        for (auto& name : Found(code, R"re(\nFIELDS\((\w+))re")) (isAside(path) ? aside : classes)[name] = path;
        if (isAside(path)) continue;
        used.merge(Found(code, R"re(\b(?:Add|GetOrAdd|Singleton|MonoSingleton|Single)<(\w+)>)re"));
        used.merge(Found(code, R"re(\b(?:class|struct) \w+ : (?:public )?(\w+))re"));
        used.merge(Found(code, R"re(spawnerClass = "(\w+)")re"));
    }
    EXPECT_GT(classes.size(), 500u);
    for (auto& [name, path] : classes)
        EXPECT_TRUE(onObjects.contains(name) || used.contains(name)) << name << " in " << path;
    for (auto& [name, path] : aside) EXPECT_FALSE(onObjects.contains(name)) << name << " in " << path;
}

// A component is also found by its base class, but only by the one that its FIELDS list names.
TEST_F(Names, OfWhatAClassIsBuiltOnStandOnItsList) {
    std::map<std::string, std::string> above, listed;
    auto read = [](const std::string& code, const char* pattern, auto& into) {
        std::regex expression(pattern);
        for (std::sregex_iterator at(code.begin(), code.end(), expression), end; at != end; ++at)
            into.emplace((*at)[1], (*at)[2]);
    };
    for (auto& [path, code] : files) {
        read(code, R"re(\b(?:class|struct) (\w+)(?: final)? : (?:public )?(\w+))re", above);
        read(code, R"re(\nFIELDS\((\w+),\s+(\w+))re", listed);
    }
    EXPECT_GT(listed.size(), 500u);
    for (auto& [name, base] : listed) {
        auto has = [&](const std::string& one) { return one == "Component" || listed.contains(one) || FindClass(one); };
        std::string up = above[name];
        while (!has(up) && above.contains(up)) up = above[up];  // some classes have no FIELDS list
        // If no such class is found, the base class is a parameter of a C++ template.
        if (has(up)) EXPECT_EQ(base, up) << name;
    }
}
