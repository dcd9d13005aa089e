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
        if (stage && stage->isIncreaseExp) return;  // the fight is over, and the results need the room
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

Task Pet_ControlEvent::PetCutScene(Ref<Node> target, bool isPlayerTarget) {
    auto stage = GeneratorParent::forestGenerator;
    Ref<Node> scene = CopyTemplate(OriginalName + "CutScene");
    if (!scene) {
        CastSkill(target, isPlayerTarget);
        co_return;
    }
    CutScenePause standstill(player->cameraParent);
    for (auto& foe : BattleField::OpponentsOf(side)) standstill.Freeze(foe.body->Get<SkeletonAnimation>());
    standstill.Freeze(player->player);
    standstill.Hide(stage->miniMap);
    if (UIScreenManager::isInstance()) UIScreenManager::Instance()->ForceHide("ComboPanel");
    if (stage->StageNameLabel) standstill.Hide(stage->StageNameLabel->node);

    scene->name = OriginalName;  // the name tells other companions whose scene it is
    constexpr bool keepWorldTransform = false;
    scene->SetParent(stage->petCutSceneCanvas, keepWorldTransform);
    scene->SetRect({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .sizeDelta = {0, 0}});
    scene->MakeFirstSibling();
    scene->SetActive(true);
    auto backdrop = scene->Get<Image>();
    if (backdrop) backdrop->SetEnabled(true);
    ShowWords(scene, petName);
    Ref<Node> band = scene->Find("Band");
    auto portrait = scene->Child(0)->Get<SkeletonAnimation>();
    std::string motion = ShowPortrait(*portrait, petName, pet->flipX);
    MemoryPool_Sound::Instance()->NewItem("CutSceneSFX");
    if (Ref<Node> rig = player->cameraParent) {
        constexpr float ahead = 4;
        Vec3 at = rig->Position();
        rig->SetPosition({node->Position().x + (pet->flipX ? ahead : -ahead), at.y, at.z});
    }
    stage->StartTask(stage->DestroyObj(portrait, motion, cutsceneDelay));
    while (portrait && portrait->node->IsActiveIgnoringParents()) co_await NextFrame();
    if (backdrop) backdrop->SetEnabled(false);  // the skill itself must be seen now
    if (band) band->SetActive(false);

    CastSkill(target, isPlayerTarget);
    constexpr float margin = .05f;  // the others go on just before `DestroyObj` removes the scene
    co_await Seconds(cutsceneDelay - margin);
}
