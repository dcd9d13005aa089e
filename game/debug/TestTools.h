// Small components that developers add to objects of their own test scenes. The game itself uses none of them.
#pragma once
#include "game/debug/TestConsoleField.h"
#include "game/ui/ActiveScreen.h"

class TestScreen : public ActiveScreen {  // one of three test panels that open each other
public:
    void OpenPanel(std::string panel);
};

class TestHair : public Component {  // the arrow keys put on one hairstyle after another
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

class testSpinescript : public Component {  // gives a figure the sword `equipimage`
public:
    std::string equipimage;
    void OnFirstFrame() override;
};

class TestCombinAnimation : public Component {  // plays two motions at once
public:
    void OnFirstFrame() override;
};

class Testtranslocal : public Component {  // moves a monster's hit area to this object while the monster uses its skill
public:
    Ref<Node> m_Enemy;
    void OnFirstFrame() override;
    void OnFrame() override;

private:
    Vec3 usual;
};

class MemoryLeakTest : public Component {  // makes and removes dressed figures, to find memory leaks
public:
    List<std::string> looks;  // names of clothes: each figure gets some of them at random
    List<Ref<Node>> summoned;
    void RandomSummon();
    void RandomUnsummon();
};

class DummyTest : public Component {  // a target that gets its health back after it has fallen
public:
    double curHp = 10000, maxHp = 10000, hpRegen = 1000;
    bool isRegen = false;
    void EnemyTakeDamage(int damage, int type = 0);
    void OnFixedStep() override;
};

class VecotorToCSV : public Component {  // writes position and size of the widgets below `p1` to `p3` to a file
public:
    Ref<Node> p1, p2, p3;
    std::string Text() const;
    void OnFirstFrame() override;
};

// Runs an action when its last key is pressed while its other keys are held.
class CommandKey : public MonoSingleton<CommandKey> {
public:
    void Add(std::function<void()> action, List<std::string> keys) { commands.push_back({std::move(action), keys}); }
    void OnLateFrame() override;

private:
    std::vector<std::pair<std::function<void()>, List<std::string>>> commands;
};

class TestForTutorial : public Component {  // sets how far the player has come in the tutorial
public:
    static inline int TutorialState = -1;  // -1: the progress stays as it is
    void Choose(int option);               // 0 keeps the progress, 1 to 10 choose a step
    void SetTutorialState();
    static void SetTutorialVar(int state);
};

class AssetBundleListCheck : public Component {  // lists what is in a bundle of the player's folder
public:
    std::string bundleName;
    List<std::string> bundleList;
    void OnFirstFrame() override;
};

class EditorBundleTest : public Component {  // replaces loaded bundles by those in the player's folder
public:
    List<std::string> m_TestBundle;
    void OnFirstFrame() override;
};

// Makes the images below it load their sprites from the bundle "RenewUIResource".
class ImageAssetCheck : public Component {
public:
    bool check = false;
    void OnFirstFrame() override;
};

class SpineSoundTest : public Component {  // logs a figure's animation events, and plays the sounds that they name
public:
    void OnFirstFrame() override;
};

class ColliderTest : public Component {
public:
    void OnTriggerEnter(Shape& other) override;
};

class testNativeGallerys : public Component {  // sends a picture to the server and loads it again
public:
    Ref<Image> pickImage;
    Task bineral(std::string bytes, int width, int height, int format, int status);
    Task Download();
};

struct ArenaFieldTest {  // shows the health of the arena's opponent in the TestConsoleField
    static void SetBaseText();
};

// Shows the newest log lines over the screen. Only lines for the slot `QTD` are shown.
class DebugConsoleManager : public MonoSingleton<DebugConsoleManager> {
public:
    enum EDebugConsole { QTD, ZRP, END };
    void Log(const std::string& strLog, int slot);
    Ref<Text> GetDebugConsole(int slot) const { return slot == QTD ? console : Ref<Text>(); }
    void OnCreated() override;

private:
    Ref<Text> console;
    List<std::string> lines;
};
