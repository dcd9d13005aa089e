#include "game/assets/older/AssetLoad.h"

#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/template/Templates.h"
#include "engine/ui/Camera.h"
#include "game/core/sound/SoundManager.h"

FIELDS(AssetLoad, SingletonParent, m_animObj)

void AssetLoad::OnCreated() {
    instance = this;
    node->KeepAcrossScenes();
}

static void SetAllActive(Node& effect, bool on) {
    effect.SetActive(on);
    for (int i = 0; i < effect.ChildCount(); i++) effect.Child(i)->SetActive(on);
}

Task AssetLoad::CreateEffects() {
    if (!AnimObj.empty()) co_return;
    for (auto& name : m_animObj)
        if (auto pattern = Templates::Find(name)) {
            AnimObj.Add(pattern->Copy());
            SetAllActive(*AnimObj.back(), false);
        }
    co_await NextFrame();
}

Task AssetLoad::LoadAll() {
    if (std::any_of(AnimObj.begin(), AnimObj.end(), [](auto& effect) { return !effect; })) AnimObj.clear();
    co_await CreateEffects();
    for (auto& effect : AnimObj) SetAllActive(*effect, true);
}

Task AssetLoad::LoadAnim(int index, bool CameraOn) {
    co_await CreateEffects();
    if (AnimObj.empty() || index < 0 || index >= AnimObj[0]->ChildCount()) co_return;
    Ref<Node> figure = AnimObj[0]->Child(index);
    AnimObj[0]->SetActive(true);
    if (auto animation = figure->Get<SkeletonAnimation>()) animation->loop = true;
    figure->SetActive(true);
    if (CameraOn) AnimObj[0]->SetPosition({9, 0, 0});
    // Without `CameraOn`, the figure is put out of sight.
    figure->SetLocalPosition(CameraOn ? Vec3{} : Vec3{999, 999, 999});
    figure->SetLocalScale(CameraOn ? Vec3{2, 2, 2} : Vec3{.1f, .1f, .1f});
    co_await NextFrame();
}

Task AssetLoad::OutAnim(int index) {
    if (index < 0 || index >= int(AnimObj.size()) || index >= AnimObj[0]->ChildCount()) co_return;
    if (auto animation = AnimObj[0]->Child(index)->Get<SkeletonAnimation>()) animation->SetAnimationName("");
    AnimObj[0]->Child(index)->SetActive(false);
    AnimObj[0]->SetActive(false);
    co_await NextFrame();
}

Task AssetLoad::OutAllAnim() {
    co_await CreateEffects();
    for (auto& effect : AnimObj)
        if (effect) SetAllActive(*effect, false);
    co_await NextFrame();
}

Task AssetLoad::DoubleAnim() {
    auto pattern = m_animObj.empty() ? Ref<Node>() : Templates::Find(m_animObj[0]);
    if (!pattern || pattern->ChildCount() < 2) co_return;
    SoundManager::PlaySFX("AccessoryProductionSound");
    for (bool last : {false, true}) {
        Ref<Node> effect = pattern->Child(1)->Copy();
        m_anims.Add(effect);
        if (auto figure = effect->Get<SkeletonAnimation>()) {
            figure->loop = false;
            figure->timeScale = 1;
        }
        effect->SetPosition({Camera::Main() ? Camera::Main()->node->Position().x : 0, 1.34f, 0});
        effect->SetLocalScale({2, 2, 2});
        effect->SetActive(true);
        if (last) break;
        co_await Seconds(.3f);
        SoundManager::PlaySFX("SuccessWindowSound");
        co_await Seconds(.4f);
    }
    co_await NextFrame();
}
void AssetLoad::DoybleAnimStop() {
    for (auto& effect : m_anims)
        if (effect) effect->Destroy();
    m_anims.clear();
}
