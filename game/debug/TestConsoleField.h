// What the room says of itself, over every scene, for whoever tries things out. The key E hides it and shows it again.
#pragma once
#include "game/core/runtime/Singleton.h"

class TestConsoleField : public MonoSingleton<TestConsoleField> {
public:
    void AddText(const std::string& key, const std::string& value);  // a known key keeps its line
    void DeleteAll() { lines.clear(); }
    void OnCreated() override;
    void OnFrame() override;

private:
    List<std::pair<std::string, std::string>> lines;
    Ref<Text> testText;
    bool isView = true;
};
