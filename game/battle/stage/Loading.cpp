// The work behind the loading screen: it loads what the fight will show, then starts the first wave.
#include "engine/core/Time.h"
#include "engine/ui/Controls.h"
#include "game/battle/player/PlayerController.h"
#include "game/battle/player/UGUIjoystick.h"
#include "game/battle/rules/Here.h"
#include "game/battle/rules/Mode.h"
#include "game/battle/rules/Ready.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/state/Display.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/state/Tutorial.h"
#include "game/core/tables/Dungeons.h"
#include "game/core/text/Localization.h"
#include "game/flow/loading/timerLoadingScreen.h"
#include "game/net/LineWords.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

// `part`: how much of the fight is loaded, from 0 to 1.
static void ShowProgress(Ref<Node> screen, float part) {
    const float begun = timerLoadingScreen::partBeforeFight;
    auto bar = screen ? screen->GetInChildren<timerLoadingScreen>() : Ref<timerLoadingScreen>();
    if (bar) bar->ShowProgress(begun + part * (1 - begun));
}

// The stage's name fades in, stays, and goes; also if the stage is won meanwhile.
static Task ShowStageTitle(Ref<Text> label, std::string title) {
    struct Phase {
        float from, to, seconds;  // how solid the name is at its beginning and end
    };
    constexpr Phase waits{0, 0, 1}, comes{0, 1, 2}, stays{1, 1, 1}, goes{1, 0, 2};
    label->text = title;
    for (auto [from, to, seconds] : {waits, comes, stays, goes})
        for (float gone = 0; gone < seconds; gone += Time::delta) {
            const float shown = from + (to - from) * gone / seconds;
            const float light = from > to ? shown : 1;  // it darkens as it goes
            label->color = {light, light, light, shown};
            label->outline.a = shown;
            co_await NextFrame();
            if (!label) co_return;
        }
    label->text.clear();
}

static Task FadeOut(Ref<Node> screen) {
    constexpr float seconds = .3f;
    for (auto& part : screen->GetAllInChildren<Graphic>()) {
        part->hit = false;
        part->CrossFadeAlpha(0, seconds);
    }
    co_await Seconds(seconds);
    if (screen) screen->Destroy();
}

// Tells the player what the fight still waits for. The usual short wait needs no words.
static void SayWhatIsAwaited(Ref<Node> screen, double loadedAt) {
    constexpr double usual = 1;  // seconds
    auto loading = screen ? screen->GetInChildren<timerLoadingScreen>() : Ref<timerLoadingScreen>();
    if (!loading || Here::IsSolo() || Time::RealSecondsSinceStart() < loadedAt + usual) return;
    const char* words = Here::Waiting() ? "Connecting..." : "Waiting for selection";
    loading->downloadingDescription->text = LineWords(Localization::Localize(words));
}

// So friends begin the fight together, and nobody is first seen where he came in. A friend's line may be interrupted
// for some seconds. While the own line is, nobody could fight anyway.
static Task WaitForOthers(Ref<Node> screen, double loadedAt) {
    if (Here::IsSolo()) co_return;
    const double patience = Here::IsPartyFight() ? 10 : 3;
    double ends = Time::RealSecondsSinceStart() + patience;
    while (!ForestGenerator::areOthersPlaced() && Time::RealSecondsSinceStart() < ends) {
        SayWhatIsAwaited(screen, loadedAt);
        co_await NextFrame();
        if (RoomClient::Game().IsSilent()) ends = Time::RealSecondsSinceStart() + patience;
    }
    constexpr float settling = .2f;  // until their companions stand at their places, too
    if (!RoomClient::Game().Others().empty()) co_await Seconds(settling);
}

// It appears once the fight's room is joined.
static Task WaitForOwnCharacter(Ref<Node> screen, double loadedAt) {
    while (Here::Waiting() || !PlayerController::playerController()) {
        SayWhatIsAwaited(screen, loadedAt);
        co_await NextFrame();
    }
}

Task ForestGenerator::LoadingScreen() {
    isStartLoading = true;
    if (StageNameLabel) StageNameLabel->text.clear();
    Ready ready;
    co_await ready.Run([this](float part) { ShowProgress(objLoadingScreen, part); });
    const double loadedAt = Time::RealSecondsSinceStart();
    co_await WaitForOwnCharacter(objLoadingScreen, loadedAt);
    co_await WaitForOthers(objLoadingScreen, loadedAt);
    ShowField();
    co_await m_pCore->Begin();  // some modes wait for other players here, or count down
    if (Mode::Now().startsWithCountdown)
        UIScreenManager::Instance()->Show("StartAnimationPanel");  // this panel's end calls `EntranceComplete`
    else
        EntranceComplete();
    if (std::string title = m_pCore->Title(); StageNameLabel && !title.empty())
        CoroutineHandler::Instance()->RunCoroutine(ShowStageTitle(StageNameLabel, title));
    PlaySound();
}

// In place of the loading screen.
void ForestGenerator::ShowField() {
    if (objLoadingScreen) CoroutineHandler::Instance()->RunCoroutine(FadeOut(objLoadingScreen));
    if (Controllerjoystick) Controllerjoystick->SetActive(!isAutoPlay());
    UGUIjoystick::Enable();
    enableEscape = true;
    isStartLoading = false;
}

void ForestGenerator::EntranceComplete() {
    entranceComplete = true;
    bool byItself = isAutoPlay();
    if (autoPlayButtonOn) autoPlayButtonOn->SetActive(!byItself);
    if (autoPlayButtonOff) autoPlayButtonOff->SetActive(byItself);
    if (!Mode::Now().startsWithCountdown) UIScreenManager::Instance()->Show("ForestStartPanel");
    MonsterSpawnWave();
}

// --- Music

struct MapMusic {
    std::string_view map;  // a part of the map's English name; the first row that fits counts
    const char* music;
    int number;  // 0: unchanged
};
static constexpr MapMusic mapMusic[] = {
    {"Forbidden Forest", "BGM2ForestMap", 1}, {"Mountain Path", "BGM2MountainMap", 2},
    {"Fiery Pit", "BGM1FieryPit", 3},         {"Ruins", "BGM2ForestMap", 4},
    {"Crystal Cave", "BGM2MountainMap", 5},   {"Enchanted Forest", "BGM2ForestMap", 6},
    {"Totem Island", "BGM2MountainMap", 7},   {"Chaos Gate", "ChaosGateBGM", 0},
    {"Daily Dungeon", "ChaosGateBGM", 0},     {"BossRaid", "Boss_Dark_BGM", 0},
    {"Temple", "BGM2ForestMap", 0},           {"Equipment Dungeon", "Boss_Dark_BGM", 0},
    {"Despair Top", "Despair Top BGM", 0},    {"ArenaField", "Arena 1 - mmo", 0},
    {"Spirit Reaver", "Bgm_spirit", 0}};

void ForestGenerator::PlaySound() {
    MapMusic tune{"", "BGM2ForestMap", MapNames::ALLMAPNAMES.IndexOf(englishMapName) + 1};
    for (auto& known : mapMusic)
        if (englishMapName.find(known.map) != englishMapName.npos) {
            tune = known;
            break;
        }
    if (tune.number > 0) MapNumber = tune.number;
    SoundManager::PlayBGM(tune.music);
}
