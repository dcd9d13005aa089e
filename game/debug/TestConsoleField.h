// Shows developers the room's name, its master and its player limit over every scene. The key E hides it.
#pragma once
#include "game/core/runtime/Singleton.h"

class TestConsoleField : public MonoSingleton<TestConsoleField> {
public:
    void AddText(const std::string& key, const std::string& value);  // a key that is shown already gets the new value
    void DeleteAll() { lines.clear(); }
    void OnCreated() override;
    void OnFrame() override;

private:
    List<std::pair<std::string, std::string>> lines;
    Ref<Text> testText;
    bool isView = true;
};
