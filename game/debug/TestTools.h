// For people at work on the game: small tools for objects of their own scenes. Nothing here is made by the game itself.
#pragma once
#include "game/debug/TestConsoleField.h"
#include "game/ui/ActiveScreen.h"

class TestScreen : public ActiveScreen {  // one of three that open each other
public:
    void OpenPanel(std::string panel);
};

class TestHair : public Component {  // the arrow keys put on one after the other
public:
    List<std::string> m_Hair;
    int iCount = 0;
    void OnFrame() override;
};

class DemoTestScript : public Component {  // the arrow keys go through a figure's motions
public:
    List<std::string> motions{"Idle", "Running", "Attack", "Attack2", "Skill", "Skill2", "Hit", "Dying"};
    int i = 0;
    void OnFrame() override;
};

class testSpinescript : public Component {  // gives a figure that sword
public:
    std::string equipimage;
    void OnFirstFrame() override;
};

class TestCombinAnimation : public Component {  // two motions at once
public:
    void OnFirstFrame() override;
};

class Testtranslocal : public Component {  // a monster can be struck here while it uses its skill
public:
    Ref<Node> m_Enemy;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Vec3 usual;
};

class MemoryLeakTest : public Component {  // dressed figures come and go
public:
    List<std::string> looks;  // what some of them wear
    List<Ref<Node>> summoned;
    void RandomSummon();
    void RandomUnsummon();
};

class DummyTest : public Component {  // is struck, and gets up again
public:
    double curHp = 10000, maxHp = 10000, hpRegen = 1000;
    bool isRegen = false;
    void EnemyTakeDamage(int damage, int type = 0);
    void OnFixedStep() override;
};

class VecotorToCSV : public Component {  // where the widgets below three others lie
public:
    Ref<Node> p1, p2, p3;
    std::string Text() const;
    void OnFirstFrame() override;
};

class CommandKey : public MonoSingleton<CommandKey> {  // all but the last key held, the last one pressed
public:
    void Add(std::function<void()> action, List<std::string> keys) { commands.push_back({std::move(action), keys}); }
    void OnLateFrame() override;

private:
    std::vector<std::pair<std::function<void()>, List<std::string>>> commands;
};

class TestForTutorial : public Component {  // as if the guide had come so far
public:
    static inline int TutorialState = -1;  // none
    void Choose(int option);               // of the list that begins with "none"
    void SetTutorialState();
    static void SetTutorialVar(int state);
};

class AssetBundleListCheck : public Component {  // what is in a bundle of the player's folder
public:
    std::string bundleName;
    List<std::string> bundleList;
    void OnFirstFrame() override;
};

class EditorBundleTest : public Component {  // takes bundles from the player's folder in place of loaded ones
public:
    List<std::string> m_TestBundle;
    void OnFirstFrame() override;
};

class ImageAssetCheck : public Component {  // has the pictures below it looked up in their bundle
public:
    bool check = false;
    void OnFirstFrame() override;
};

class SpineSoundTest : public Component {  // tells a figure's events, and plays the sound that one names
public:
    void OnFirstFrame() override;
};

class ColliderTest : public Component {
public:
    void OnTriggerEnter(Shape& other) override;
};

class testNativeGallerys : public Component {  // a picture to the server and back
public:
    Ref<Image> pickImage;
    Task bineral(std::string bytes, int width, int height, int format, int status);
    Task Download();
};

struct ArenaFieldTest {  // what the arena's opponent does, on the console
    static void SetBaseText();
};

class DebugConsoleManager : public MonoSingleton<DebugConsoleManager> {  // lines over the screen, for each developer
public:
    enum EDebugConsole { QTD, ZRP, END };
    void Log(const std::string& strLog, int slot);
    Ref<Text> GetDebugConsole(int slot) const { return slot == QTD ? console : Ref<Text>(); }
    void OnCreated() override;

private:
    Ref<Text> console;
    List<std::string> lines;
};
