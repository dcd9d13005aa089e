// Some companions' skills begin with a cut scene: all fighters stand still while the companion's picture fills the
// screen. Then it uses its skill, and the others go on a moment later.
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Graphics.h"
#include "game/battle/companions/Pet_ControlEvent.h"
#include "game/battle/monsters/EnemyControlEvent.h"
#include "game/battle/player/PhotonControl.h"
#include "game/battle/rules/BattleField.h"
#include "game/battle/rules/Pool.h"
#include "game/battle/stage/ForestGenerator.h"
#include "game/core/sound/MemoryPool_Sound.h"
#include "game/core/text/Localization.h"
#include "game/items/companions/PetItem.h"
#include "game/items/companions/PetPVEEquipmentDataHandler.h"
#include "game/ui/UIScreenManager.h"

namespace {
// Stops figures and camera, and hides what would lie over the picture; however the scene ends, all go on as before.
class CutScenePause {
public:
    explicit CutScenePause(Ref<Node> camera) : camera(camera) {
        if (camera) cameraPosition = camera->Position();
    }
    CutScenePause(const CutScenePause&) = delete;
    ~CutScenePause() {
        for (auto& [figure, scale] : frozenFigures)
            if (figure) figure->timeScale = scale;
        if (camera) camera->SetPosition(cameraPosition);
        auto stage = GeneratorParent::forestGenerator;
        if (stage && stage->IsFightOver()) return;  // the results need the room
        for (auto& one : hidden)
            if (one) one->SetActive(true);
    }
    void Hide(Ref<Node> one) {
        if (!one || !one->IsActiveIgnoringParents()) return;
        hidden.push_back(one);
        one->SetActive(false);
    }
    void Freeze(Ref<SkeletonAnimation> figure) {
        if (!figure || figure->timeScale == 0) return;
        frozenFigures.emplace_back(figure, figure->timeScale);
        figure->timeScale = 0;
    }

private:
    std::vector<std::pair<Ref<SkeletonAnimation>, float>> frozenFigures;
    std::vector<Ref<Node>> hidden;
    Ref<Node> camera;
    Vec3 cameraPosition;
};
}  // namespace

// The companion's name, and that of its skill.
static void ShowWords(Ref<Node> scene, const std::string& name) {
    auto say = [&](const char* label, const std::string& words) {
        if (Ref<Node> text = scene->FindInTree(label)) text->Get<Text>()->text = Localization::Localize(words);
    };
    say("Name", name);
    for (auto& slot : PetPVEEquipmentDataHandler::Instance().petEquipSlotArray)
        if (slot.petItemData && slot.petItemData->petName == name) say("Skill", slot.petItemData->petSkillName);
}

static std::string CutSceneMotion(SkeletonAnimation& portrait) {
    if (portrait.State() && portrait.State()->data->generateAnimation)
        return "cutscene";  // figures whose motions are generated have a short one for cut scenes
    for (const char* motion : {"animation", "cutscene"})
        if (portrait.State() && portrait.State()->data->FindAnimation(motion)) return motion;
    return "Skill";
}

// Returns the motion that the portrait plays.
static std::string ShowPortrait(SkeletonAnimation& portrait, const std::string& companion, bool looksRight) {
    portrait.skeleton = companion + "Lobby";
    portrait.flipX = looksRight;
    portrait.loop = false;
    portrait.SetData({});
    portrait.Initialize();
    std::string motion = CutSceneMotion(portrait);
    portrait.SetAnimationName(motion);
    return motion;
}

static void StopFight(CutScenePause& pause, const Pet_ControlEvent& companion) {
    for (auto& foe : BattleField::OpponentsOf(companion.side)) pause.Freeze(foe.body->Get<SkeletonAnimation>());
    pause.Freeze(companion.player->player);  // the figure of its player's character
    auto stage = GeneratorParent::forestGenerator;
    pause.Hide(stage->miniMap);
    if (UIScreenManager::isInstance()) UIScreenManager::Instance()->ForceHide("ComboPanel");
    if (stage->StageNameLabel) pause.Hide(stage->StageNameLabel->node);
}

static void FillScreen(Node& scene, Ref<Node> canvas) {
    constexpr bool keepWorldTransform = false;
    scene.SetParent(canvas, keepWorldTransform);
    scene.SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    scene.MakeFirstSibling();
    scene.SetActive(true);
    if (auto backdrop = scene.Get<Image>()) backdrop->SetEnabled(true);
}

// Leaves the field in sight: the skill that follows must be seen.
static void HideBackdrop(const Ref<Node>& scene) {
    if (!scene) return;
    if (auto backdrop = scene->Get<Image>()) backdrop->SetEnabled(false);
    if (Ref<Node> band = scene->Find("Band")) band->SetActive(false);
}

static void MoveCameraTo(const Pet_ControlEvent& companion) {
    constexpr float ahead = 4;
    Ref<Node> camera = companion.player->cameraParent;
    if (!camera) return;
    const Vec3 at = camera->Position();
    const float x = companion.node->Position().x + (companion.pet->flipX ? ahead : -ahead);
    camera->SetPosition({x, at.y, at.z});
}

// Ends as soon as the portrait has gone.
Task Pet_ControlEvent::PlayCutScene(Ref<Node> cutScene) {
    auto stage = GeneratorParent::forestGenerator;
    cutScene->name = OriginalName;  // the name tells other companions whose scene it is
    FillScreen(*cutScene, stage->petCutSceneCanvas);
    ShowWords(cutScene, petName);
    auto portrait = cutScene->Child(0)->Get<SkeletonAnimation>();
    std::string motion = ShowPortrait(*portrait, petName, pet->flipX);
    MemoryPool_Sound::Instance()->NewItem("CutSceneSFX");
    MoveCameraTo(*this);
    stage->StartTask(stage->DestroyObj(portrait, motion, cutsceneDelay));  // when the portrait's motion is over
    while (portrait && portrait->node->IsActiveIgnoringParents()) co_await NextFrame();
}

Task Pet_ControlEvent::PetCutScene(Ref<Node> target, bool isPlayerTarget) {
    Ref<Node> cutScene = CopyTemplate(OriginalName + "CutScene");
    if (!cutScene) {
        CastSkill(target, isPlayerTarget);
        co_return;
    }
    CutScenePause pause(player->cameraParent);  // until this task ends
    StopFight(pause, *this);
    co_await PlayCutScene(cutScene);
    HideBackdrop(cutScene);

    CastSkill(target, isPlayerTarget);
    constexpr float margin = .05f;  // the others go on just before `DestroyObj` removes the scene
    co_await Seconds(cutsceneDelay - margin);
}
