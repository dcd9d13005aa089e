// The scene in which a story is told: before a stage, or over one that has just been won.
#include "engine/core/Time.h"
#include "engine/data/Format.h"
#include "engine/draw/ArtRules.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Input.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/figure/Outfit.h"
#include "game/core/records/PartyState.h"
#include "game/core/runtime/CoroutineHandler.h"
#include "game/core/sound/SoundManager.h"
#include "game/core/stage/MapManager.h"
#include "game/core/state/Account.h"
#include "game/core/state/Alarms.h"
#include "game/core/state/Currency.h"
#include "game/core/state/Scenes.h"
#include "game/core/state/Stage.h"
#include "game/core/text/FirstLetters.h"
#include "game/flow/Ways.h"
#include "game/flow/loading/LoadingFirst.h"
#include "game/flow/story/StoryGenerator.h"
#include "game/modes/worldmap/WorldMapStartScreen.h"
#include "game/ui/Connecting.h"
#include "game/ui/UIScreenManager.h"

using namespace GameInformation;

class StoryManager : public Component {
public:
    List<Ref<Image>> layers;  // from the back to the front
    Ref<Image> LeftCharacter, RightCharacter, FadeImage;
    Ref<Text> NameText, ContentsText;
    Ref<Node> m_PopupScreen;

    void OnTouchButtonClick();
    void OnSkipButtonClick() {
        SoundManager::PlayButtonTapSFX();
        m_PopupScreen->SetActive(true);
    }
    void OnButtonClick(bool yes);

    void OnFirstFrame() override;
    void OnFrame() override;

private:
    enum Motion { None, Move, CharacterTilt, CameraTilt };
    struct Side {
        Ref<Image>& portrait;
        float startX;  // from there it moves in
        int motion = None;
        float duration = 0, secondsPassed = 0;  // of the motion
    };
    const StoryLine* Line() const { return line >= 0 && line < lines.Count() ? &lines[line] : nullptr; }
    void Begin();
    static Task BeginOnceLoaded(Ref<StoryManager> self, Ref<CanvasGroup> picture);
    void ShowNextLine();
    void BeginLine(const StoryLine& newLine);
    void Play(Side& side);
    Task Prepare();
    enum class How { ReadToEnd, Skipped };
    Task End(How how);

    List<StoryLine> lines;
    Side sides[2] = {{LeftCharacter, -326}, {RightCharacter, 326}};
    int line = -1;  // the index of the one that is shown
    double lineStartTime = 0;
    bool isLineComplete = false;  // all its letters are shown
    bool hasEnded = false;
    bool isStageReady = false;
};
FIELDS(StoryManager, Component, layers, LeftCharacter, RightCharacter, FadeImage, NameText, ContentsText, m_PopupScreen)
CALLS(StoryManager, OnTouchButtonClick, OnSkipButtonClick, OnButtonClick)

static bool IsOverStage() { return Scenes::Active() != "Story"; }

static Task StartStory() {
    Ref<UIScreenManager> here = UIScreenManager::Instance();
    // Blocks the screen: the stage is paid for, so the player must not go elsewhere.
    std::optional<Connecting> covers(std::in_place);
    bool isThere = co_await StoryGenerator::StoryStart();
    covers.reset();
    if (!here || isCharSelect || isExitSelect || isLogout) co_return;  // the player has left play
    Ways::To("Forest", ForestType::FOREST);
    if (isThere) {
        Ways::ApplyDestination();
        Scenes::Load("Story");  // this scene loads the stage while the player reads
    }
}
static const bool storiesRegistered = [] {
    WorldMapStartScreen::tellStory = [] {
        if (!StoryGenerator::HasUnseenStory()) return false;
        CoroutineHandler::Instance()->RunCoroutine(StartStory());
        return true;
    };
    ForestGenerator::hasStoryAfterClear = [] {
        StoryGenerator::Timing = 1;
        return StoryGenerator::HasUnseenStory();
    };
    return true;
}();

void StoryManager::OnFirstFrame() {
    using enum MapManager::ELayer;
    constexpr MapManager::ELayer order[] = {BACK, THIRD, SECOND, FIRST, FRONT};
    for (int i = 0; i < layers.Count(); i++)
        layers[i]->sprite = MapManager::GetLayerSprite(order[i], StoryGenerator::Area);
    m_PopupScreen->SetActive(false);
    if (!IsOverStage()) {
        StartTask(Prepare());
        return Begin();
    }
    // Otherwise the back key's question would open under the story, and pause the game.
    GeneratorParent::forestGenerator->enableEscape = false;
    auto picture = node->GetOrAdd<CanvasGroup>();
    picture->alpha = 0;  // until the lines are there, the player sees the stage that he has won
    picture->blocksRaycasts = false;
    StartTask(BeginOnceLoaded(this, picture));
}

Task StoryManager::BeginOnceLoaded(Ref<StoryManager> self, Ref<CanvasGroup> picture) {
    const bool isThere = co_await Connecting::CoverIfSlow(StoryGenerator::StoryStart());
    if (!self) co_return;
    if (!isThere) co_return co_await self->End(How::ReadToEnd);
    picture->alpha = 1;
    picture->blocksRaycasts = true;
    self->Begin();
}

void StoryManager::Begin() {
    lines = StoryGenerator::storyLines;
    if (lines.empty()) return void(CoroutineHandler::Instance()->RunCoroutine(End(How::ReadToEnd)));
    StoryGenerator::MarkStorySeen();
    SoundManager::StopBGM();
    if (auto& first = lines[0]; !first.m_BGMSound.empty()) {
        constexpr bool isEffect = false, loops = true;
        constexpr float atOnce = -1;
        SoundManager::PlayBGM(MemoryPool_Sound::Find(first.m_BGMSound), isEffect, loops, atOnce, first.m_BGMSoundpitch);
    }
    ShowNextLine();
}

// Loads the stage while the player reads, so that the fight follows at once. If that takes too long, the loading scene
// does it.
Task StoryManager::Prepare() {
    try {
        co_await LoadingFirst::PrepareStage();
        isStageReady = true;
    } catch (const std::exception& failure) {
        Log(std::string("The stage behind the story is not prepared. ") + failure.what());
    }
}

// --- Showing a line

static Sprite PortraitOf(const std::string& name) {
    if (name == "No Image") return {};
    bool isInSecond =
        !ArtRules::HasBundledSprite("storybundle", name) && ArtRules::HasBundledSprite("storybundle2", name);
    return Sprites::Find(isInSecond ? "storybundle2" : "storybundle", name);
}

// If the name is that of the player's own character, shows it as it looks now. False: it is another one.
static bool ShowOwnCharacter(const Image& portrait, const std::string& name, float scale, Color color) {
    auto own = portrait.node->GetInChildren<SkeletonAnimation>(true);
    bool isOwn = name == (CharacterPlayer == 0 ? "CharacterSwordsmanMale" : "CharacterSwordsmanFemale");
    own->node->SetActive(isOwn);
    if (isOwn && own->skeleton != name) {
        own->skeleton = name;
        own->Initialize();
        Outfit worn = Outfit::Own();
        worn.title.clear();  // the title over its head would hang into the picture
        worn.Wear(own);
    }
    own->color = color;
    own->node->SetLocalScale({scale, scale, 1});
    return isOwn;
}

static void Show(Image& portrait, const std::string& name, Vec2 size, bool speaks) {
    constexpr float quiet = 100 / 255.f, figureHeight = 178;
    Color color = speaks ? White : Color{quiet, quiet, quiet, 1};
    size = size * (speaks ? 2 : 1.8f);  // who listens stands a little farther back
    const bool isOwn = ShowOwnCharacter(portrait, name, size.y / figureHeight, color);
    portrait.sprite = isOwn ? Sprite() : PortraitOf(name);
    portrait.color = portrait.sprite ? color : Clear;
    portrait.node->SetSize(size);
}

void StoryManager::OnTouchButtonClick() {
    if (hasEnded || lines.empty()) return;
    SoundManager::PlayButtonTapSFX();
    if (isLineComplete)
        ShowNextLine();
    else
        isLineComplete = true;
}

void StoryManager::ShowNextLine() {
    if (Line() && !Line()->m_SFXSound.empty()) SoundManager::StopSFX(Line()->m_SFXSound);
    line++;
    isLineComplete = false;
    lineStartTime = Time::now;
    if (Line())
        BeginLine(*Line());
    else
        CoroutineHandler::Instance()->RunCoroutine(End(How::ReadToEnd));
}

static void PlaySoundOf(const StoryLine& newLine) {
    if (newLine.m_SFXSound.empty()) return;
    constexpr bool isEffect = true, loops = false;
    constexpr float delay = 0;
    SoundManager::PlaySFX(newLine.m_SFXSound, Format("story{0}bundle", newLine.m_SFX_URLNumber), isEffect, loops, delay,
                          newLine.m_SFXSoundpitch);
}

void StoryManager::BeginLine(const StoryLine& newLine) {
    const bool leftSpeaks = newLine.m_Focus == 0;
    NameText->text = newLine.m_FoucsName;
    Show(*LeftCharacter, newLine.L_SpriteName, {newLine.L_SizeX, newLine.L_SizeY}, leftSpeaks);
    Show(*RightCharacter, newLine.R_SpriteName, {newLine.R_SizeX, newLine.R_SizeY}, !leftSpeaks);
    sides[0].motion = newLine.L_AnimKinds;
    sides[0].duration = newLine.L_AnimValue;
    sides[1].motion = newLine.R_AnimKinds;
    sides[1].duration = newLine.R_AnimValue;
    for (auto& side : sides) side.secondsPassed = 0;
    PlaySoundOf(newLine);
}

// Moves a side's character, or the whole picture, as the line asks.
void StoryManager::Play(Side& side) {
    float progress = 1;  // of the motion
    if (side.duration > 0) {
        side.secondsPassed += Time::delta;
        progress = Clamp01(side.secondsPassed / side.duration);
    }
    constexpr float speed = 170, width = 2;
    const float angle = side.secondsPassed * speed;
    const Vec2 shaken = progress < 1 ? Vec2{std::sin(angle) * width, std::cos(angle) * width} : Vec2();
    Vec2 place;
    if (side.motion == Move) place = {side.startX * (1 - progress), 0};
    if (side.motion == CharacterTilt) place = shaken;
    side.portrait->node->SetAnchoredPosition(place);
    if (side.motion == CameraTilt) node->SetAnchoredPosition(shaken);
}

void StoryManager::OnFrame() {
    constexpr double secondsPerLetter = .05;
    const StoryLine* shownLine = Line();
    if (!shownLine || hasEnded) return;
    if (Input::BackPressed()) m_PopupScreen->SetActive(!m_PopupScreen->IsActiveIgnoringParents());
    int letters = int((Time::now - lineStartTime) / secondsPerLetter);
    std::string typed = isLineComplete ? shownLine->m_StoryString : ShowFirstLetters(shownLine->m_StoryString, letters);
    isLineComplete = typed == shownLine->m_StoryString;
    ContentsText->text = typed;
    for (auto& side : sides) Play(side);
}

// --- Ending the story

void StoryManager::OnButtonClick(bool yes) {
    SoundManager::PlayButtonTapSFX();
    m_PopupScreen->SetActive(false);
    if (yes) CoroutineHandler::Instance()->RunCoroutine(End(How::Skipped));
}

Task StoryManager::End(How how) {
    if (hasEnded) co_return;
    hasEnded = true;
    Ref<StoryManager> self = this;
    SoundManager::StopBGM();
    FadeImage->node->SetActive(true);
    constexpr double fadeSeconds = .6;
    constexpr float atOnce = 0;
    FadeImage->CrossFadeAlpha(0, atOnce);
    FadeImage->CrossFadeAlpha(1, float(fadeSeconds));
    co_await Seconds(fadeSeconds);
    if (!self) co_return;
    if (!IsOverStage()) {
        const bool needsLoadingScene = !isStageReady || how == How::Skipped;
        co_return needsLoadingScene ? Ways::To("Forest", ForestType::FOREST) : LoadingFirst::EnterStage();
    }
    Scenes::Remove("Story");
    GeneratorParent::forestGenerator->enableEscape = true;
    GeneratorParent::forestGenerator->ShowResult();
}
