#include "game/debug/AnimationTests.h"

#include "engine/core/Scenes.h"
#include "engine/skeleton/SkeletonAnimation.h"
#include "engine/ui/Input.h"
#include "game/assets/MemoryManager.h"
#include "game/battle/effects/HitEffectsTimer.h"
#include "game/core/sound/MemoryPool_Sound.h"

FIELDS(PetTestScript, Component, m_skele, m_targetTrans, m_bulletSpeed, m_animName, bullet, m_animLoop, m_bulletFire,
       m_soundOn)
CALLS(PetTestScript, Play, OnClickStartAnim)
FIELDS(TestingAnim, Component)
CALLS(TestingAnim, OnAnimationPlay)
FIELDS(testCombo, Component)
FIELDS(testskin, Component)
FIELDS(TestAnimation, Component, audioSource, audioClip, DelayTime, audiosourcesTime)
FIELDS(testChar, Component)
CALLS(testChar, Show)

static void Start(SkeletonAnimation& figure, const std::string& motion, bool loop) {
    figure.loop = loop;
    figure.SetAnimationName("");  // so that a motion that is playing already begins anew
    figure.SetAnimationName(motion);
}

// --- Companions

int PetTestScript::ShotKindForMotion(std::string_view motion) {
    if (motion.find("Skill") != motion.npos) return 2;
    return motion.find('2') != motion.npos ? 1 : 0;
}
void PetTestScript::Play(std::string motion) {
    m_animName = std::move(motion);
    Start(*m_skele, m_animName, m_animLoop);
    if (m_soundOn) MemoryPool_Sound::Instance()->NewItem(m_skele->skeleton + m_animName);
    constexpr int skill = 2;
    const bool isSkill = ShotKindForMotion(m_animName) == skill;
    const bool strikes = isSkill || m_animName.find("Attack") != m_animName.npos;
    if (m_bulletFire && !bullet.empty() && strikes) StartTask(FireShot(m_animName));
}
Task PetTestScript::FireShot(std::string motion) {
    constexpr float near = .5f;
    auto shot = HitEffectsTimer::Show(bullet, motion, m_skele->node->Position());
    shot->node->Get<HitEffectsTimer>()->StopAllTasks();  // the shot would otherwise end before it reaches its target
    const Vec3 goal = m_targetTrans->Position();
    Vec3 at = shot->node->Position();
    while (std::abs(at.x - goal.x) >= near || std::abs(at.y - goal.y) >= near) {
        at = MoveTowards(at, goal, m_bulletSpeed);
        shot->node->SetPosition(at);
        co_await NextFrame();
    }
    shot->node->Get<HitEffectsTimer>()->BounceSmokeAnim(motion + "End");
}

// --- Characters

void TestingAnim::OnAnimationPlay(int animType) {
    static constexpr const char* motions[] = {"[Normal] Idle1",
                                              "[Normal] Walking",
                                              "[Normal] crouch",
                                              "[Character Select] Idle",
                                              "[Character Select] Selected",
                                              "[Cave] Idle",
                                              "[Cave] Walking",
                                              "[Cave] mining",
                                              "[Cave] standing",
                                              "[Jungle] Idle",
                                              "[Jungle] Walking",
                                              "[Jungle] farming",
                                              "[Jungle] sitting",
                                              "[Jungle] standing",
                                              "[Attack] Basic Combo 1",
                                              "[Attack] Basic Combo 2",
                                              "[Attack] Basic Combo 3",
                                              "[Attack] Basic Combo 4",
                                              "[Attack] Basic Combo 5",
                                              "[Battle] Dyning",
                                              "[Battle] Entrance",
                                              "[Battle] Falling Down",
                                              "[Battle] Hit 3",
                                              "[Battle] Hit 1 BACKUP",
                                              "[Battle] Hit 2 BACKUP",
                                              "[Battle] Hit 3 Recover",
                                              "[Battle] Idle",
                                              "[Battle] Jump",
                                              "[Battle] Jump landing",
                                              "[Battle] Jumpx2",
                                              "[Battle] Mission Cleared",
                                              "[Battle] Revive",
                                              "[Battle] Running"};
    auto figure = node->GetInChildren<SkeletonAnimation>(true);
    const bool isPastEnd = animType >= int(std::size(motions));
    figure->node->SetActive(!isPastEnd);
    constexpr bool repeats = true;
    if (animType >= 0 && !isPastEnd) Start(*figure, motions[animType], repeats);
}

void testCombo::Go(const std::string& motion, bool loop) {
    Start(*node->Get<SkeletonAnimation>(), motion, loop);
    iCount = 0;
}

struct ComboBlow {
    const char* motion;
    float framesUntilNextBlow, length;  // in frames: when the next blow can follow; how long this one lasts
};
constexpr float never = 1e9f;
constexpr ComboBlow blows[] = {{"[Attack] Basic Combo 1", 18, 31.71f},
                               {"[Attack] Basic Combo 2", 16, 27.39f},
                               {"[Attack] Basic Combo 3", 14, 30},
                               {"[Attack] Basic Combo 4", never, 37.701f}};

void testCombo::OnFrame() {
    const std::string now = node->Get<SkeletonAnimation>()->AnimationName();
    auto blow = std::ranges::find(blows, now, [](const ComboBlow& one) { return std::string(one.motion); });
    const bool isKeyPressed = Input::Pressed("A");
    if (blow == std::end(blows)) {
        if (isKeyPressed) Go(blows[0].motion, false);
        return;
    }
    iCount++;
    if (isKeyPressed && iCount >= blow->framesUntilNextBlow) return Go((blow + 1)->motion, false);
    if (iCount >= blow->length) Go("[Battle] Idle", true);
}

void testChar::Show(int motion, int skin) {
    auto figure = node->Get<SkeletonAnimation>();
    figure->skin = "Armor" + std::to_string(std::clamp(skin, 0, 2) + 1);
    figure->Initialize(true);
    Start(*figure, motion == 1 ? "[Normal] Walking" : "[Normal] Idle1", true);
}

void testskin::OnFrame() {
    if (Input::Pressed("A")) node->Get<SkeletonAnimation>()->State()->SetSkin(Skin{.name = "new skin"});
}

void TestAnimation::OnFrame() {
    std::string playing = node->Get<SkeletonAnimation>()->AnimationName();
    const bool isNew = playing != now;
    now = playing;
    if (!isNew || playing.empty()) return;
    audioSource->clip = Sounds::Find(audioClip);
    audioSource->position = audiosourcesTime;
    audioSource->Play(DelayTime);
}

void TestSceneMng::NextScene(const std::string& sceneName) {
    if (auto memory = MemoryManager::Instance()) memory->UnloadUnusedAssets();
    Scenes::Load(sceneName);
}
