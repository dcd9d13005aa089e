#include "game/debug/TestTools.h"

#include "engine/core/Time.h"
#include "engine/data/Base64.h"
#include "engine/data/Bundle.h"
#include "engine/data/Files.h"
#include "engine/data/Format.h"
#include "engine/net/Http.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphics.h"
#include "engine/ui/Input.h"
#include "engine/world/Shape.h"
#include "game/assets/AssetBundleLoader.h"
#include "game/assets/MemoryManager.h"
#include "game/assets/older/ImageAsset.h"
#include "game/core/figure/MeshPartsChanger.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/state/Tutorial.h"
#include "game/modes/arena/field/AIControlEvent_Arena.h"
#include "game/net/WWWUtility.h"
#include "game/ui/UIScreenManager.h"

FIELDS(TestScreen, ActiveScreen)
CALLS(TestScreen, OpenPanel)
FIELDS(TestHair, Component, m_Hair, iCount)
FIELDS(DemoTestScript, Component, motions, i)
FIELDS(testSpinescript, Component, equipimage)
FIELDS(TestCombinAnimation, Component)
FIELDS(Testtranslocal, Component, m_Enemy)
FIELDS(MemoryLeakTest, Component, looks)
CALLS(MemoryLeakTest, RandomSummon, RandomUnsummon)
FIELDS(DummyTest, Component, curHp, maxHp, hpRegen)
CALLS(DummyTest, EnemyTakeDamage)
FIELDS(VecotorToCSV, Component, p1, p2, p3)
FIELDS(CommandKey, SingletonParent)
FIELDS(TestForTutorial, Component)
CALLS(TestForTutorial, Choose, SetTutorialState)
FIELDS(AssetBundleListCheck, Component, bundleName)
FIELDS(EditorBundleTest, Component, m_TestBundle)
FIELDS(ImageAssetCheck, Component, check)
FIELDS(SpineSoundTest, Component)
FIELDS(ColliderTest, Component)
FIELDS(testNativeGallerys, Component, pickImage)
FIELDS(DebugConsoleManager, SingletonParent)

void TestScreen::OpenPanel(std::string panel) { UIScreenManager::Instance()->Show(panel); }

// --- Figures

static int StepByArrowKeys(int now, int count) {
    int step = 0;
    if (Input::Pressed("Left")) step = -1;
    if (Input::Pressed("Right")) step = 1;
    return std::clamp(now + step, 0, std::max(count - 1, 0));
}

void TestHair::OnFrame() {
    const int next = StepByArrowKeys(iCount, m_Hair.Count());
    if (next == iCount) return;
    iCount = next;
    MeshPartsChanger::ChangeEquipment(node->Get<SkeletonAnimation>(), OutfitPart::Hair, m_Hair[next]);
}

void DemoTestScript::OnFrame() {
    i = StepByArrowKeys(i, motions.Count());
    node->Get<SkeletonAnimation>()->SetAnimationName(motions[i]);
}

void SpineSoundTest::OnFirstFrame() {
    node->Get<SkeletonAnimation>()->onEvent.Add([](const SkeletonEvent& event) {
        Log(event.name + " : " + event.text);
        if (!event.text.empty()) MemoryPool_Sound::Instance()->NewItem(event.text);
    });
}

void testSpinescript::OnFirstFrame() {
    MeshPartsChanger::ChangeEquipment(node->Get<SkeletonAnimation>(), OutfitPart::Sword, equipimage);
}
void TestCombinAnimation::OnFirstFrame() {
    SkeletonState* state = node->Get<SkeletonAnimation>()->State();
    if (state) {
        state->Set(0, "Skill2", true);
        state->Set(1, "Skill", true);
    }
}

void MemoryLeakTest::RandomSummon() {
    auto figure = Node::Create("Summoned")->Add<SkeletonAnimation>();
    figure->skeleton = Random(0, 1) ? "CharacterSwordsmanMale" : "CharacterSwordsmanFemale";
    figure->startAnimation = "[Battle] Idle";
    figure->Initialize(true);
    for (auto kind : {OutfitPart::Shirt, OutfitPart::Short, OutfitPart::Gloves, OutfitPart::Boots})
        if (!looks.empty() && Random(0, 1))
            MeshPartsChanger::ChangeEquipment(figure, kind, looks[Random(0, looks.Count() - 1)]);
    summoned.Add(figure->node);
}
void MemoryLeakTest::RandomUnsummon() {
    if (!summoned.empty()) {
        int one = Random(0, summoned.Count() - 1);
        summoned[one]->Destroy();
        summoned.RemoveAt(one);
    }
    if (auto memory = MemoryManager::Instance()) memory->UnloadUnusedAssets();
}

// --- Fights

void Testtranslocal::OnFirstFrame() { usual = m_Enemy->Get<Shape>()->centre; }
void Testtranslocal::OnFrame() {
    m_Enemy->Get<Shape>()->centre = m_Enemy->Get<SkeletonAnimation>()->IsPlaying("Skill") ? node->Position() : usual;
}

void DummyTest::EnemyTakeDamage(int damage, int) {
    curHp = std::max(0., curHp - damage);
    if (curHp <= 0) isRegen = true;
}
void DummyTest::OnFixedStep() {
    if (!isRegen) return;
    curHp = std::min(maxHp, curHp + hpRegen);
    isRegen = curHp < maxHp;
}

void ColliderTest::OnTriggerEnter(Shape& other) { Log(other.node->name + " on trigger"); }

void ArenaFieldTest::SetBaseText() {
    auto console = TestConsoleField::Instance();
    auto opponent = Node::FindComponent<AIControlEvent_Arena>();
    if (opponent) console->AddText("AI HP", ToText(opponent->Hp()));
}

// --- Keys, the tutorial, widgets

void CommandKey::OnLateFrame() {
    for (auto& [action, keys] : commands) {
        auto held = [](const std::string& key) { return Input::Held(key); };
        if (!keys.empty() && Input::Pressed(keys.back()) && std::all_of(keys.begin(), keys.end() - 1, held)) action();
    }
}

void TestForTutorial::Choose(int option) {
    static constexpr int states[] = {-1, 0, 1, 3, 4, 5, 6, 7, 8, 9, 10};
    TutorialState = option >= 0 && option < int(std::size(states)) ? states[option] : 0;
}
void TestForTutorial::SetTutorialState() {
    if (TutorialState >= 0) SetTutorialVar(TutorialState);
}
void TestForTutorial::SetTutorialVar(int state) {
    constexpr int firstFight = 2, all = 11;
    GameInformation::Tutorial_ID = state >= firstFight ? 1 : 0;
    if (state >= all) GameInformation::Tutorial_ID = GameInformation::completedTutorialId;
}

std::string VecotorToCSV::Text() const {
    std::string all;
    int stage = 0;
    for (auto& group : {p1, p2, p3}) {
        stage++;
        all += "Stage" + std::to_string(stage) + "\n";
        for (Node* widget : group->Children()) {
            Vec3 at = widget->LocalPosition();
            Vec2 size = widget->Size();
            all += Format("{0}/{1}/{2}/{3}\\", at.x, at.y, size.x, size.y);
        }
        all += "\n";
    }
    return all;
}
void VecotorToCSV::OnFirstFrame() { Files::Write(Files::DataPath("Saved_data.csv"), Text()); }

// --- Bundles

static std::shared_ptr<Bundle> OpenLocalBundle(const std::string& name) {
    std::shared_ptr<Bundle> bundle;
    Guard("bundle " + name, [&] { bundle = Bundle::Open(Files::DataPath("AssetBundlesSelect/" + name)); });
    return bundle;
}
void AssetBundleListCheck::OnFirstFrame() {
    auto bundle = OpenLocalBundle(bundleName);
    if (!bundle) return;
    bundleList.clear();
    for (auto& asset : bundle->assets) bundleList.Add(asset.name);
}
void EditorBundleTest::OnFirstFrame() {
    for (auto& name : m_TestBundle)
        if (auto bundle = AssetBundleLoader::Find(name) ? OpenLocalBundle(name) : nullptr)
            AssetBundleLoader::Add(name, bundle);
}
void ImageAssetCheck::OnFirstFrame() {
    if (!check) return;
    for (auto& image : node->GetAllInChildren<Image>(true)) {
        if (!image->sprite) continue;
        auto asset = image->node->GetOrAdd<ImageAsset>();
        asset->imageBundle = "RenewUIResource";
        asset->spriteName = image->sprite.Name();
        image->sprite = {};
    }
}

// --- Sends a picture to the server and loads it again

// The server's name for the last field ends in a blank.
Task testNativeGallerys::bineral(std::string bytes, int width, int height, int format, int status) {
    co_await Http::Post(WWWUtility::Url("Guild/Management/BinaryImageTest"), {{"binaryData", ToBase64(bytes)},
                                                                              {"width", std::to_string(width)},
                                                                              {"height", std::to_string(height)},
                                                                              {"format", std::to_string(format)},
                                                                              {"status ", std::to_string(status)}});
}
Task testNativeGallerys::Download() {
    auto request = Http::Get(WWWUtility::Url("Guild/Management/GetBinaryImageTest"));
    co_await request;
    auto fields = Split(request->Answer().body, ',');
    if (fields.Count() < 4) co_return LogError("There is no test picture on the server.");
    auto picture = std::make_shared<Picture>(Picture::Decode(FromBase64(fields[0])));
    auto info = std::make_unique<SpriteInfo>();
    info->name = "test picture " + fields[0].substr(0, 64);
    info->size = {float(picture->width), float(picture->height)};
    info->draw = [picture] { return *picture; };
    pickImage->sprite = Sprites::Make(std::move(info));
}

// --- Lines over the screen

void DebugConsoleManager::OnCreated() {
    MonoSingleton::OnCreated();
    node->SetRect({});
    node->SetSize({1280, 720});
    auto canvas = node->Add<Canvas>();
    canvas->layer = SortingLayer::UI;
    canvas->order = 100;
    console = node->Add<Text>();
    console->size = 20;
    console->align = TextAlign::LowerLeft;
}
void DebugConsoleManager::Log(const std::string& strLog, int slot) {
    constexpr int most = 20;
    const bool isSlotShown = bool(GetDebugConsole(slot));
    if (!isSlotShown) return;
    lines.Add(strLog);
    if (lines.Count() > most) lines.erase(lines.begin());
    console->text.clear();
    for (auto& line : lines) console->text += line + "\n";
}
